/*
 * Merges the channel tables of the areas into one for what the page sends and one for what it is
 * told, then derives types from both. Names, arguments and results thus follow from the table
 * entries. The tables are spread in turn: a key found in two of them would silently keep the later
 * entry.
 */
import { agentChannels, agentEvents } from './agents'
import { appChannels, appEvents } from './app'
import type { OneWay, Push, Request } from './define'
import { exportChannels, sharingChannels, sharingEvents } from './sharing-and-export'
import { workspaceChannels, workspaceEvents } from './workspace'

/** Everything the page can ask or tell; handlers and the page's object derive from it. */
export const channels = {
  ...appChannels,
  ...workspaceChannels,
  ...agentChannels,
  ...sharingChannels,
  ...exportChannels,
}

/** Everything the main process tells the page. */
export const events = {
  ...appEvents,
  ...workspaceEvents,
  ...agentEvents,
  ...sharingEvents,
}

export type Channels = typeof channels
export type Events = typeof events
export type Channel = keyof Channels
export type EventName = keyof Events

/**
 * Inferred from the optional `types` field, so `Args<'git:keepOut'>` is `[path: string]`.
 */
export type Args<C extends Channel> =
  Channels[C] extends Request<infer A, unknown>
    ? A
    : Channels[C] extends OneWay<infer A>
      ? A
      : never
/**
 * One-way channels have no answer and give `undefined`, as `workspace:lookThrough` does.
 */
export type Result<C extends Channel> =
  Channels[C] extends Request<infer _A, infer R> ? R : undefined
export type EventArgs<E extends EventName> = Events[E] extends Push<infer A> ? A : never

export { AGENT_OFF, type AgentStatus, type KnownAgent, type TerminalSize } from './agents'
export type { CliInstall, Me, StartChoice, UpdateState, UpdateView } from './app'
export type { PickKind, SavedReport } from './sharing-and-export'
export type {
  ItemAction,
  RecentWorkspace,
  WorkspaceInfo,
  WorkspaceLocations,
} from './workspace'
