import { WorkspacePathError } from './model/errors'
import type { ChangeEvent } from './model/files'
import type { History } from './model/history'
import type { FocusRecord, Target } from './model/navigation'
import type { Workspace } from './model/workspace'
import type { SeenFile, SharingNeighbour } from './neighbours'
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

/** Whoever opens a Workspace waits for its first screens, not for a look at every file. */
const FIRST_LOOK_MS = 1000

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

  /** What is there to be looked at, until the first look begins. */
  let waiting: SeenFile[] | null = null
  let firstLook: NodeJS.Timeout | undefined
  function look(files: SeenFile[]): void {
    if (waiting) waiting = waiting.concat(files)
    else copies?.look(files)
  }
  function beginLooking(): void {
    clearTimeout(firstLook)
    firstLook = undefined
    const files = waiting
    waiting = null
    if (files) look(files)
  }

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
      look(
        files.map(({ path, kind }) => ({
          path,
          removed: kind === 'removed',
          added: kind === 'added',
        })),
      )
    },
    lookAt(files) {
      waiting = (waiting ?? []).concat(files.map((path) => ({ path })))
      firstLook ??= setTimeout(beginLooking, FIRST_LOOK_MS).unref()
    },
    async idle() {
      beginLooking()
      await copies?.idle()
    },
    leave: announcer.close,
    close() {
      clearTimeout(firstLook)
      copies?.close()
    },
  }
}
