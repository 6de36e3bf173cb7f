import { asMapping, type Mapping } from '../base/mapping'
import { readJsonObject, writeJson } from './json-file'
import { privateStoreRules } from './private-rules'

export interface Hook {
  /** The agent's own name for the moment. */
  event: string
  /** The agent's pattern of tools it holds for. */
  matcher?: string
  name?: string
  command: string
}

/** An agent's settings file in the Workspace, and what the app keeps in it. */
export interface AgentFile {
  path: string
  hooks: readonly Hook[]
  defaults?: Mapping
}

export const CLAUDE_SETTINGS = '.claude/settings.json'

/** What Claude Code may run unasked. */
export const ALLOWED_COMMANDS: readonly string[] = ['Bash(quillmoor)', 'Bash(quillmoor *)']

const EDITS = 'Write|Edit|MultiEdit|NotebookEdit'
const PROMPT = 'quillmoor history --hook prompt'
const STOP = 'quillmoor history --hook stop'

export const AGENT_FILES: readonly AgentFile[] = [
  {
    path: CLAUDE_SETTINGS,
    hooks: [
      { event: 'UserPromptSubmit', command: PROMPT },
      { event: 'PreToolUse', matcher: EDITS, command: 'quillmoor history --hook before' },
      {
        event: 'PostToolUse',
        matcher: 'Write|Edit|MultiEdit',
        command: 'quillmoor validate --hook',
      },
      { event: 'PostToolUse', matcher: EDITS, command: 'quillmoor history --hook after' },
      { event: 'Stop', command: STOP },
    ],
    defaults: { spinnerTipsEnabled: false },
  },
  {
    path: '.codex/hooks.json',
    hooks: [
      { event: 'UserPromptSubmit', command: PROMPT },
      { event: 'Stop', command: STOP },
    ],
  },
  {
    path: '.gemini/settings.json',
    hooks: [
      { event: 'BeforeAgent', name: 'quillmoor-prompt', command: PROMPT },
      { event: 'AfterAgent', name: 'quillmoor-stop', command: STOP },
    ],
  },
]

const hookGroup = ({ matcher, name, command }: Hook): Mapping => ({
  ...(matcher && { matcher }),
  hooks: [{ ...(name && { name }), type: 'command', command }],
})

/** Each hook in a group of its own, behind what its event has already. */
function withHooks(hooks: Mapping, added: readonly Hook[]): Mapping {
  const merged = { ...hooks }
  for (const hook of added) {
    const groups = merged[hook.event]
    merged[hook.event] = [...(Array.isArray(groups) ? groups : []), hookGroup(hook)]
  }
  return merged
}

/** A new Claude Code settings file; `store` is the Workspace's private store, if there is one. */
export const defaultClaudeSettings = (store: string | null): Mapping => ({
  permissions: {
    allow: ALLOWED_COMMANDS,
    deny: store ? privateStoreRules(store) : [],
  },
  hooks: withHooks({}, AGENT_FILES[0]!.hooks),
  ...AGENT_FILES[0]!.defaults,
})

/**
 * Adds the hooks and settings that a file lacks and leaves all else as it is; a
 * hook counts wherever the researcher moved it. True when the file changed.
 */
export async function ensureHooks(
  root: string,
  { path, hooks, defaults = {} }: AgentFile,
): Promise<boolean> {
  const settings = await readJsonObject(root, path)
  if (!settings) return false
  const present = asMapping(settings.hooks) ?? {}
  const missing = hooks.filter(
    ({ event, command }) => !JSON.stringify(present[event] ?? []).includes(command),
  )
  const unset = Object.entries(defaults).filter(([key]) => !Object.hasOwn(settings, key))
  if (missing.length + unset.length === 0) return false
  return writeJson(root, path, {
    ...settings,
    ...(missing.length > 0 && { hooks: withHooks(present, missing) }),
    ...Object.fromEntries(unset),
  })
}
