/*
 * Lists the words that stopped a Sync and gathers which of them name nobody. Answers collect in a
 * set and are sent together: when the last word is answered, when the dialog is left, or when a
 * place is opened. Of these, only the first goes on to sync. Each of them saves through submit and
 * takes its next step afterwards, so a failed save leaves the dialog open with its answers.
 */
import { useState } from 'react'
import { plural } from '../../../core/base/text'
import type { PrivatePlace, PrivateWord } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { ErrorLine } from '../../kit/fields'
import { useSubmit } from '../../kit/use-submit'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import './names.css'

/** So many places of a word show at once. */
const SHOWN = { names: 20, others: 3 }

interface NamesDialogProps {
  /**
   * A null line stands for a match in the file's name, not in its text.
   */
  onOpenFile(path: string, line: number | null): void
  /** Closes it, and syncs again. */
  onSync(): void
  onClose(): void
}

/** Asks of the words that a Sync stopped at whether they name respondents, and syncs again. */
export function NamesDialog({ onOpenFile, onSync, onClose }: NamesDialogProps) {
  // Workspace changes don't reload the list, so the words, and the number that answer compares
  // with, hold still while the researcher decides.
  const { data: words } = useWorkspaceData((quillmoor) => quillmoor.git.privateWords(), [], {
    when: () => false,
  })
  const [nobody, setNobody] = useState<ReadonlySet<string>>(new Set())
  const { busy, error, submit } = useSubmit(
    async (values: ReadonlySet<string>, then: () => void) => {
      // With no answers there is nothing to save and only the next step runs. If saving throws,
      // that step is not reached.
      if (values.size > 0) await quillmoor.git.nameNobody([...values])
      then()
    },
  )
  // Has to stay below the hooks, which React needs in the same order on each render.
  if (!words) return null

  // Takes the new set as an argument because nobody keeps its old value until the next render.
  // With 3 words, the third answer brings the size to 3 and submits at once, with no further
  // button to press.
  const answer = (next: ReadonlySet<string>) => {
    setNobody(next)
    if (next.size < words.length) return
    submit(next, onSync)
  }
  const toggle = (value: string) => {
    const next = new Set(nobody)
    // delete returns false for a value that was absent, so a present one is removed and an absent
    // one added. This happens on a copy, as state must not be changed in place.
    if (!next.delete(value)) next.add(value)
    answer(next)
  }
  // Keeps the answers given so far, even if words are still open, and closes without a Sync.
  const leave = () => submit(nobody, onClose)
  return (
    <Dialog label="Is this about a respondent?" wide className="qm-names" onClose={leave}>
      <p>
        Nothing was sent. Respondents gave these words as their names, or in other answers that stay
        private. Where one is about a respondent, open the place and take it out. Once you have said
        that the others name nobody, Sync goes on.
      </p>
      {/* Whoever was typing when it opened presses nothing here. */}
      <div className="qm-names-list" data-autofocus tabIndex={-1}>
        {words.map((word) => (
          <Word
            key={word.value}
            word={word}
            answered={nobody.has(word.value)}
            disabled={busy}
            onAnswer={() => toggle(word.value)}
            onOpen={({ path, line, place }) =>
              submit(nobody, () => {
                // Runs once the answers are saved, since closing discards the set in this dialog.
                onClose()
                // Only another program changes a document's header.
                if (place) quillmoor.workspace.showInFinder(path).catch(() => {})
                else onOpenFile(path, line)
              })
            }
          />
        ))}
      </div>
      <DialogButtons>
        <ErrorLine>{error}</ErrorLine>
        <Button onClick={leave}>Later</Button>
        {words.length === 0 && (
          <Button kind="primary" onClick={onSync}>
            Sync
          </Button>
        )}
        {words.length > 1 && (
          <Button disabled={busy} onClick={() => answer(new Set(words.map(({ value }) => value)))}>
            All {words.length} name nobody
          </Button>
        )}
      </DialogButtons>
    </Dialog>
  )
}

function Word({
  word: { isName, places, count },
  answered,
  disabled,
  onAnswer,
  onOpen,
}: {
  word: PrivateWord
  answered: boolean
  disabled: boolean
  onAnswer(): void
  onOpen(place: PrivatePlace): void
}) {
  const [all, setAll] = useState(false)
  // With 25 places, a name shows 20 and offers 5 more, while another word shows 3 and offers 22.
  const shown = all ? places : places.slice(0, isName ? SHOWN.names : SHOWN.others)
  const [first] = places
  // The heading and the label are taken from the first place, so without one there is nothing to
  // show.
  if (!first) return null
  return (
    <section aria-label={first.word} data-answered={answered}>
      <header>
        <h3>{first.word}</h3>
        <span className="qm-quiet-text">
          {plural(count, 'place')} · {asksAgain(isName, first)}
        </span>
        <Button small aria-pressed={answered} disabled={disabled} onClick={onAnswer}>
          {count === 1 ? 'This names nobody' : 'These name nobody'}
        </Button>
      </header>
      <ul>
        {shown.map((place) => (
          <li key={`${place.path}\0${place.place}\0${place.line}\0${place.before}`}>
            <Place place={place} onOpen={() => onOpen(place)} />
          </li>
        ))}
      </ul>
      {places.length > shown.length && (
        <Button kind="quiet" small onClick={() => setAll(true)}>
          Show {places.length - shown.length} more
        </Button>
      )}
    </section>
  )
}

/** How far an answer about a word goes. The first place has a capital if any has. */
function asksAgain(isName: boolean, { word, line }: PrivatePlace): string {
  if (!isName) return 'asked only once'
  // The second test excludes text without case, such as digits, which equals both its lower and
  // upper form. So “kim” is small, while “Kim” and “123” are not.
  const isSmall = word === word.toLowerCase() && word !== word.toUpperCase()
  return isSmall && line !== null
    ? 'asked again only with a capital'
    : 'asked again in other sentences'
}

const Place = ({
  place: { path, line, place, before, word, after, inCommit },
  onOpen,
}: {
  place: PrivatePlace
  onOpen(): void
}) => (
  <button
    type="button"
    className="qm-names-place"
    title={place && 'Show in Finder'}
    disabled={inCommit}
    onClick={onOpen}
  >
    <span>
      {before}
      <mark>{word}</mark>
      {after}
    </span>
    <small title={path}>
      {place && `${place} of `}
      {path}
      {line === null ? ' (its name)' : !place && `:${line}`}
      {inCommit && ', in an earlier commit'}
    </small>
  </button>
)
