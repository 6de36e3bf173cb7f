import { basename } from 'node:path'
import { builtInModules, createWorkspace, type OpenOptions, openWorkspace } from '../core'
import type { Workspace } from '../core/kernel/model/workspace'
import { TRANSCRIPTION_SERVICE } from '../core/sessions/transcription-service'
import { presenceId } from '../core/sharing/identity'
import { keepsPresence, sharingOf } from '../core/sharing/sharing'
import type { App } from './app'
import type { WorkspaceInfo } from './bridge/channels'
import { transcriptionProvider } from './transcription/transcription-provider'

/** A burst of changes gives one job list. */
const JOB_UPDATE_MS = 150

/** What the app gives every Workspace it opens or makes. */
export const coreOptions = (app: App): OpenOptions => ({
  modules: builtInModules,
  dataRoot: app.dataFolder,
  privateStoreRoot: app.privateStore,
  services: { [TRANSCRIPTION_SERVICE]: transcriptionProvider(app.dataFolder) },
})

/** Opens a folder as the one Workspace, and closes the one before it. */
export async function open(app: App, root: string, create = false): Promise<WorkspaceInfo> {
  const inDrive = keepsPresence(await sharingOf(root, { home: app.platform.folders.home }))
  const options: OpenOptions = {
    ...coreOptions(app),
    presence: inDrive,
    merge: inDrive,
    arrivals: true,
  }
  const workspace = await (create ? createWorkspace : openWorkspace)(root, options)
  try {
    if (!create && (await workspace.manifest())) await workspace.scaffold()
  } catch (problem) {
    await workspace.close()
    throw problem
  }
  const before = app.workspace
  app.workspace = workspace
  app.workspaceNumber++
  app.workspaceState = null
  await before?.close()
  app.workspaceState = await workspace.stateDir()
  app.presenceId = inDrive ? await presenceId(app.dataFolder) : null
  workspace.onChange((batch) => app.push('workspace:changed', batch))
  workspace.onConflicts(() => app.push('workspace:conflicts'))
  workspace.onArrivals(() => app.push('workspace:arrivals'))
  forwardJobs(app, workspace)
  const info = await workspaceInfo(app, workspace)
  app.window?.setTitle(`${info.name} · Quillmoor`)
  app.push('workspace:opened', info)
  await app.state.remember(workspace.root)
  return info
}

export async function workspaceInfo(app: App, workspace: Workspace): Promise<WorkspaceInfo> {
  return {
    root: workspace.root,
    name: basename(workspace.root),
    scaffolded: (await workspace.manifest()) !== null,
    shared: await sharingOf(workspace.root, { home: app.platform.folders.home }),
  }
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
