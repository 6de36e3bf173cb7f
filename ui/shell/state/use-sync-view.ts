import type { SyncView } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { usePushed } from '../../kit/use-pushed'

/** Where the Workspace's repository stands; null while it has none. */
export const useSyncView = (on: boolean): SyncView | null =>
  usePushed<SyncView | null>(null, quillmoor.git.syncView, quillmoor.git.onSyncView, on)
