import { ReadableError } from '../../core/base/errors'
import { runProgram } from '../../core/system/run-program'
import type { App } from '../app'
import { workspaceInfo } from '../open-workspace'

const POLL_MS = 10_000
const WAIT_MS = 30 * 60_000

/** Opens macOS's own dialog for its Command Line Tools, which have git. */
export async function installGitTools(installer = '/usr/bin/xcode-select'): Promise<void> {
  const { code, err } = await runProgram(installer, ['--install'])
  if (code !== 0 && !/already installed|install requested/i.test(err))
    throw new ReadableError(err.trim() || 'The install of Apple’s Command Line Tools didn’t start.')
}

let waiting: NodeJS.Timeout | undefined

/** Starts the install; once git has arrived, the open Workspace's page is told. */
export async function installGitToolsAndWait(app: App, install = installGitTools): Promise<void> {
  await install()
  clearInterval(waiting)
  const end = Date.now() + WAIT_MS
  const wait = setInterval(async () => {
    if (Date.now() > end) return clearInterval(wait)
    if (!(await app.findGit()) || waiting !== wait) return
    clearInterval(wait)
    waiting = undefined
    if (app.workspace) app.push('workspace:updated', await workspaceInfo(app, app.workspace))
  }, POLL_MS).unref()
  waiting = wait
}
