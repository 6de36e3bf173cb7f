import { dirname } from 'node:path'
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
  options: Omit<Spawn, 'cwd' | 'commandFolder'>,
): Promise<number> {
  const launcher = await app.cliLauncher
  return app.terminals.spawn({
    ...options,
    cwd: folder(),
    commandFolder: launcher && dirname(launcher),
  })
}
