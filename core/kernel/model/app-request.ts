import type { Target } from './navigation'

/** Where the running app listens for the tool: set for everything the app starts. */
export const SOCKET_ENV = 'QUILLMOOR_SOCKET'
/** In the app's data folder. */
export const SOCKET_FILE = 'quillmoor.sock'

/** What the tool asks of the running app: one line of JSON, answered with another. */
export type AppRequest = {
  /** Absolute path of the Workspace it is meant for. */
  workspace: string
} & ({ target: Target } | { sync: { byAgent: boolean } })

export type AppReply = { ok: true; message: string } | { ok: false; error: string }
