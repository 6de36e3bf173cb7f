import { type IPty, spawn } from '@lydell/node-pty'
import type { TerminalSize } from '../bridge/channels'
import { agentExitCode, agentStart } from './agent-exit'
import { lookForeground, processName } from './foreground'
import { defaultShell, lettersOf, onItsOwn, shellArguments } from './shell'

/** Output this soon after a key press is its echo, not work. */
const ECHO_MS = 300

/**
 * Characters that the page may have ahead of it. A program that prints without end waits there,
 * so that the window never does; and what it printed before Ctrl+C passes in a moment.
 */
const FULL = 400_000
const ROOM = 100_000

const USUAL_SIZE: TerminalSize = { cols: 80, rows: 24 }

interface Terminal {
  proc: IPty
  /** The agent that it was started for. */
  agentId: string | null
  /** Times in ms; 0 until it happens. */
  lastWriteAt: number
  lastWorkAt: number
  startedAt: number
  /** What the program in front calls itself, and its executable's name. */
  title: string
  command: string
  /** Characters that the page hasn't shown yet. */
  ahead: number
  waits: boolean
}

export interface TerminalEvents {
  onData(id: number, data: string): void
  onExit(id: number, exitCode: number): void
  onAgentExit(id: number, agentId: string, exitCode: number, ranMs: number): void
}

export interface Spawn {
  cwd: string
  /** Beside the app's own. */
  env?: NodeJS.ProcessEnv
  size?: TerminalSize
  agentId?: string
  /** Runs this instead of waiting for one. */
  command?: string
  /** Its commands are found whatever the researcher's profile says. */
  commandFolder: string | null
}

/** What a terminal is doing, for the agent's status. */
export interface TerminalActivity {
  id: number
  launchedAgentId: string | null
  foreground: string
  lastWorkAt: number
}

/** The shells and agents of the terminal pane, each in a pseudo-terminal of its own. */
export class TerminalHost {
  private readonly terminals = new Map<number, Terminal>()
  private lastId = 0
  private readonly activityListeners: (() => void)[] = []

  constructor(private readonly events: TerminalEvents) {}

  /** Called when a terminal says something, starts or ends: `activity` may soon tell something else. */
  onActivity(listener: () => void): void {
    this.activityListeners.push(listener)
  }

  private stirred(): void {
    for (const listener of this.activityListeners) listener()
  }

  spawn({ cwd, env, size = USUAL_SIZE, agentId, command, commandFolder }: Spawn): number {
    const shell = defaultShell()
    const start = onItsOwn(shell, shellArguments(shell, commandFolder, command))
    const proc = spawn(...start, {
      name: 'xterm-256color',
      cwd,
      cols: size.cols,
      rows: size.rows,
      env: {
        ...process.env,
        ...lettersOf(process.env),
        ...env,
        TERM: 'xterm-256color',
        COLORTERM: 'truecolor',
      },
    })
    const id = ++this.lastId
    const terminal: Terminal = {
      proc,
      agentId: agentId ?? null,
      lastWriteAt: 0,
      lastWorkAt: 0,
      startedAt: Date.now(),
      title: '',
      command: '',
      ahead: 0,
      waits: false,
    }
    this.terminals.set(id, terminal)
    proc.onData((data) => this.receive(id, terminal, data))
    proc.onExit(({ exitCode }) => {
      this.terminals.delete(id)
      this.events.onExit(id, exitCode)
      this.stirred()
    })
    this.stirred()
    return id
  }

  write(id: number, data: string): void {
    const terminal = this.terminals.get(id)
    if (!terminal) return
    terminal.lastWriteAt = Date.now()
    terminal.proc.write(data)
  }

  resize(id: number, { cols, rows }: TerminalSize): void {
    if (!(cols > 0 && rows > 0)) return
    try {
      this.terminals.get(id)?.proc.resize(cols, rows)
    } catch {
      // It is just ending.
    }
  }

  /** The page has shown this many more characters. */
  shown(id: number, characters: number): void {
    const terminal = this.terminals.get(id)
    if (!terminal) return
    terminal.ahead = Math.max(0, terminal.ahead - characters)
    if (!terminal.waits || terminal.ahead > ROOM) return
    terminal.waits = false
    terminal.proc.resume()
  }

  kill(id: number): void {
    const terminal = this.terminals.get(id)
    if (!terminal) return
    this.terminals.delete(id)
    // One that waits for the page would never notice.
    terminal.proc.resume()
    terminal.proc.kill()
    this.stirred()
  }

  killAll(): void {
    for (const id of [...this.terminals.keys()]) this.kill(id)
  }

  /** In the order in which they were started. */
  activity(): TerminalActivity[] {
    return [...this.terminals].map(([id, terminal]) => {
      this.track(terminal)
      const { agentId, command, lastWorkAt } = terminal
      return { id, launchedAgentId: agentId, foreground: command, lastWorkAt }
    })
  }

  private receive(id: number, terminal: Terminal, piece: string): void {
    // Nobody hears a terminal that was closed.
    if (!this.terminals.has(id)) return
    const now = Date.now()
    const isEcho = now - terminal.lastWriteAt <= ECHO_MS
    if (!isEcho || terminal.lastWorkAt === 0) terminal.lastWorkAt = now
    let data = piece
    if (terminal.agentId !== null) {
      const start = agentStart(piece)
      if (start.isLast) terminal.lastWorkAt = 0
      const exit = agentExitCode(start.data)
      data = exit.data
      if (exit.code !== null)
        this.events.onAgentExit(id, terminal.agentId, exit.code, now - terminal.startedAt)
    }
    terminal.ahead += data.length
    if (!terminal.waits && terminal.ahead > FULL) {
      terminal.waits = true
      terminal.proc.pause()
    }
    this.events.onData(id, data)
    this.stirred()
  }

  /** The list of processes is only read when another program has come to the front. */
  private track(terminal: Terminal): void {
    const title = titleOf(terminal.proc)
    if (title === terminal.title) return
    terminal.title = title
    terminal.command = title
    if (!title || processName(title) === processName(defaultShell())) return
    void lookForeground(terminal.proc.pid).then((command) => {
      if (command === null || terminal.title !== title) return
      terminal.command = command
      this.stirred()
    })
  }
}

function titleOf(proc: IPty): string {
  try {
    return proc.process
  } catch {
    return ''
  }
}
