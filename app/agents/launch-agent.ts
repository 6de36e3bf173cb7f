import { shellQuote } from '../../core/system/shell-quote'
import type { App } from '../app'
import type { TerminalSize } from '../bridge/channels'
import { AGENT_EXIT_FORMAT, AGENT_START_FORMAT } from '../terminals/agent-exit'
import { processName } from '../terminals/foreground'
import { defaultShell, goOnAsShell } from '../terminals/shell'
import { openTerminal } from '../terminals/terminals'
import { mayStartByItself, rememberStart } from './known-settings'

/** Runs the agent, tells how it ended, and leaves a shell in its place. */
function launchCommand(
  agent: string,
  shell: string,
  { args = [], message }: { args?: string[] | undefined; message?: string | undefined } = {},
): string {
  const words = [agent, ...args, ...(message === undefined ? [] : [message])]
  const status = processName(shell) === 'fish' ? '$status' : '"$?"'
  return `printf '${AGENT_START_FORMAT}'; ${words.map(shellQuote).join(' ')}; printf '${AGENT_EXIT_FORMAT}' ${status}; ${goOnAsShell(shell)}`
}

/**
 * Starts an agent in a terminal of the Workspace's folder; null when it isn't installed, or was
 * unasked and the researcher has to start it there.
 */
export async function launchAgent(
  app: App,
  folder: () => string,
  id: string,
  size: TerminalSize,
  message?: string,
  unasked = false,
): Promise<number | null> {
  const agent = await app.agentLookup.find(id)
  if (!agent) return null
  // A pull may have come since the window asked.
  if (unasked && !(await mayStartByItself(app, folder()))) return null
  if (!unasked) await rememberStart(app, folder())
  const args = agent.themeArgs?.(await app.platform.usesDarkColours())
  const first = message && agent.messageArg ? message : undefined
  return openTerminal(app, folder, {
    size,
    agentId: agent.id,
    command: launchCommand(agent.path, defaultShell(), { args, message: first }),
  })
}
