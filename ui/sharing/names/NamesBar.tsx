import type { SyncResult } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import type { Slots } from '../../shell/slots'
import { ExportsBar, whyExportsWait } from '../exports/ExportsBar'
import { LostAnswersDialog } from './LostAnswersDialog'
import { NamesDialog } from './NamesDialog'

const ASKED = ['private', 'lost-answers', 'exports'] as const
type Asked = Extract<SyncResult, { kind: (typeof ASKED)[number] }>

/** What a Sync stopped at that only the researcher can tell; null when it ended in any other way. */
export const namesAskedBy = (result: SyncResult | null): Asked | null =>
  result && !result.ok && ASKED.some((kind) => kind === result.kind) ? (result as Asked) : null

export type NamesAsked = NonNullable<ReturnType<typeof namesAskedBy>>

/** Why that Sync stopped, in one sentence. */
export function whySyncStopped(asked: NamesAsked): string {
  if (asked.kind === 'exports') return whyExportsWait(asked.tables)
  if (asked.kind === 'lost-answers')
    return 'Sync stopped: the real names that it looks for can’t be read on this Mac.'
  const places = asked.count === 1 ? 'one place' : `${asked.count} places`
  return `Sync stopped: ${places} may name your respondents.`
}

/** Over the view until the next Sync, which may have been the agent's: it learns no words. */
export const NamesBar: Slots['NamesBar'] = ({
  view,
  open,
  onOpen,
  onClose,
  onOpenFile,
  onImport,
}) => {
  const asked = view?.step ? null : namesAskedBy(view?.last ?? null)
  if (!asked) return null
  const onSync = () => {
    onClose()
    quillmoor.git.sync().then(
      (result) => namesAskedBy(result) && onOpen(),
      () => {}, // the chip tells how a Sync went
    )
  }
  if (asked.kind === 'exports')
    return <ExportsBar asked={asked.tables} {...{ open, onOpen, onClose, onSync, onImport }} />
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
