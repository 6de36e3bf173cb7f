import type { KnownAgent } from '../../../app/bridge/channels'

/** "off" keeps the agent from starting with a Workspace; Settings writes it. */
export const AUTO_START_PREF = 'agent.autoStart'

/** The preferred agent when it may start by itself and is installed. */
export const agentToStart = (
  detected: readonly KnownAgent[],
  preferred: string | null,
  automatic: boolean,
): KnownAgent | undefined =>
  automatic ? detected.find(({ id, path }) => id === preferred && path) : undefined
