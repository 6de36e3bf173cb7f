import { shellQuote } from '../../core/system/shell-quote'
import type { App } from '../app'
import type { TerminalSize } from '../bridge/channels'
import { AGENT_EXIT_FORMAT, AGENT_START_FORMAT } from '../terminals/agent-exit'
import { processName } from '../terminals/foreground'
import { defaultShell, goOnAsShell } from '../terminals/shell'
import { openTerminal } from '../terminals/terminals'
import { newSettings, rememberSettings } from './known-settings'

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
 * Starts an agent in a terminal of the Workspace's folder; null when it isn't installed. Where it would
 * go by settings that the researcher hasn't `agreed` to, it doesn't start, and gives those.
 */
export async function launchAgent(
  app: App,
  folder: () => string,
  id: string,
  size: TerminalSize,
  message?: string,
  agreed: readonly string[] = [],
): Promise<number | string[] | null> {
  const agent = await app.agentLookup.find(id)
  if (!agent) return null
  // Right before the start: a pull may have come since the window told of them.
  const settings = await newSettings(app, folder())
  if (!settings.every((key) => agreed.includes(key))) return settings
  await rememberSettings(app, settings)
  const args = agent.themeArgs?.(await app.platform.usesDarkColours())
  const first = message && agent.messageArg ? message : undefined
  return openTerminal(app, folder, {
    size,
    agentId: agent.id,
    command: launchCommand(agent.path, defaultShell(), { args, message: first }),
  })
}
