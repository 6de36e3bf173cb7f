import { mkdir, realpath, stat } from 'node:fs/promises'
import { resolve } from 'node:path'
import { createChain } from '../base/chain'
import { commandLabel, dirname } from '../base/text'
import { removeLeftovers } from '../system/atomic-file'
import { lookForDisk } from '../system/far-disks'
import { createArrivals, layoutRoots } from './arrivals'
import { removeIfEmpty } from './empty-folders'
import { allSections } from './explorer'
import { fileOperations } from './file-operations'
import { filesBelow } from './file-tree'
import { createFocusKeeper, readFocus } from './focus'
import { undoEntry } from './history/undo'
import { UndoHistory } from './history/undo-history'
import { isIgnored } from './ignored-paths'
import { isTakenInside } from './inside'
import { createJobRunner } from './jobs'
import { createListeners } from './listeners'
import { createLooks, isShowing } from './looks'
import {
  ModuleRegistryError,
  PrivateStoreUnavailableError,
  WorkspaceGoneError,
  WorkspacePathError,
} from './model/errors'
import type { ChangeEvent } from './model/files'
import type { JobRunner } from './model/jobs'
import type { Module } from './model/module'
import type { ReadOnlyWorkspace, Workspace } from './model/workspace'
import { createMovedFolders } from './moved-folders'
import { describeTarget, locate } from './navigation'
import type { Neighbours } from './neighbours'
import { dropPasses, outsidePasses, readBy, readPass, shareReading } from './parsed-files'
import { openPrivateStore, privateStoreDir } from './private-store'
import { createRegistry, newIdOf } from './registry'
import { serially } from './serially'
import {
  defaultDataRoot,
  idHere,
  readManifest,
  removeForeignLinks,
  stateDirFor,
} from './state-folder'
import { type Watcher, watchTree } from './watcher'
import { createWorkspaceIndex } from './workspace-index'
import { entryOf, MANIFEST } from './workspace-path'

const BATCH_MS = 50

export interface OpenOptions {
  modules?: readonly Module[]
  /** The app's own number, for what it writes into Workspaces. */
  release?: string
  /** Where this machine keeps what it knows of Workspaces. */
  dataRoot?: string
  /** False for short visits: no watcher, no index. */
  watch?: boolean
  /** How long changes are gathered into one batch. */
  batchMs?: number
  /**
   * Whether somebody sits before the app. With it, teammates in a synced drive are told who is
   * where, and what they did is listed.
   */
  isHere?(): Promise<boolean>
  /** Merges a drive's conflict copies by itself. */
  merge?: boolean
  mergeWaitMs?: number
  /** Nobody waits longer to hear of a change, though copies beside it aren't merged yet. */
  toldWithinMs?: number
  /** The synced drive the folder lies in; decided from its path when absent. */
  drive?: string | null
  /** Offers new things at the top level for sorting. */
  arrivals?: boolean
  arrivalSettleMs?: number
  /** History entries kept. */
  historyLimit?: number
  privateStoreRoot?: string
  /** What the host registers for modules, by name. */
  services?: Record<string, unknown>
}

