/*
 * Builds the sample in a folder of its own and only then opens it in the app. Building uses a
 * separate Workspace without a watcher, which is closed before openAsWorkspace opens the same
 * folder. Calls made while one is under way share its promise.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { createWorkspace } from '../../core'
import { isThere } from '../../core/kernel/workspace-path'
import type { App } from '../app'
import type { WorkspaceInfo } from '../bridge/channels'
import { coreOptions, openAsWorkspace } from '../open-workspace'
import { buildSample } from './build-sample'

const NAME = 'Quillmoor Sample'

const opening = new WeakMap<App, Promise<WorkspaceInfo>>()

/** Makes a sample Workspace in the researcher's documents and opens it; once for a double click. */
export function openSample(app: App): Promise<WorkspaceInfo> {
  // The entry goes when the promise settles, so a failed build can be tried again and a later call
  // makes another sample.
  const begun = opening.get(app) ?? makeSample(app).finally(() => opening.delete(app))
  opening.set(app, begun)
  return begun
}

async function makeSample(app: App): Promise<WorkspaceInfo> {
  const root = await freeFolder(app.platform.folders.documents)
  try {
    const workspace = await createWorkspace(root, { ...coreOptions(app), watch: false })
    try {
      await buildSample(workspace, join(app.platform.life.resources, 'sample'))
    } finally {
      await workspace.close()
    }
  } catch (problem) {
    // Nothing was at this path when freeFolder looked, so what goes is the half-built sample.
    await rm(root, { recursive: true, force: true })
    throw problem
  }
  return openAsWorkspace(app, root)
}

async function freeFolder(documents: string): Promise<string> {
  // Anything by the name counts as taken, a plain file too; next comes Quillmoor Sample 2.
  for (let n = 1; ; n++) {
    const folder = join(documents, n === 1 ? NAME : `${NAME} ${n}`)
    if (!(await isThere(folder))) return folder
  }
}
