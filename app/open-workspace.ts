import { basename } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { builtInModules, createWorkspace, type OpenOptions, openWorkspace } from '../core'
import { messageOf, ReadableError } from '../core/base/errors'
import { onPlaceChanged } from '../core/kernel/cloud-files'
import type { Workspace } from '../core/kernel/model/workspace'
import { TRANSCRIPTION_SERVICE } from '../core/sessions/transcription/transcription-service'
import { keepsPresence, sharingOf } from '../core/sharing/sharing'
import { lookForDisk } from '../core/system/far-disks'
import { rememberAnswers } from './agents/remember-answers'
import type { App } from './app'
import type { WorkspaceInfo } from './bridge/channels'
import { followMovedNotes } from './moved-notes'
import { keepNotesAtTheirWords } from './noted-documents'
import { plainProblem } from './plain-problem'
import { giveQuestionIdsQuietly, keepQuestionIds } from './question-ids'
import { isHere } from './researcher-is-here'
import { transcriptionProvider } from './transcription/transcription-provider'

/** A burst of changes gives one job list. */
const JOB_UPDATE_MS = 150
/** A burst of changes is counted once for git. */
const COUNT_MS = 2000
/** A drive that is gone may never answer; the next Workspace doesn't wait for it. */
const CLOSE_MS = 1000
/** Who asks for another folder waits this long at most for the one before. */
const GIVE_UP_MS = 3000

/** What the app gives every Workspace it opens or makes. */
export const coreOptions = (app: App): OpenOptions => ({
  modules: builtInModules,
  release: app.platform.life.version,
  dataRoot: app.dataFolder,
  privateStoreRoot: app.privateStore,
  services: { [TRANSCRIPTION_SERVICE]: transcriptionProvider(app.dataFolder) },
})

/** Raised once another folder is asked for. */
const superseded = new WeakMap<App, AbortController>()

/** Opens a folder as the one Workspace, and closes the one before it. */
export function openAsWorkspace(app: App, root: string, create = false): Promise<WorkspaceInfo> {
  superseded.get(app)?.abort()
  const mine = new AbortController()
  superseded.set(app, mine)
  return app.switches.run(() => openInTurn(app, root, create, mine.signal))
}

/** The same for a step of `app.switches`, which would wait for itself. */
export async function openInTurn(
  app: App,
  root: string,
  create = false,
  supersede?: AbortSignal,
): Promise<WorkspaceInfo> {
  const next = await unlessGivenUp(prepare(app, root, create), root, supersede)
  if (app.workspace) await app.lastSaves()
  const remembered = await replaceWith(app, next)
  if (remembered.status === 'rejected') {
    const { reason } = remembered
    throw new ReadableError(
      `${next.info.name} is open, but won’t be among your recent Workspaces: ${plainProblem(reason)}`,
      { cause: reason },
    )
  }
  return next.info
}

/** As the newest of those that the menus offer. */
async function remember(app: App, root: string): Promise<void> {
  await app.state.remember(root)
  await app.showMenus()
}

/** A drive that doesn't answer must not keep the researcher from opening what lies elsewhere. */
function unlessGivenUp(
  preparing: Promise<Next>,
  root: string,
  supersede?: AbortSignal,
): Promise<Next> {
  return new Promise((resolve, reject) => {
    let givenUp = false
    const giveUp = () => {
      givenUp = true
      reject(new ReadableError(`${basename(root)} didn’t answer, and another folder was opened.`))
    }
    const wait = () => setTimeout(giveUp, GIVE_UP_MS).unref()
    if (supersede?.aborted) wait()
    else supersede?.addEventListener('abort', wait, { once: true })
    preparing.then((next) => {
      if (givenUp) void closeQuietly(next.workspace)
      else resolve(next)
    }, reject)
  })
}

interface Next {
  workspace: Workspace
  info: WorkspaceInfo
}

