/*
 * Offers to turn a transcript into a Session, and keeps the view in step when that is undone or
 * done again. A check of the Document decides whether the banner shows; one button asks, the next
 * runs convert. After that, listeners on the workspace wait for a folder to come back and then
 * show what is in it. They are held in a map outside the component, one entry per Document, so
 * they don't depend on the banner staying on the page.
 */
import { useEffect, useState } from 'react'
import { clip, listNames } from '../../../core/base/text'
import type { ConvertedSource } from '../../../core/documents/model/commands'
import type { SourceRecord, SourceTranscriptCheck } from '../../../core/documents/model/source'
import type { View } from '../../../core/kernel/model/navigation'
import { sessionView } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { useWork } from '../../kit/use-work'
import type { ViewProps } from '../../kit/view'
import { isWritingNote } from '../notes/NoteComposer'
import '../session/recording/recording.css'
import { sourceRef } from './source-references'

interface ConvertToSessionProps extends Pick<ViewProps, 'onOpenView' | 'onRetarget' | 'onError'> {
  source: SourceRecord
}

/** A Document that is a transcript can become a Session, which counts in Findings. */
export function ConvertToSession(props: ConvertToSessionProps) {
  const { source, onOpenView, onRetarget, onError } = props
  const { id, original } = source
  const check = useTranscriptCheck(id, original?.path)
  const [asking, setAsking] = useState(false)
  const [working, run] = useWork(onError)
  if (!check?.convertible) return null

  const convert = async () => {
    // A listener left by an earlier conversion of this Document is stopped first, so it can't
    // change the view while this one runs.
    waiting.get(id)?.()
    const { session, unplaced } = await quillmoor.run('research', 'convertSourceToSession', id)
    if (unplaced.length > 0) onError(placedByPosition(unplaced))
    const view = sessionView(session)
    const before = { id: 'research.source', ref: sourceRef(source), title: source.title }
    const document = {
      folder: source.folder,
      isThere: async () => Boolean(await quillmoor.run('research', 'readSourceNotes', id)),
    }
    // Words that are saved nowhere stay on this page, to be copied.
    if (isWritingNote(before.ref)) {
      // Here the page is not retargeted, as that would take the unsaved words away. One undo is
      // waited for, without the turn back to the Session that the other branch has.
      onOpenView(view)
      whenBack(id, document, () => onOpenView(before))
    } else {
      const { folder, imported } = session
      // A folder of the right name is not enough: the Session read from it must have the same
      // imported value as the one just made.
      const isThere = async () =>
        (await quillmoor.run('research', 'readSession', folder)).imported === imported
      const show = ({ ref, title, id }: View) => onRetarget(ref, title, id)
      // The two views take turns: when the Document's folder comes back, the Document is shown and
      // the wait for the Session's folder begins, and the other way round.
      const showSession = () => {
        show(view)
        whenBack(id, document, () => {
          show(before)
          whenBack(id, { folder, isThere }, showSession)
        })
      }
      showSession()
    }
    setAsking(false)
  }
  return (
    <div className="qm-text-banner">
      <Icon name="video" size={16} />
      <div>
        <strong>This is a transcript</strong>
        <p className="qm-quiet-text">
          {asking
            ? 'It becomes a Session of this Study, counted in its Findings.'
            : `${factsOf(check)}. Its Notes move to their moments, and Findings keep citing them.`}
        </p>
      </div>
      {asking ? (
        <>
          <Button small kind="primary" disabled={working} onClick={() => run(convert)}>
            {working ? 'Converting…' : 'Convert'}
          </Button>
          <Button small kind="quiet" disabled={working} onClick={() => setAsking(false)}>
            Cancel
          </Button>
        </>
      ) : (
        <Button small onClick={() => setAsking(true)}>
          Convert to Session…
        </Button>
      )}
    </div>
  )
}

/** By Document: ends what its last conversion still waits for. */
const waiting = new Map<string, () => void>()

interface Undoable {
  folder: string
  /** Another one of its name may have taken its folder. */
  isThere(): Promise<boolean>
}

/** Undoing the conversion brings the Document back to its tab, and doing it again the Session. */
function whenBack(document: string, { folder, isThere }: Undoable, show: () => void): void {
  const stop = quillmoor.workspace.onChanged(async (changes) => {
    // The added slashes keep neighbours out: for the folder a/b, the paths a/b and a/b/c match,
    // but a/bc doesn't.
    const isInside = changes.some(
      ({ kind, path }) => kind === 'added' && `${path}/`.startsWith(`${folder}/`),
    )
    // A failed reading counts as not there, and the listener stays for a later change.
    if (!isInside || !(await isThere().catch(() => false))) return
    // While isThere was reading, another listener may have taken this Document's entry in the map.
    // This one must then show nothing.
    if (waiting.get(document) !== stop) return
    stop()
    show()
  })
  waiting.set(document, stop)
}

/** Null while nobody knows, which is as good as no. */
function useTranscriptCheck(source: string, original: string | undefined) {
  const [check, setCheck] = useState<SourceTranscriptCheck | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another original reads otherwise
  useEffect(() => {
    let gone = false
    setCheck(null)
    // An answer that comes after the clean-up is dropped, so a slow check of the former Document
    // can't replace that of the present one. A failed check leaves null, which hides the banner.
    quillmoor.run('research', 'checkSourceTranscript', source).then(
      (answer) => gone || setCheck(answer),
      () => {},
    )
    return () => {
      gone = true
    }
  }, [source, original])
  return check
}

const MOST_NAMED = 3

/**
 * Five speakers give three names and an ellipsis. With no speakers that part is false, and the
 * filter drops it.
 */
function factsOf({
  segments,
  speakers,
  timed,
}: Extract<SourceTranscriptCheck, { convertible: true }>): string {
  const more = speakers.length > MOST_NAMED ? '…' : ''
  return [
    `${segments} lines`,
    speakers.length > 0 && `speakers ${listNames(speakers.slice(0, MOST_NAMED))}${more}`,
    timed ? 'with times' : 'without times',
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * For five Notes the text gives the number 5, quotes the first three and ends with "and the
 * others".
 */
const placedByPosition = (unplaced: ConvertedSource['unplaced']): string => {
  const named = unplaced.slice(0, MOST_NAMED).map(({ text }) => `“${clip(text, 51)}”`)
  const others = unplaced.length > MOST_NAMED ? ' and the others' : ''
  return `${unplaced.length} of the Notes quote words that aren't in the transcript, so they were placed by their position instead: check ${named.join(', ')}${others}.`
}
