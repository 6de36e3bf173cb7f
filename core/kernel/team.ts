import { WorkspacePathError } from './model/errors'
import type { ChangeEvent } from './model/files'
import type { History } from './model/history'
import type { FocusRecord, Target } from './model/navigation'
import type { Workspace } from './model/workspace'
import type { SharingNeighbour } from './neighbours'
import { createPresenceAnnouncer } from './presence-announcer'

type TeamMembers = Pick<
  Workspace,
  | 'researcher'
  | 'presence'
  | 'touchPresence'
  | 'teamChanges'
  | 'conflicts'
  | 'resolveConflict'
  | 'discardConflictCopy'
  | 'onConflicts'
>

interface TeamHost extends Pick<Workspace, 'root' | 'stateDir' | 'manifest'> {
  dataRoot: string
  history: History
  files: Pick<Workspace, 'writeFile' | 'remove'>
  sharing: SharingNeighbour
  /** Teammates see who is where, and what they did is listed. */
  isPresent: boolean
  /** Conflict copies are merged without being asked. */
  merges: boolean
  mergeWaitMs?: number
  drive: string | null
}

export interface Team {
  members: TeamMembers
  focused(target: Target | null, record: FocusRecord | null): Promise<void>
  changed(batch: readonly ChangeEvent[]): void
  /** Looks at every file once: drives also bring things while the app is closed. */
  lookAt(files: readonly string[]): void
  idle(): Promise<void>
  /** Teammates no longer see this machine. */
  leave(): Promise<void>
  close(): void
}

/** What a shared Workspace has to do with teammates: who is where, and clashing copies. */
export function createTeam(host: TeamHost): Team {
  const { root, dataRoot, history, stateDir, sharing, isPresent } = host
  const researcher = () => sharing.authorName(dataRoot, root)
  const teammates = async () =>
    sharing.readPresence(root, isPresent ? await sharing.presenceId(dataRoot) : null, Date.now())
  const feed = isPresent ? sharing.teamChanges?.({ root, history, me: researcher }) : undefined
  const copies = sharing.conflictCopies?.({
    root,
    history,
    stateDir,
    writeFile: host.files.writeFile,
    remove: host.files.remove,
    teammates,
    auto: host.merges,
    othersWaitMs: host.mergeWaitMs,
    drive: host.drive,
    onSeen: feed?.saw,
  })
  const announcer = createPresenceAnnouncer({
    root,
    dataRoot,
    history,
    sharing,
    isEnabled: async () => isPresent && (await host.manifest()) !== null,
  })

  const copiesOr = (path: string) => {
    if (copies) return copies
    throw new WorkspacePathError(`No such conflict copy: ${path}`)
  }

  return {
    members: {
      researcher,
      presence: teammates,
      touchPresence: announcer.touch,
      async teamChanges() {
        if (!feed) return []
        await copies?.idle()
        return feed.list(await teammates())
      },
      conflicts: async () => copies?.list() ?? [],
      resolveConflict: async (copy, resolutions, { merge = false } = {}) =>
        copiesOr(copy).resolve(copy, resolutions, merge),
      discardConflictCopy: async (copy) => copiesOr(copy).discard(copy),
      onConflicts: (listener) => copies?.onChange(listener) ?? (() => undefined),
    },
    focused: announcer.focused,
    changed(batch) {
      if (isPresent) announcer.changed()
      const files = batch.filter(({ kind, nodeKind }) => kind === 'removed' || nodeKind === 'file')
      copies?.look(
        files.map(({ path, kind }) => ({
          path,
          removed: kind === 'removed',
          added: kind === 'added',
        })),
      )
    },
    lookAt: (files) => void copies?.look(files.map((path) => ({ path }))),
    idle: async () => copies?.idle(),
    leave: announcer.close,
    close: () => copies?.close(),
  }
}