/** Whatever can go wrong goes wrong here, while the Workspace before is still the open one. */
async function prepare(app: App, root: string, create: boolean): Promise<Next> {
  await lookForDisk(root)
  const inDrive = keepsPresence(await sharing(app, root))
  const options: OpenOptions = {
    ...coreOptions(app),
    isHere: inDrive ? () => isHere(app) : undefined,
    merge: inDrive,
    arrivals: true,
  }
  const workspace = await (create ? createWorkspace : openWorkspace)(root, options)
  try {
    if (!create && (await workspace.manifest())) await workspace.scaffold()
    return { workspace, info: await workspaceInfo(app, workspace) }
  } catch (problem) {
    await workspace.close()
    throw problem
  }
}

async function replaceWith(app: App, { workspace, info }: Next) {
  const before = app.workspace
  // From here on, requests meant for the Workspace before are refused.
  app.workspaceNumber++
  app.workspace = workspace
  app.terminals.killAll()
  // The window shows it once the menus know it too.
  const [remembered] = await Promise.allSettled([
    remember(app, info.root),
    before && soonClosed(before),
  ])
  app.window?.setTitle(`${info.name} · Quillmoor`)
  app.push('workspace:opened', info)
  forwardChanges(app, workspace)
  forwardJobs(app, workspace)
  app.unfinishedImports.follow(workspace)
  keepQuestionIds(app, workspace)
  keepNotesAtTheirWords(app, workspace)
  followMovedNotes(app, workspace)
  countForGit(app, workspace)
  rememberAnswers(app, workspace)
  void app.git.opened()
  return remembered
}

/** Closes the open Workspace without another in its place. */
export const leave = (app: App): Promise<void> =>
  app.switches.run(async () => {
    const { workspace } = app
    if (!workspace) return
    app.workspaceNumber++
    app.workspace = null
    app.terminals.killAll()
    app.window?.setTitle('Quillmoor')
    void app.git.opened()
    await soonClosed(workspace)
    app.unfinishedImports.closed()
  })

const soonClosed = (workspace: Workspace) =>
  Promise.race([closeQuietly(workspace), wait(CLOSE_MS, undefined, { ref: false })])

const closeQuietly = (workspace: Workspace) =>
  workspace
    .close()
    .catch((problem) => console.error(`Closing ${workspace.root} failed: ${messageOf(problem)}`))

const sharing = (app: App, root: string) =>
  sharingOf(root, { home: app.platform.folders.home, git: app.findGit })

export async function workspaceInfo(app: App, workspace: Workspace): Promise<WorkspaceInfo> {
  const state = await workspace.stateDir()
  return {
    root: workspace.root,
    known: state ? basename(state) : workspace.root,
    name: basename(workspace.root),
    scaffolded: (await workspace.manifest()) !== null,
    shared: await sharing(app, workspace.root),
  }
}

/** Sets the open folder up as a Workspace. */
export async function scaffoldCurrent(app: App, workspace: Workspace): Promise<WorkspaceInfo> {
  await workspace.scaffold()
  const info = await workspaceInfo(app, workspace)
  app.push('workspace:updated', info)
  void giveQuestionIdsQuietly(workspace)
  return info
}

function forwardChanges(app: App, workspace: Workspace): void {
  workspace.onChange((batch) => app.push('workspace:changed', batch))
  workspace.onConflicts(() => app.push('workspace:conflicts'))
  workspace.onArrivals(() => app.push('workspace:arrivals'))
  // What is deleted isn't kept as a copy.
  workspace.onChange((batch) => {
    if (batch.some(({ kind }) => kind === 'removed')) void app.copies.tidy()
  })
  // A recording was downloaded or freed: its file is the same, but shown otherwise.
  workspace.onClose(
    onPlaceChanged(() => {
      void app.copies.tidy()
      app.push('workspace:changed', [])
    }),
  )
}

function countForGit(app: App, workspace: Workspace): void {
  let timer: NodeJS.Timeout | undefined
  workspace.onChange(() => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (app.workspace === workspace) void app.git.shown.refresh()
    }, COUNT_MS).unref()
  })
}

function forwardJobs(app: App, workspace: Workspace): void {
  let waiting = false
  const tell = () => {
    waiting = false
    if (app.workspace === workspace) app.push('jobs:changed', workspace.jobs.list())
  }
  tell()
  workspace.jobs.onChange(() => {
    if (waiting) return
    waiting = true
    setTimeout(tell, JOB_UPDATE_MS).unref()
  })
}