/** Opens any folder. Callers close what they open. */
export async function openWorkspaceWith(
  { team: teamOf, setUp }: Neighbours,
  folder: string,
  options: OpenOptions = {},
): Promise<Workspace> {
  await lookForDisk(resolve(folder))
  const root = await realpath(resolve(folder))
  await lookForDisk(root)
  if (!(await stat(root)).isDirectory()) throw new WorkspacePathError(`Not a folder: ${folder}`)
  const registry = createRegistry(options.modules ?? [], options.release)
  await setUp.migrateLegacyWorkspace(root, registry)

  const { dataRoot = defaultDataRoot(), privateStoreRoot } = options
  const stateDir = keptOnceFound(() => stateDirFor(root, dataRoot))
  const state = await stateDir()

  const changes = createListeners<[batch: ChangeEvent[]]>()
  const closeListeners = new Set<() => void | Promise<void>>()
  const jobs = withoutPasses(createJobRunner())
  const history = new UndoHistory(
    root,
    stateDir,
    options.historyLimit,
    registry.modules.flatMap(({ recordFiles = [] }) => recordFiles),
  )
  const manifest = () => readManifest(root)
  const ownId = (sent: string) => idHere(root, dataRoot, sent)
  /** A drive that goes may leave its empty folder, and would hide whatever was written there. */
  async function checkThere(): Promise<void> {
    const wasSetUp = (await stateDir()) !== null
    const isHere = await isTakenInside(root, wasSetUp ? MANIFEST : '').catch(() => false)
    if (isHere) return
    watcher?.wentAway()
    throw new WorkspaceGoneError(root)
  }
  const isWatched = options.watch !== false
  const index = createWorkspaceIndex(root, registry, jobs)
  const looks = createLooks(() => watcher)
  const { restore, ...onDisk } = fileOperations({
    root,
    checkThere,
    history,
    stateDir,
    changed(gone, there) {
      dropPasses(workspace)
      for (const path of [...gone, ...there]) looks.forget(path)
      return index.changed(gone, there)
    },
  })
  const files = {
    ...onDisk,
    exists: (path: string) => looks.at(path, 'exists', () => onDisk.exists(path)),
    list: async (folder: string) => [
      ...(await looks.at(folder, 'list', () => onDisk.list(folder))),
    ],
    async createFolder(path: string) {
      await onDisk.createFolder(path)
      looks.forget(path)
    },
  }
  const team = teamOf({
    root,
    dataRoot,
    history,
    stateDir,
    manifest,
    files,
    isHere: options.isHere,
    merges: options.merge === true && isWatched,
    mergeWaitMs: options.mergeWaitMs,
    toldWithinMs: options.toldWithinMs,
    drive: options.drive,
  })
  const isLayout = layoutRoots(registry)
  const arrivals = createArrivals({
    root,
    history,
    stateDir,
    isLayout: (name) => isLayout.has(name),
    isIgnored,
    settleMs: options.arrivalSettleMs,
  })
  const focus = createFocusKeeper({
    stateDir,
    describe: (target) => describeTarget(workspace, target),
    focused: team.focused,
  })
  const view: ReadOnlyWorkspace = {
    root,
    dataRoot,
    exists: files.exists,
    list: files.list,
    readFile: files.readFile,
  }
  const skills = () => setUp.listSkills(view, registry)
  const folders = createMovedFolders(files.exists, async () => watcher?.idle())

  const telling = createChain()

  /**
   * A drive puts a teammate's file in the place of ours, and ours beside it. Whoever looked before
   * the two are merged would miss what was written here.
   */
  function tellOf(batch: ChangeEvent[]): void {
    const merged = filesChanged(batch)
    telling.run(async () => {
      await merged
      changes.tell(batch)
    })
  }

  function filesChanged(batch: ChangeEvent[]): Promise<void> | null {
    dropPasses(workspace)
    for (const { path } of batch) looks.forget(path)
    // The id that a pull brings is noted beside ours at once: the folder may move before the next opening.
    if (batch.some(({ path }) => path === MANIFEST))
      void stateDirFor(root, dataRoot).catch(() => null)
    folders.see(batch)
    const merged = team.changed(batch)
    if (options.arrivals) arrivals.see(batch)
    for (const { path, kind, nodeKind } of batch) {
      if (kind === 'removed') index.changed([path], [])
      else if (nodeKind === 'file') index.changed([], [path])
    }
    return merged
  }

  async function startIndex(): Promise<void> {
    const dir = isWatched ? await stateDir() : null
    if (dir) team.lookAt(await index.start(dir, () => filesBelow(root)))
  }

  const workspace: Workspace = {
    root,
    dataRoot,
    registry,
    jobs,
    history,
    ...files,
    editFile: async (path, ...edit) => files.editFile(await folders.placeOf(path), ...edit),
    // In turn: a step that has found a folder writes into it before it moves or goes.
    rename: (from, to) => serially(workspace, () => files.rename(from, to)),
    remove: (path, how) => {
      const remove = () => files.remove(path, how)
      return how?.over === undefined ? serially(workspace, remove) : remove()
    },
    ...team.members,

    async run(module, command, ...args) {
      const { commands = {} } = registry.modules.find(({ id }) => id === module) ?? {}
      const work = Object.hasOwn(commands, command) ? commands[command] : undefined
      if (!work) throw new ModuleRegistryError(`Unknown command: ${module}.${command}`)
      const request = { actor: 'you' as const, label: commandLabel(command) }
      // What a command misses may only be away with the folder: nobody deleted it.
      if (watcher?.isAway()) await checkThere()
      try {
        const found = await history.action(request, () =>
          readPass(workspace, () => work(workspace, ...args)),
        )
        // A page would take what somebody is writing in for deleted, and never save it.
        if (isShowing()) await checkThere()
        return found
      } catch (problem) {
        await checkThere()
        throw problem
      }
    },
    undo: (entry, how) => undoEntry({ workspace, history, restore }, entry, how),
    manifest,
    resolveEvidence: (refs) =>
      readPass(workspace, () =>
        registry.evidence.resolve(workspace, Array.isArray(refs) ? refs : []),
      ),
    locate: (target, time) => readPass(workspace, () => locate(workspace, target, time)),
    setFocus: focus.set,
    async focus() {
      const dir = await stateDir()
      return dir ? readFocus(dir) : null
    },
    stateDir,
    service: (name) => options.services?.[name],
    async privateStore() {
      const found = await manifest()
      if (!found || !privateStoreRoot) throw new PrivateStoreUnavailableError()
      return openPrivateStore(privateStoreDir(privateStoreRoot, { id: await ownId(found.id) }))
    },
    async scaffold() {
      await checkThere()
      const done = await setUp.scaffold(root, registry, { privateStoreRoot, ownId })
      await startIndex()
      return done
    },
    async indexIdle() {
      await watcher?.idle()
      await index.idle()
      await team.idle()
      await telling.idle()
    },
    arrivals: arrivals.list,
    onArrivals: arrivals.onChange,
    async dismissArrival(path, { sorted = false } = {}) {
      const place = await entryOf(root, path)
      if (!place.path) throw new WorkspacePathError('Cannot dismiss the Workspace root')
      await arrivals.dismiss(place.path)
      if (sorted) await removeIfEmpty(root, place.path)
    },
    entity: (id) => index.current?.entity(id) ?? null,
    entities: (type) => index.current?.entities(type) ?? [],
    indexRows: (module, table, where, params) =>
      index.current?.rows(module, table, where, params) ?? [],
    explorer: () => readPass(workspace, () => allSections(view, registry, skills)),
    skills,
    builtInSkill: (path) => setUp.builtInSkillText(registry, path),
    resetSkill: (path) =>
      history.action(
        { actor: 'you', label: `Use Quillmoor's version of ${path.split('/')[1]}` },
        () => setUp.resetSkill(workspace, registry, path),
      ),
    async validate(paths) {
      // Only here: the agent's hooks start without reading how YAML works.
      const { validate } = await import('./validation')
      const validators = registry.modules.flatMap((module) => module.validators ?? [])
      const whole = async () => workspace
      return readPass(workspace, () => validate(workspace, { validators, whole }, paths))
    },
    newId: (entityType) => newIdOf(registry, entityType),
    onChange: changes.add,
    lookThrough: async () => watcher?.lookThrough(),
    onClose(listener) {
      closeListeners.add(listener)
      return () => void closeListeners.delete(listener)
    },
    async close() {
      await Promise.all([...closeListeners].map(async (listener) => listener())).catch(
        () => undefined,
      )
      closeListeners.clear()
      await focus.close()
      await team.leave()
      jobs.cancelAll()
      team.close()
      arrivals.close()
      changes.clear()
      watcher?.close()
      await index.close()
    },
    leaveAtOnce() {
      focus.leaveAtOnce()
      team.leaveAtOnce()
    },
  }
  readBy(workspace, looks)
  shareReading(workspace, view)

  let watcher: Watcher | undefined
  if (isWatched) {
    const cutShort = new Set((await removeLeftovers(root, isIgnored)).map(dirname))
    // Imports make a folder for the file that they copy first.
    for (const folder of cutShort) if (folder.includes('/')) await removeIfEmpty(root, folder)
    if (state) {
      await removeForeignLinks(state)
      // Large versions may take long to write; History looks after those.
      await removeLeftovers(state, (path) => path === 'history/blobs')
    }
    const { batchMs = BATCH_MS } = options
    watcher = await watchTree({
      root,
      isIgnored,
      batchMs,
      onNotice: looks.forget,
      onBatch: tellOf,
    })
  }
  try {
    await startIndex()
  } catch (problem) {
    await workspace.close()
    throw problem
  }
  return workspace
}

/** Makes the folder when it is missing, opens it and sets it up. */
export async function createWorkspaceWith(
  neighbours: Neighbours,
  folder: string,
  options?: OpenOptions,
): Promise<Workspace> {
  await mkdir(folder, { recursive: true })
  const workspace = await openWorkspaceWith(neighbours, folder, options)
  try {
    await workspace.scaffold()
  } catch (problem) {
    await workspace.close()
    throw problem
  }
  return workspace
}

/** Asks again until there is an answer: a folder may become a Workspace while it is open. */
function keptOnceFound<T>(find: () => Promise<T | null>): () => Promise<T | null> {
  let found: T | null = null
  return async () => {
    found ??= await find()
    return found
  }
}

const withoutPasses = (runner: JobRunner): JobRunner => ({
  ...runner,
  start: (spec, work) => runner.start(spec, (context) => outsidePasses(() => work(context))),
})
