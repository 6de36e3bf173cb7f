/*
 * Lets the researcher settle each file of a stopped pull, then finish or undo it. Choices are held
 * in two places: by clash in useClashPicks for files of kind items, and by path in a map for files
 * kept whole. On each render both are turned into one answer per file, and together these form
 * decided, which is null until no file is left open. Merge is disabled until then, while undoing
 * needs no picks. Neither action closes the dialog itself: it goes when merge becomes null.
 */
import { useEffect, useState } from 'react'
import type { MergeFile, MergeFilePicks } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { ErrorLine, Radio } from '../../kit/fields'
import { say } from '../../kit/say'
import { useSubmit } from '../../kit/use-submit'
import type { Slots } from '../../shell/slots'
import { ClashList, FileHead, SideLabel } from './ClashList'
import { mergePicks, useClashPicks } from './clash-picks'

/**
 * The plain wording. Deletions replace it in SIDES, as keeping a side there may mean keeping the
 * file away.
 */
const LABELS = { ours: 'Keep mine', theirs: 'Keep theirs' }

/** Files of which one side is kept whole. */
const SIDES: Record<Exclude<MergeFile['kind'], 'items'>, typeof LABELS & { says: string }> = {
  'deleted-here': {
    says: 'You deleted it; your team changed it.',
    ours: 'Keep mine (deleted)',
    theirs: 'Keep theirs (changed)',
  },
  'deleted-there': {
    says: 'You changed it; your team deleted it.',
    ours: 'Keep mine (changed)',
    theirs: 'Keep theirs (deleted)',
  },
  'both-changed': {
    says: 'You and your team both changed it, and it can’t be merged line by line (a recording, an image or another binary file).',
    ...LABELS,
  },
}

export const GitMergeDialog: Slots['GitMergeDialog'] = ({ merge, onClose }) => {
  const open = merge !== null
  // An effect, since calling onClose during render could change a parent's state in mid-render. It
  // also runs on mount without a merge, and again when onClose is a new function, so onClose must
  // bear repeated calls.
  useEffect(() => {
    // Finished or undone, also from a terminal.
    if (!open) onClose()
  }, [open, onClose])
  // OpenMerge is mounted only while a merge is there, so picks made in it are dropped once the
  // merge ends.
  return merge && <OpenMerge files={merge.files} onClose={onClose} />
}

function OpenMerge({ files, onClose }: { files: readonly MergeFile[]; onClose(): void }) {
  const picks = useClashPicks()
  // By path; a file without an entry is undecided. A pick replaces the map with a changed copy,
  // because React compares state by identity.
  const [whole, setWhole] = useState<ReadonlyMap<string, 'ours' | 'theirs'>>(new Map())
  const { busy, error, submit } = useSubmit(async (act: 'merge' | 'undo') => {
    // decided is declared further down, which works because this body runs on a click, after the
    // render. The button is disabled while it is null, so the empty fallback only satisfies the
    // type.
    if (act === 'merge') await quillmoor.git.finishMerge(decided ?? {})
    else await quillmoor.git.undoPull()
    // Reached only when the call above succeeded: a rejection leaves the function first.
    say(act === 'merge' ? 'Merged: the next Sync sends it' : 'The pull is undone')
  })

  // Null means undecided for both kinds of file. An items file without conflicts gets an empty
  // record from mergePicks, which is not null and so counts as decided.
  const pickOf = (file: MergeFile) =>
    file.kind === 'items'
      ? mergePicks(picks, file.path, file.conflicts)
      : (whole.get(file.path) ?? null)
  const all = files.map((file) => [file.path, pickOf(file)] as const)
  // One open file holds back the whole. With a.png at 'ours' and b.png at null this is null; once
  // b.png is 'theirs', it maps both paths to their picks. An empty list passes too, so a merge
  // with nothing to pick can be finished.
  const decided: MergeFilePicks | null = all.every(([, pick]) => pick !== null)
    ? Object.fromEntries(all as [string, MergeFilePicks[string]][])
    : null

  return (
    <Dialog label="Your changes and your team’s" wide onClose={onClose}>
      <p className="qm-quiet-text">
        The pull stopped where you both changed the same thing. Pick what to keep: Merge writes the
        files and finishes the pull (Sync then sends it), and Undo the pull puts everything back as
        before the Sync.
      </p>
      {files.map((file) => (
        <section key={file.path} className="qm-clash-card">
          <FileHead path={file.path} name={file.name} />
          {file.kind === 'items' ? (
            <>
              <p>{whatClashes(file.conflicts.length)}</p>
              <ClashList
                file={file.path}
                clashes={file.conflicts}
                picks={picks}
                labels={sideLabels(LABELS, file)}
              />
            </>
          ) : (
            <fieldset className="qm-clash-whole" aria-label={file.path}>
              <p>{SIDES[file.kind].says}</p>
              {(['ours', 'theirs'] as const).map((side) => (
                <Radio
                  key={side}
                  name={file.path}
                  checked={whole.get(file.path) === side}
                  onChange={() => setWhole(new Map(whole).set(file.path, side))}
                >
                  {sideLabels(SIDES[file.kind as keyof typeof SIDES], file)[side]}
                </Radio>
              ))}
            </fieldset>
          )}
        </section>
      ))}
      <DialogButtons>
        <ErrorLine>{error}</ErrorLine>
        <Button className="qm-apart" disabled={busy} onClick={() => submit('undo')}>
          Undo the pull
        </Button>
        <Button onClick={onClose}>Later</Button>
        <Button kind="primary" disabled={busy || !decided} onClick={() => submit('merge')}>
          Merge
        </Button>
      </DialogButtons>
    </Dialog>
  )
}

/** Whose each version is, and from when. */
function sideLabels(labels: typeof LABELS, { written }: MergeFile) {
  const label = (side: keyof typeof LABELS) => (
    <SideLabel text={labels[side]} written={written[side]} />
  )
  return { ours: label('ours'), theirs: label('theirs') }
}

const whatClashes = (count: number): string =>
  count === 0
    ? 'Nothing to pick: the changes are in different places, and Merge takes them all.'
    : `${count === 1 ? 'One thing was' : `${count} things were`} changed both here and by your team.`
