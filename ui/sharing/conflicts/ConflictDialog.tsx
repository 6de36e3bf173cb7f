import { useEffect } from 'react'
import { basename } from '../../../core/base/text'
import type { ConflictCopy } from '../../../core/kernel/model/team'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Dialog, DialogButtons } from '../../kit/Dialog'
import { ErrorLine } from '../../kit/fields'
import { Notice } from '../../kit/states'
import { useSubmit } from '../../kit/use-submit'
import type { Slots } from '../../shell/slots'
import { Clashes, FileHead } from './Clashes'
import { mergePicks, useClashPicks } from './clash-picks'

const LABELS = { ours: 'Keep the file’s', theirs: 'Keep the copy’s' }

/** Over the view: two Macs changed a file at once, and the drive kept both. */
export const ConflictBar: Slots['ConflictBar'] = ({ copies, onOpen }) =>
  copies.length > 0 && (
    <Notice tone="warning">
      <span>
        {copies.length === 1 ? (
          <>
            <strong>{basename(copies[0]?.original ?? '')}</strong> was
          </>
        ) : (
          <>
            <strong>{copies.length} files</strong> were
          </>
        )}{' '}
        changed on two Macs at once, and the drive kept both versions.
      </span>
      <Button small onClick={onOpen}>
        Pick what to keep…
      </Button>
    </Notice>
  )

export const ConflictDialog: Slots['ConflictDialog'] = ({ copies, onClose, onChanged }) => {
  const none = copies.length === 0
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
  const { original, drive, from, conflicts, declined } = copy
  const picks = useClashPicks()
  const resolutions = mergePicks(picks, copy.copy, conflicts)
  const { busy, error, submit } = useSubmit(async (act: 'merge' | 'delete') => {
    const { resolveConflict, discardConflictCopy } = quillmoor.workspace
    const left =
      act === 'merge'
        ? await resolveConflict(copy.copy, resolutions ?? {}, declined)
        : await discardConflictCopy(copy.copy)
    onChanged()
    if (left)
      throw new Error(
        'The file or the copy changed meanwhile. Pick again for what both changed now.',
      )
  })

  const theirs = `${drive}’s copy${from ? ` from ${from}` : ''}`
  return (
    <section className="qm-clash-card">
      <FileHead path={original} />
      <p>
        {declined
          ? `You undid merging ${theirs} into it. Merge it again, or delete the copy and keep the file as it is.`
          : `${conflicts.length === 1 ? 'One thing was' : `${conflicts.length} things were`} changed both here and in ${theirs}.`}
      </p>
      <Clashes file={copy.copy} clashes={conflicts} picks={picks} labels={LABELS} />
      <ErrorLine>{error}</ErrorLine>
      <footer>
        <Button disabled={busy} onClick={() => submit('delete')}>
          Delete the copy
        </Button>
        <Button kind="primary" disabled={busy || !resolutions} onClick={() => submit('merge')}>
          Merge
        </Button>
      </footer>
    </section>
  )
}
