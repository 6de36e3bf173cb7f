import { dirname } from 'node:path'
import { guardIn } from '../../core/sharing/git/guard/git-guard'
import type { App } from '../app'
import { launchFailed } from './agent-exit'
import { type Spawn, TerminalHost } from './terminal-host'

/** The app's terminals; the page hears what they say and how they end. */
export const createTerminals = (push: App['push']): TerminalHost =>
  new TerminalHost({
    onData: (id, data) => push('terminal:data', id, data),
    onExit: (id, code) => push('terminal:exit', id, code),
    onAgentExit(id, agent, code, ranMs) {
      if (launchFailed(code, ranMs)) push('agents:launchFailed', agent, id)
      push('agents:exited', agent, id)
    },
  })

/**
 * Starts a terminal in which the `quillmoor` command is found. `folder` is asked for last: another
 * Workspace may have been opened by then.
 */
export async function openTerminal(
  app: App,
  folder: () => string,
  options: Omit<Spawn, 'cwd' | 'env' | 'commandFolder'>,
): Promise<number> {
  const launcher = await app.cliLauncher
  const root = folder()
  const git = await app.findGit()
  const env = git ? await guardIn(app.dataFolder).shellEnvironment({ program: git, root }) : {}
  if (folder() !== root) return openTerminal(app, folder, options)
  return app.terminals.spawn({
    ...options,
    env,
    cwd: root,
    commandFolder: launcher && dirname(launcher),
  })
}
