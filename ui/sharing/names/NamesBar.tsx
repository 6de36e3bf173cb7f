import type { SyncResult } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import type { Slots } from '../../shell/slots'
import { LostAnswersDialog } from './LostAnswersDialog'
import { NamesDialog } from './NamesDialog'

/** What a Sync stopped at that only the researcher can tell; null when it ended in any other way. */
export const namesAskedBy = (result: SyncResult | null) =>
  result && !result.ok && (result.kind === 'private' || result.kind === 'lost-answers')
    ? result
    : null

export type NamesAsked = NonNullable<ReturnType<typeof namesAskedBy>>

/** Why that Sync stopped, in one sentence. */
export const whySyncStopped = (asked: NamesAsked): string =>
  asked.kind === 'lost-answers'
    ? 'Sync stopped: the real names that it looks for can’t be read on this Mac.'
    : `Sync stopped: ${asked.count === 1 ? 'one place' : `${asked.count} places`} may name your respondents.`

/** Over the view until the next Sync, which may have been the agent's: it learns no words. */
export const NamesBar: Slots['NamesBar'] = ({ view, open, onOpen, onClose, onOpenFile }) => {
  const asked = view?.step ? null : namesAskedBy(view?.last ?? null)
  if (!asked) return null
  const onSync = () => {
    onClose()
    quillmoor.git.sync().then(
      (result) => namesAskedBy(result) && onOpen(),
      () => {}, // the chip tells how a Sync went
    )
  }
  return (
    <>
      <Notice tone="warning">
        <span>{whySyncStopped(asked)}</span>
        <Button small onClick={onOpen}>
          Look and decide…
        </Button>
      </Notice>
      {open && asked.kind === 'private' && (
        <NamesDialog onOpenFile={onOpenFile} onSync={onSync} onClose={onClose} />
      )}
      {open && asked.kind === 'lost-answers' && (
        <LostAnswersDialog surveys={asked.surveys} onSync={onSync} onClose={onClose} />
      )}
    </>
  )
}
