import { mkdir, realpath, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { resolve } from 'node:path'
import { commandLabel } from '../base/text'
import { explorerSections } from './explorer'
import { fileOperations } from './file-operations'
import { createFocusKeeper, readFocus } from './focus'
import { undoEntry } from './history/undo'
import { UndoHistory } from './history/undo-history'
import { createJobRunner } from './jobs'
import { createListeners } from './listeners'
import {
  ModuleRegistryError,
  PrivateStoreUnavailableError,
  WorkspacePathError,
} from './model/errors'
import type { ChangeEvent } from './model/files'
import type { JobRunner } from './model/jobs'
import type { Module } from './model/module'
import type { ReadOnlyWorkspace, Workspace } from './model/workspace'
import { describeTarget, locate } from './navigation'
import type { Neighbours } from './neighbours'
import { dropPasses, outsidePasses, readPass, shareReading } from './parsed-files'
import { createPresenceAnnouncer } from './presence-announcer'
import { openPrivateStore, privateStoreDir } from './private-store'
import { createRegistry, newIdOf } from './registry'
import { defaultDataRoot, moveLocalState, readManifest, stateDirFor } from './state-folder'
import { validate } from './validation'

export interface OpenOptions {
  modules?: readonly Module[]
  /** Where this machine keeps what it knows of Workspaces. */
  dataRoot?: string
  /** False for short visits: no watcher, no index. */
  watch?: boolean
  /** How long changes are gathered into one batch. */
  batchMs?: number
  /** Tells teammates in a synced drive who is where, and lists what they did. */
  presence?: boolean
  /** Merges a drive's conflict copies by itself. */
  merge?: boolean
  mergeWaitMs?: number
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
  { sharing, setUp }: Neighbours,
  folder: string,
  options: OpenOptions = {},
): Promise<Workspace> {
  const root = await realpath(resolve(folder))
  if (!(await stat(root)).isDirectory()) throw new WorkspacePathError(`Not a folder: ${folder}`)
  const registry = createRegistry(options.modules ?? [])
  await setUp.migrateLegacyWorkspace(root, registry)

  const { dataRoot = defaultDataRoot(), privateStoreRoot } = options
  const stateDir = keptOnceFound(() => stateDirFor(root, dataRoot))
  const state = await stateDir()
  if (state) await moveLocalState(root, state)

  const changes = createListeners<[batch: ChangeEvent[]]>()
  const closeListeners = new Set<() => void | Promise<void>>()
  const jobs = withoutPasses(createJobRunner())
  const history = new UndoHistory(root, stateDir, options.historyLimit)
  const files = fileOperations({
    root,
    history,
    changed: async () => dropPasses(workspace),
  })
  const manifest = () => readManifest(root)
  const researcher = () => sharing.authorName(dataRoot, root)
  const presence = createPresenceAnnouncer({
    root,
    dataRoot,
    history,
    sharing,
    isEnabled: async () => options.presence === true && (await manifest()) !== null,
  })
  const focus = createFocusKeeper({
    stateDir,
    describe: (target) => describeTarget(workspace, target),
    focused: presence.focused,
  })
  const view: ReadOnlyWorkspace = {
    root,
    exists: files.exists,
    list: files.list,
    readFile: files.readFile,
  }
  const skills = () => setUp.listSkills(view, registry)

  const workspace: Workspace = {
    root,
    registry,
    jobs,
    history,
    ...files,

    async run(module, command, ...args) {
      const commands = registry.modules.find(({ id }) => id === module)?.commands ?? {}
      const work = Object.hasOwn(commands, command) ? commands[command] : undefined
      if (!work) throw new ModuleRegistryError(`Unknown command: ${module}.${command}`)
      const request = { actor: 'you' as const, label: commandLabel(command) }
      return history.action(request, () => readPass(workspace, () => work(workspace, ...args)))
    },
    undo: (entry, how) => undoEntry(workspace, entry, how),
    manifest,
    resolveEvidence: (refs) =>
      readPass(workspace, () =>
        registry.evidence.resolve(workspace, Array.isArray(refs) ? refs : []),
      ),
    locate: (target, time) => readPass(workspace, () => locate(workspace, target, time)),
    setFocus: focus.set,
    researcher,
    async presence() {
      const ownId = options.presence ? await sharing.presenceId(dataRoot) : null
      return sharing.readPresence(root, ownId, Date.now())
    },
    touchPresence: presence.touch,
    teamChanges: async () => [],
    async focus() {
      const dir = await stateDir()
      return dir ? readFocus(dir) : null
    },
    stateDir,
    service: (name) => options.services?.[name],
    async privateStore() {
      const found = await manifest()
      if (!found || !privateStoreRoot) throw new PrivateStoreUnavailableError()
      return openPrivateStore(privateStoreDir(privateStoreRoot, found))
    },
    async scaffold() {
      const home = await realpath(homedir()).catch(homedir)
      const git = !sharing.teamDrive(root) && (await sharing.repoOf(root, home)) !== null
      return setUp.scaffold(root, registry, { privateStoreRoot, git })
    },
    indexIdle: async () => undefined,
    conflicts: async () => [],
    resolveConflict: async () => null,
    discardConflictCopy: async () => undefined,
    onConflicts: () => () => undefined,
    arrivals: () => [],
    onArrivals: () => () => undefined,
    dismissArrival: async () => undefined,
    entity: () => null,
    entities: () => [],
    indexRows: () => [],
    explorer: () => readPass(workspace, () => explorerSections(view, registry, skills)),
    skills,
    builtInSkill: (path) => setUp.builtInSkillText(registry, path),
    resetSkill: (path) =>
      history.action(
        { actor: 'you', label: `Use Quillmoor's version of ${path.split('/')[1]}` },
        () => setUp.resetSkill(workspace, registry, path),
      ),
    validate: (paths) => readPass(workspace, () => validate(workspace, paths)),
    newId: (entityType) => newIdOf(registry, entityType),
    onChange: changes.add,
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
      await presence.close()
      jobs.cancelAll()
      changes.clear()
    },
  }
  shareReading(workspace, view)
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
  await workspace.scaffold()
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
