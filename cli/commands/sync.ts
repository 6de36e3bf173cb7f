/*
 * Asks the running app to sync this Workspace and tells it whether an agent's shell made the
 * request.
 */
import { askApp } from '../app-client'
import type { TypedInWorkspace } from '../environment'

const MINUTE_MS = 60_000
/** Set in the shells of the agents. */
const AGENTS = ['CLAUDECODE', 'GEMINI_CLI', 'CODEX_SANDBOX']

/**
 * Any of the variables with a non-empty value counts. The wait is 30 minutes, in place of the
 * usual 30 seconds.
 */
export const syncCommand = (call: TypedInWorkspace): Promise<number> =>
  askApp(
    call,
    { workspace: call.root, sync: { byAgent: AGENTS.some((name) => call.env[name]) } },
    {
      timeoutMs: 30 * MINUTE_MS,
      withoutApp:
        "Sync runs in the Quillmoor app, which checks what goes out against this Mac's private store. Open the Workspace in the app, then run `quillmoor sync` again.",
    },
  )
