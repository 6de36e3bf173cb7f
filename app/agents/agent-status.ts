import { AGENT_OFF, type AgentStatus } from '../bridge/channels'
import { processName } from '../terminals/foreground'
import type { TerminalActivity } from '../terminals/terminal-host'
import { KNOWN_AGENTS } from './known-agents'

/** An agent is at work until its output has paused this long. */
const BUSY_MS = 1500

/** The agent that has a terminal to itself, by the program in front there. */
function agentIn({ foreground, launchedAgentId }: TerminalActivity, shell: string): string | null {
  const name = processName(foreground)
  const known = KNOWN_AGENTS.find(({ processNames }) => processNames.includes(name))
  // An agent that is a script is listed under its interpreter's name.
  return known?.id ?? (name && name !== shell ? launchedAgentId : null)
}

/**
 * Which agent the window follows: the first one at work, else the first. Terminals come in the
 * order in which they were started.
 */
export function agentStatus(
  terminals: readonly TerminalActivity[],
  userShell: string,
  now: number,
  before: AgentStatus,
): AgentStatus {
  const shell = processName(userShell)
  const agents = terminals.flatMap((terminal) => {
    const { id, launchedAgentId, lastWorkAt } = terminal
    const agentId = agentIn(terminal, shell)
    // What is typed before it says anything would be lost.
    const comesUp = launchedAgentId !== null && lastWorkAt === 0
    return agentId ? [{ id, agentId, busy: comesUp || now - lastWorkAt < BUSY_MS }] : []
  })
  const followed = agents.find(({ busy }) => busy) ?? agents[0]
  if (!followed) return AGENT_OFF
  const { id: terminalId, agentId, busy } = followed
  if (!busy) return { ...AGENT_OFF, state: 'idle', agentId, terminalId }
  const goesOn = before.state === 'busy' && before.terminalId === terminalId
  return {
    state: 'busy',
    agentId,
    terminalId,
    busySince: goesOn ? before.busySince : now,
    activity: null,
  }
}
