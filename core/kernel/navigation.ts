/*
 * Turns typed text into something the app can open, and an open target into the short record an
 * agent is told. Both ways ask the registry's modules in their order and take the first answer;
 * without one, typed text is looked up on disk and a view falls back on its title. Nothing is
 * stored here: each call works from the Workspace it gets.
 */
import { basename } from '../base/text'
import { entryKind } from './file-tree'
import { seenInside } from './inside'
import { LeadsOutError, NavigationError } from './model/errors'
import type { FocusRecord, Target } from './model/navigation'
import type { Workspace } from './model/workspace'
import { asOnDisk } from './workspace-path'

/** What somebody typed (an ID, a path) as something the app can open. */
export async function locate(workspace: Workspace, target: string, time?: number): Promise<Target> {
  // “ ./S01/ ” becomes “S01” and “./” becomes empty, while “../x” keeps its dots.
  const typed = target
    .trim()
    .replace(/^\.\/+/, '')
    .replace(/\/+$/, '')
  const text = asOnDisk(workspace.root, typed)
  if (!text) {
    throw new NavigationError(
      'Say what to open: an ID (e.g. S01, note-…) or a path in the Workspace.',
    )
  }
  // Modules come before the disk, so one can claim a path that is also a file, and can use `time`,
  // which a plain file refuses.
  for (const module of workspace.registry.modules) {
    const found = await module.locate?.(workspace, text, time)
    if (found) return found
  }
  const kind = await kindAt(workspace, text)
  if (kind === 'file') {
    if (time === undefined) return { file: text, title: basename(text) }
    throw new NavigationError(
      `${text} has no timeline; seek works on Sessions and transcript Notes.`,
    )
  }
  throw new NavigationError(
    kind === 'dir'
      ? `${text} is a folder the app has no view for; open a file in it, or a Study or Session.`
      : `Nothing to open at “${target}”: not a known ID or a file in this Workspace.`,
  )
}

async function kindAt(workspace: Workspace, path: string): Promise<'file' | 'dir' | null> {
  // A path that leads out keeps its own error; other failures count as nothing there, which
  // `locate` then reports with the target as typed.
  const found = await seenInside(workspace.root, path).catch((problem) => {
    if (problem instanceof LeadsOutError) throw problem
    return null
  })
  return found?.found ? entryKind(found.found) : null
}

const APP_VIEWS: Record<string, string> = { 'app.history': 'History', 'app.settings': 'Settings' }

/** What the agent is told about the view in front. */
export async function describeTarget(workspace: Workspace, target: Target): Promise<FocusRecord> {
  if ('file' in target) return { view: 'File', name: basename(target.file), path: target.file }
  const appView = APP_VIEWS[target.view.id]
  if (appView) return { view: appView, name: appView, path: '' }
  for (const module of workspace.registry.modules) {
    const described = await module.describeView?.(workspace, target.view)
    if (described) return described
  }
  return { view: 'View', name: target.view.title, path: '' }
}
