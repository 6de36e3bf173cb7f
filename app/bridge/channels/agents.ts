import { oneWay, pushChannel, request } from './define'

export interface TerminalSize {
  cols: number
  rows: number
}

/** A terminal agent that the app can find, start and follow. */
export interface KnownAgent {
  id: 'claude' | 'codex' | 'gemini'
  name: string
  command: string
  processNames: string[]
  install: string
  signIn: string
  signsIn: string
  firstRun?: string
  docsUrl: string
  messageArg?: true
  /** The program found on this machine. */
  path: string | null
}

export interface AgentStatus {
  state: 'off' | 'idle' | 'busy'
  agentId: string | null
  terminalId: number | null
  /** Milliseconds since the epoch. */
  busySince: number | null
  activity: string | null
}

/** No agent runs, or none is known yet. */
export const AGENT_OFF: AgentStatus = {
  state: 'off',
  agentId: null,
  terminalId: null,
  busySince: null,
  activity: null,
}

export const agentChannels = {
  'terminal:create': request<[size: TerminalSize], number>(),
  /**
   * Gives its terminal, null when there is no such agent, or the settings that the researcher has to
   * agree to first: what they were told of is handed over with the next try.
   */
  'terminal:launchAgent': request<
    [agent: string, size: TerminalSize, message?: string, agreed?: readonly string[]],
    number | string[] | null
  >(),
  'terminal:write': oneWay<[id: number, data: string]>(),
  'terminal:resize': oneWay<[id: number, size: TerminalSize]>(),
  /** How much more output is on the screen: a terminal that is far ahead of it waits. */
  'terminal:shown': oneWay<[id: number, characters: number]>(),
  'terminal:kill': oneWay<[id: number]>(),
  'agents:detect': request<[], KnownAgent[]>(),
  'agents:known': request<[], KnownAgent[]>(),
  'agents:status': request<[], AgentStatus>(),
  'agents:openDocs': request<[agent: string], void>(),
  'agents:copyInstall': request<[agent: string], void>(),
  /** What the researcher has to agree to before the next start. */
  'agents:newSettings': request<[], string[]>(),
  'agents:preferred': request<[], string | null>(),
  'agents:setPreferred': request<[agent: string | null], void>(),
}

export const agentEvents = {
  'terminal:data': pushChannel<[id: number, text: string]>(),
  'terminal:exit': pushChannel<[id: number, code: number]>(),
  'agents:statusChanged': pushChannel<[status: AgentStatus]>(),
  'agents:launchFailed': pushChannel<[agent: string, terminal: number]>(),
  'agents:exited': pushChannel<[agent: string, terminal: number]>(),
}
