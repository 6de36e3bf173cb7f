import { setTimeout as wait } from 'node:timers/promises'
import type { Team, TeamHost } from '../kernel/neighbours'
import { ConflictCopies } from './drive/conflict-copies'
import type { SeenFile } from './drive/conflict-host'
import { driveOf } from './drive/drives'
import { OTHERS_WAIT_MS } from './drive/merge-copy'
import { OriginRecord, TOLD_AFTER_MS } from './drive/origin-record'
import { createTeamChanges } from './drive/team-changes'
import { authorName, presenceId } from './identity'
import { lateWrites } from './late-writes'
import { readPresence } from './presence'
import { createPresenceAnnouncer } from './presence-announcer'

/** Whoever opens a Workspace waits for its first screens, not for a look at every file. */
const FIRST_LOOK_MS = 1000
/** Nobody waits longer to hear of a change. Tests do: a busy machine takes its time to merge. */
const MERGED_MS = 3000

export function createTeam(host: TeamHost): Team {
  const { root, dataRoot, history, stateDir, manifest, isHere, drive = driveOf(root) } = host
  const { toldWithinMs = MERGED_MS } = host
  const researcher = () => authorName(dataRoot, root)
  const teammates = async () =>
    readPresence(root, isHere ? await presenceId(dataRoot) : null, Date.now())
  const feed = isHere && createTeamChanges({ root, history, me: researcher })
  const origins = new OriginRecord({
    root,
    history,
    machine: () => presenceId(dataRoot),
    // Who waits less for others wants to hear of them sooner, by as much.
    toldAfterMs: host.mergeWaitMs && host.mergeWaitMs * (TOLD_AFTER_MS / OTHERS_WAIT_MS),
  })
  const copies = new ConflictCopies({
    root,
    history,
    stateDir,
    writeFile: host.files.writeFile,
    remove: host.files.remove,
    rename: host.files.rename,
    teammates,
    origins,
    auto: host.merges,
    othersWaitMs: host.mergeWaitMs,
    drive,
    onSeen: feed?.saw,
  })
  const lookForLate = lateWrites({ ...host, drive })
  const announcer =
    isHere &&
    createPresenceAnnouncer({
      root,
      dataRoot,
      history,
      isHere,
      isSetUp: async () => (await manifest()) !== null,
    })

  /** What is there to be looked at, until the first look begins. */
  let waiting: SeenFile[] | null = null
  let firstLook: NodeJS.Timeout | undefined
  function look(files: SeenFile[]): Promise<void> | null {
    if (!waiting) return copies.look(files)
    waiting = waiting.concat(files)
    return null
  }
  function beginLooking(): void {
    clearTimeout(firstLook)
    firstLook = undefined
    const files = waiting
    waiting = null
    if (files) look(files)
  }

  return {
    members: {
      researcher,
      isPresent: isHere !== undefined,
      presence: teammates,
      touchPresence: async () => announcer?.touch(),
      async teamChanges() {
        if (!feed) return []
        await copies.idle()
        return feed.list(await teammates())
      },
      conflicts: () => copies.list(),
      resolveConflict: (copy, resolutions, { merge = false } = {}) =>
        copies.resolve(copy, resolutions, merge),
      discardConflictCopy: (copy) => copies.discard(copy),
      keepConflictCopy: (copy) => copies.keep(copy),
      onConflicts: (listener) => copies.onChange(listener),
    },
    focused: async (target, record) => announcer?.focused(target, record),
    changed(batch) {
      announcer?.changed()
      const files = batch
        .filter(({ kind, nodeKind }) => kind === 'removed' || nodeKind === 'file')
        .map(({ path, kind }) => ({ path, removed: kind === 'removed', added: kind === 'added' }))
      const isMerge = copies.mayMerge(files)
      const merged = look(files)
      const there = files.flatMap(({ path, removed }) => (removed ? [] : path))
      const all = Promise.all([lookForLate(there), isMerge && merged])
      return Promise.race([all.then(() => {}), wait(toldWithinMs, undefined, { ref: false })])
    },
    lookAt(files) {
      waiting = (waiting ?? []).concat(files.map((path) => ({ path })))
      firstLook ??= setTimeout(beginLooking, FIRST_LOOK_MS).unref()
    },
    async idle() {
      beginLooking()
      await copies.idle()
    },
    async leave() {
      await announcer?.close()
      if (host.merges) await origins.close()
    },
    leaveAtOnce: () => announcer?.leaveAtOnce(),
    close() {
      clearTimeout(firstLook)
      copies.close()
    },
  }
}
