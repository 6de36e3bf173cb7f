/*
 * Carries out a request that names a Workspace: a sync, or a place to show in the window. It goes
 * ahead only when a window is there and the Workspace asked for is the open one; refusals are
 * thrown as `ReadableError`.
 */
import { realpath } from 'node:fs/promises'
import { ReadableError } from '../core/base/errors'
import { clock } from '../core/base/time'
import type { AppRequest } from '../core/kernel/model/app-request'
import type { Target } from '../core/kernel/model/navigation'
import type { App } from './app'

/**
 * A folder that can't be resolved is compared by the path as given.
 */
const real = (folder: string) => realpath(folder).catch(() => folder)

/** Does what the tool asks of the window, and says what was done. */
export async function navigate(app: App, request: AppRequest): Promise<string> {
  // Must come before `window` and `workspace` are read, as both may change until then.
  await app.reopened
  const { window, workspace } = app
  if (!window) throw new ReadableError('The app has no window open.')
  const asked = request.workspace
  if (!workspace)
    throw new ReadableError(`The app has no Workspace open. Open ${asked} in the app first.`)
  if ((await real(workspace.root)) !== (await real(asked)))
    throw new ReadableError(
      `The app has ${workspace.root} open, not ${asked}. Open that Workspace in the app first.`,
    )
  // A sync returns here, so it neither shows the window nor navigates.
  if ('sync' in request) {
    const { ok, message } = await app.git.sync(request.sync)
    if (!ok) throw new ReadableError(message)
    return message
  }
  await window.show()
  app.push('app:navigate', request.target)
  return openedText(request.target)
}

/**
 * A session titled `Interview S01` at 75 s with `play` gives `Opened Interview S01 at 1:15,
 * playing`.
 */
export function openedText(target: Target): string {
  if ('file' in target) return `Opened ${target.file}`
  const { view, at } = target
  // Elsewhere a place is a Note or a Finding, and its time says nothing.
  const place =
    at && view.id === 'research.session' ? ` at ${clock(at.time)}${at.play ? ', playing' : ''}` : ''
  return `Opened ${view.title}${place}`
}
