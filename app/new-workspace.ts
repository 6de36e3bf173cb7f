import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { ReadableError } from '../core/base/errors'
import { isFolderNote } from '../core/base/left-by-programs'
import { runResearch } from '../core/records/run-research'
import type { App } from './app'
import type { WorkspaceInfo } from './bridge/channels'
import { openAsWorkspace } from './open-workspace'

/** Makes a Workspace in a folder of its own, with a first Study when one is named. */
export async function createIn(
  app: App,
  parent: string,
  name: string,
  study: string | null,
): Promise<WorkspaceInfo> {
  const info = await openAsWorkspace(app, await newWorkspaceFolder(parent, name), true)
  if (study?.trim() && app.workspace) await runResearch(app.workspace, 'createStudy', study.trim())
  return info
}

/** The folder for a new Workspace, which needn't exist yet. */
export async function newWorkspaceFolder(parent: string, name: string): Promise<string> {
  const trimmed = name.trim()
  if (!trimmed) throw new ReadableError('The workspace needs a name.')
  if (/[/:]|^\./.test(trimmed))
    throw new ReadableError('A workspace name can’t contain / or : or start with a dot.')
  const folder = join(parent, trimmed)
  const inside = await readdir(folder).catch(() => [])
  if (!inside.every(isFolderNote))
    throw new ReadableError(
      `There is already a folder ‘${trimmed}’ there. Pick another name or location.`,
    )
  return folder
}
