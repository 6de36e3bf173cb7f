import type { KnownAgent } from '../bridge/channels'

/** An agent as the main process knows it. */
export interface AgentEntry extends Omit<KnownAgent, 'path'> {
  /** Arguments that fit it to the window's colours for one start. */
  themeArgs?(dark: boolean): string[]
}

export interface FoundAgent extends AgentEntry {
  path: string | null
}

/** The terminal agents that the app can find, start and follow. */
export const KNOWN_AGENTS: readonly AgentEntry[] = [
  {
    id: 'claude',
    name: 'Claude Code',
    command: 'claude',
    processNames: ['claude'],
    install: 'curl -fsSL https://claude.ai/install.sh | bash',
    signIn: 'Run claude and follow the prompt to sign in with your Claude account.',
    signsIn: 'Signs in with your Anthropic account the first time it starts',
    docsUrl: 'https://code.claude.com/docs/en/setup',
    messageArg: true,
    themeArgs: (dark) => ['--settings', JSON.stringify({ theme: dark ? 'dark' : 'light' })],
  },
  {
    id: 'codex',
    name: 'Codex CLI',
    command: 'codex',
    processNames: ['codex'],
    install: 'npm install -g @openai/codex',
    signIn: 'Run codex login, or set OPENAI_API_KEY.',
    signsIn: 'Signs in with your OpenAI account the first time it starts',
    firstRun:
      "The first time, type /hooks in Codex and trust Quillmoor's hook, so Codex knows what you have open in Quillmoor.",
    docsUrl: 'https://github.com/openai/codex',
  },
  {
    id: 'gemini',
    name: 'Gemini CLI',
    command: 'gemini',
    processNames: ['gemini'],
    install: 'npm install -g @google/gemini-cli',
    signIn: 'Run gemini and choose "Login with Google", or set GEMINI_API_KEY.',
    signsIn: 'Signs in with your Google account the first time it starts',
    docsUrl: 'https://github.com/google-gemini/gemini-cli',
  },
]

export const knownAgent = (id: unknown): AgentEntry | undefined =>
  KNOWN_AGENTS.find((agent) => agent.id === id)

/** As the page gets them: the theme's arguments are the main process's own. */
export const agentsForWindow = (agents: readonly (AgentEntry | FoundAgent)[]): KnownAgent[] =>
  agents.map(({ themeArgs, ...agent }) => ({ path: null, ...agent }))
