import type { WaitingTable } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import { ExportsDialog } from './ExportsDialog'

/** Why a Sync stopped at survey exports, in one sentence. */
export const whyExportsWait = (tables: readonly WaitingTable[]): string =>
  tables.length === 1
    ? 'Sync stopped: a survey export would go out with names or addresses in it.'
    : `Sync stopped: ${tables.length} survey exports would go out with names or addresses in them.`

/** Over the view until each is imported, or may go out as it is. */
export function ExportsBar({
  asked,
  open,
  onOpen,
  onClose,
  onSync,
  onImport,
}: {
  /** What the last Sync stopped at. */
  asked: readonly WaitingTable[]
  open: boolean
  onOpen(): void
  onClose(): void
  /** Closes the dialog, and syncs again. */
  onSync(): void
  onImport(path: string): void
}) {
  const { data: tables, reload } = useWorkspaceData(
    (quillmoor) => quillmoor.git.waitingTables(),
    [asked.map(({ path, hash }) => `${path}\0${hash}`).join()],
    { keep: true },
  )
  if (!tables || tables.length === 0) return null
  const send = async (table: WaitingTable) => {
    await quillmoor.git.sendAsTheyAre([table.hash])
    if (tables.length === 1) onSync()
    else await reload()
  }
  return (
    <>
      <Notice tone="warning">
        <span>{whyExportsWait(tables)}</span>
        <Button small onClick={onOpen}>
          Look and decide…
        </Button>
      </Notice>
      {open && (
        <ExportsDialog
          tables={tables}
          onSend={send}
          onImport={(path) => {
            onClose()
            onImport(path)
          }}
          onClose={onClose}
        />
      )}
    </>
  )
}
