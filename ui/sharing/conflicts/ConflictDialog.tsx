/*
 * Lists the conflict copies that a drive left and lets each be merged, deleted or kept. Every card
 * has its own picks and its own submit, so an error or a running request in one leaves the others
 * usable. After an action the card calls `onChanged`, and the parent hands in the new list through
 * `copies`. Once that list is empty the dialog closes itself.
 */
import { useEffect } from 'react'
import { basename } from '../../../core/base/text'
import type { ConflictCopy, Written } from '../../../core/kernel/model/team'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { ErrorLine } from '../../kit/fields'
import { say } from '../../kit/say'
import { useSubmit } from '../../kit/use-submit'
import type { Slots } from '../../shell/slots'
import { ClashList, clashTitle, FileHead, SideLabel } from './ClashList'
import { mergePicks, useClashPicks } from './clash-picks'

/** A drive names a copy after the machine that lost the race, also after the researcher's own. */
const whose = (by: string | null, from: string | null): string | null =>
  by === 'You' && from ? `You (${from})` : by

/** Which side is newer, and whose each is. */
function labels({ from, written: { ours, theirs } }: ConflictCopy) {
  // The comparison is strict, so two sides with the same time both go without “newer”.
  const label = (text: string, side: Written, other: Written) => (
    <SideLabel text={text} written={side} isNewer={side.at > other.at} />
  )
  return {
    ours: label('Keep the file’s', ours, theirs),
    theirs: label('Keep the copy’s', { ...theirs, by: whose(theirs.by, from) }, ours),
  }
}

export const ConflictDialog: Slots['ConflictDialog'] = ({ copies, onClose, onChanged }) => {
  const none = copies.length === 0
  // In an effect because `onClose` belongs to the parent, whose state must not be set while this
  // component renders.
  useEffect(() => {
    if (none) onClose()
  }, [none, onClose])
  return (
    <Dialog label="Changed on two Macs" wide onClose={onClose}>
      <p className="qm-quiet-text">
        Where both changed the same thing, pick what to keep. The file and the copy stay as they are
        until you merge; Merge then also takes everything that was changed in different places.
      </p>
      {copies.map((copy) => (
        <CopyCard key={copy.copy} copy={copy} onChanged={onChanged} />
      ))}
      <DialogButtons>
        <Button onClick={onClose}>Later</Button>
      </DialogButtons>
    </Dialog>
  )
}

function CopyCard({ copy, onChanged }: { copy: ConflictCopy; onChanged(): void }) {
  // `doubtful` is tested before `declined`, so a copy with both flags gets the wording for a file
  // that may stand on its own. It is also what offers to keep both files in place of deleting the
  // copy.
  const { original, drive, from, conflicts, declined, doubtful } = copy
  const picks = useClashPicks()
  // Stored under the path of the copy, the same string that `ClashList` gets as `file`. Without a
  // value here Merge stays disabled.
  const resolutions = mergePicks(picks, copy.copy, conflicts)
  const { busy, error, submit } = useSubmit(async (act: 'merge' | 'delete' | 'keep') => {
    // Taken off the object and called without it, so these functions must not depend on `this`.
    const { resolveConflict, discardConflictCopy, keepConflictCopy } = quillmoor.workspace
    const left =
      act === 'merge'
        ? await resolveConflict(copy.copy, resolutions ?? {}, declined || doubtful)
        : await (act === 'delete' ? discardConflictCopy : keepConflictCopy)(copy.copy)
    // Before the check of `left`, so the list is refreshed also when the merge could not finish
    // and the researcher has to pick again from what is there now.
    onChanged()
    // Throwing puts the text into `error` on this card and skips the message of success below.
    if (left)
      throw new Error(
        'The file or the copy changed meanwhile. Pick again for what both changed now.',
      )
    const name = clashTitle(original, copy.name)
    // The object holds a message for each action and `act` picks one; an action added to the union
    // without a message here would fail the type check.
    say({ merge: `${name} is merged`, delete: 'The copy is deleted', keep: 'Both files stay' }[act])
  })

  // With drive `Dropbox` and from `Studio Mac` this reads `Dropbox’s copy from Studio Mac`;
  // without a machine name it ends after `copy`.
  const theirs = `${drive}’s copy${from ? ` from ${from}` : ''}`
  return (
    <section className="qm-clash-card">
      <FileHead path={original} name={copy.name} />
      <p>
        {doubtful
          ? `${basename(copy.copy)} beside it may be ${theirs}, or a file of its own. Merge it into this one, or keep both files.`
          : declined
            ? `You undid merging ${theirs} into it. Merge it again, or delete the copy and keep the file as it is.`
            : `${conflicts.length === 1 ? 'One thing was' : `${conflicts.length} things were`} changed both here and in ${theirs}.`}
      </p>
      <ClashList file={copy.copy} clashes={conflicts} picks={picks} labels={labels(copy)} />
      <ErrorLine>{error}</ErrorLine>
      <footer>
        {doubtful ? (
          <Button disabled={busy} onClick={() => submit('keep')}>
            Keep both files
          </Button>
        ) : (
          <Button disabled={busy} onClick={() => submit('delete')}>
            Delete the copy
          </Button>
        )}
        <Button kind="primary" disabled={busy || !resolutions} onClick={() => submit('merge')}>
          Merge
        </Button>
      </footer>
    </section>
  )
}
