import type { KnownAgent, WorkspaceInfo } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'
import { readPref } from '../../kit/preferences'
import type { Notices } from '../state/use-notices'
import { focusTerminal, offerFocus, paneSize } from '../terminal/screens'
import { shellPrompt } from '../terminal/shell-prompt'
import { typeText } from '../terminal/type-text'
import type { TerminalActions } from '../terminal/use-terminals'
import type { AgentDeskInput } from './agent-desk'
import { agentReady } from './agent-ready'
import { AUTO_START_PREF, agentToStart } from './automatic-start'
import type { AgentsHandle } from './use-agents'

/** The window as it is now. */
export interface Surroundings {
  workspace: WorkspaceInfo | null
  agents: AgentsHandle
  terminals: TerminalActions
  notices: Notices
  paneShown: boolean
  onShowPane: AgentDeskInput['onShowPane']
  /** Nothing can be started: the researcher chooses an agent first. */
  onSetup(): void
}

/** What the window shows of a start. */
export interface StartSigns {
  /** An agent is being looked for to be started, or is on its way. */
  starting(on: boolean): void
  /** The name of an agent that didn't start, or null. */
  failed(name: string | null): void
  /** The agent that waits until the researcher has agreed to what it goes by here now, or null. */
  waits(agent: string | null): void
}

/** An agent that takes input. */
interface Ready {
  terminal: number
  agent: string
}

type Pick = () => KnownAgent | undefined | Promise<KnownAgent | undefined>

interface How {
  /** The tab whose place it takes. */
  replace?: number | undefined
  /** Runs when no terminal came of it. */
  otherwise?(): unknown
  /** False: nobody did, it comes up with its Workspace. */
  pressed?: boolean
  /** The researcher means to write to it next. */
  focus?: boolean
  /** They chose it among several: once it has come up, it is the preferred one. */
  chosen?: boolean
}

/** A start that waits until the researcher has agreed to these settings, of which the pane tells. */
interface Waiting {
  agent: KnownAgent
  how: How
  settings: readonly string[]
}

/** Starts shells and agents and types into them. One agent starts at a time. */
export class AgentStarter {
  private inFlight: Promise<Ready | null> | null = null
  /** Counts the Workspaces opened: what was begun for one is nothing to the next. */
  private opening = 0
  private begun = -1
  private waiting: Waiting | null = null
  /** Types what an agent that waits was to get, once the researcher has started one. */
  private typeWaiting: ((ready: Ready) => void) | null = null

  constructor(
    private readonly now: () => Surroundings,
    private readonly show: StartSigns,
  ) {}

  /** Another Workspace is open; its number is given. */
  reset(): number {
    this.show.failed(null)
    this.dropWaiting()
    this.show.starting(true)
    this.now().terminals.reset()
    return ++this.opening
  }

  /** The preferred agent comes up with the Workspace; otherwise a shell does. */
  async startWithWorkspace(): Promise<void> {
    const isCurrent = this.sinceNow()
    if (this.begun === this.opening) return
    this.begun = this.opening
    // Looking for agents can take seconds, which a plain shell needn't wait for.
    const look = this.now().agents.look()
    const automatic = readPref(AUTO_START_PREF) !== 'off'
    const preferred = automatic ? await quillmoor.agents.preferred().catch(() => null) : null
    const agent = preferred ? agentToStart((await look).all, preferred, automatic) : undefined
    // One may be on its way, still for the Workspace before.
    await this.afterOthers()
    if (!isCurrent()) return
    const shell = () => this.openShell('shell', false)
    const none = this.now().terminals.now().open.length === 0
    if (none && agent) {
      await this.startAndWait(() => agent, { otherwise: shell, pressed: false })
      return
    }
    if (none) await shell()
    if (isCurrent()) this.show.starting(false)
  }

  async newShell(): Promise<void> {
    const id = await this.openShell('shell')
    if (id !== null) focusTerminal(id)
  }

  /** Types a command into a new terminal; the researcher presses Return. */
  async prepareInstall(command: string): Promise<void> {
    const id = await this.openShell('install')
    if (id === null) return
    focusTerminal(id)
    await shellPrompt(id)
    typeText(id, command)
  }

  async launch(id: string): Promise<number | undefined> {
    const agent = this.installed(id)
    if (!agent || !this.now().workspace) return undefined
    return (await this.startAndWait(() => agent, { focus: true, chosen: true }))?.terminal
  }

  /** The researcher agrees to what the pane says of the agent that waits. */
  async goOn(): Promise<void> {
    if (!this.waiting) return
    const { agent, how } = this.waiting
    await this.afterOthers()
    const { replace, chosen = false } = how
    await this.startAndWait(() => agent, { replace, chosen, focus: true })
  }

  /** Where it wasn't started here, the researcher did so in a shell: no other has to wait. */
  agentRuns(): void {
    if (!this.inFlight) this.dropWaiting()
  }

  /** What came while it ran is told with its end: the next press is then enough to agree. */
  async agentEnded(tab: number): Promise<void> {
    const isCurrent = this.sinceNow()
    const settings = await quillmoor.agents.newSettings().catch(() => [])
    const { open } = this.now().terminals.now()
    const agent = this.installed(open.find(({ id }) => id === tab)?.agentId ?? '')
    const runs = open.some(({ agentId, agentStopped }) => agentId !== null && !agentStopped)
    if (!isCurrent() || !agent || runs || this.inFlight || this.waiting) return
    if (settings.length > 0) this.wait({ agent, how: { replace: tab }, settings })
  }

  async restart(tab: number): Promise<void> {
    const { agentId } =
      this.now()
        .terminals.now()
        .open.find(({ id }) => id === tab) ?? {}
    const agent = agentId && this.installed(agentId)
    if (!agent) return this.now().onSetup()
    await this.afterOthers()
    await this.startAndWait(() => agent, { replace: tab, focus: true })
  }

  /** Another agent takes the place of the one there is. */
  async switchTo(id: string): Promise<void> {
    const agent = this.installed(id)
    if (!agent || !this.now().workspace) return
    await this.afterOthers()
    const agents = this.now()
      .terminals.now()
      .open.filter(({ agentId }) => agentId !== null)
    const replaced = agents.find(({ agentStopped }) => !agentStopped) ?? agents[0]
    await this.startAndWait(() => agent, { replace: replaced?.id, focus: true, chosen: true })
  }

  /** Types into the agent, which is started first if need be. False: nothing was typed. */
  async type(text: (agent: string) => string, submit = false): Promise<boolean> {
    const { agents, terminals, workspace, onSetup } = this.now()
    const { open } = terminals.now()
    this.typeWaiting = null
    const { terminalId, agentId } = agents.status
    // The status tells a little late of a terminal that was closed.
    if (agentId !== null && terminalId !== null && open.some(({ id }) => id === terminalId)) {
      this.dropWaiting()
      this.bringForward(terminalId)
      typeText(terminalId, text(agentId), submit)
      return true
    }
    const isCurrent = this.sinceNow()
    const stopped = open.findLast(({ agentStopped }) => agentStopped)
    const again = stopped?.agentId ? this.installed(stopped.agentId) : undefined
    if (!workspace || !(this.inFlight || again || (await this.anyAgent())?.path)) {
      onSetup()
      return false
    }
    const typeInto = ({ terminal, agent }: Ready) => typeText(terminal, text(agent), submit)
    const ready = await this.startAndWait(() => again ?? this.anyAgent(), {
      replace: again && stopped?.id,
    })
    if (!isCurrent()) return false
    if (!ready) {
      if (this.waiting) this.typeWaiting = typeInto
      return false
    }
    typeInto(ready)
    // The researcher may have gone on writing elsewhere.
    offerFocus(ready.terminal)
    return true
  }

  bringForward(terminal: number): void {
    this.now().onShowPane()
    this.now().terminals.select(terminal)
    focusTerminal(terminal)
  }

  private dropWaiting(): void {
    this.wait(null)
    this.typeWaiting = null
  }

  private wait(waiting: Waiting | null): void {
    this.waiting = waiting
    this.show.waits(waiting?.agent.id ?? null)
  }

  private sinceNow(): () => boolean {
    const since = this.opening
    return () => since === this.opening
  }

  private installed(id: string): KnownAgent | undefined {
    return this.now().agents.installed.find((agent) => agent.id === id)
  }

  private async anyAgent(): Promise<KnownAgent | undefined> {
    // One may have been installed or chosen just now, in the set-up.
    const { all, preferred } = await this.now().agents.newest()
    const installed = all.filter(({ path }) => path)
    return installed.find(({ id }) => id === preferred) ?? installed[0]
  }

  private async makePreferred(id: string): Promise<void> {
    const { agents, notices } = this.now()
    if (agents.preferred === id) return
    await quillmoor.agents.setPreferred(id).catch(notices.failed)
    await agents.recheck()
  }

  /** Gives the new terminal's id, or null when there is none or its Workspace is gone. */
  private async openShell(title: string, pressed = true): Promise<number | null> {
    if (!this.now().workspace) return null
    const isCurrent = this.sinceNow()
    this.now().onShowPane(pressed)
    const id = await quillmoor.terminal.create(await paneSize()).catch((problem) => {
      if (isCurrent()) this.now().notices.failed(problem)
      return null
    })
    if (id === null || !isCurrent()) return null
    this.now().terminals.add({ id, title, agentId: null })
    return id
  }

  private async openAgent(agent: KnownAgent, how: How): Promise<number | null> {
    const isCurrent = this.sinceNow()
    const { replace, pressed = true } = how
    // Whoever sees what the pane says of them and goes on agrees.
    const agreed = pressed && this.now().paneShown ? this.waiting?.settings : undefined
    this.show.failed(null)
    this.now().onShowPane(pressed)
    const opened = await quillmoor.terminal
      .launchAgent(agent.id, await paneSize(), undefined, agreed)
      .catch((problem) => {
        if (isCurrent()) this.now().notices.failed(problem)
        return null
      })
    if (!isCurrent()) return null
    const isOpen = typeof opened === 'number'
    this.wait(isOpen || opened === null ? null : { agent, how, settings: opened })
    if (opened === null) this.show.failed(agent.name)
    if (!isOpen) return null
    // Not before: the one that waits may be an agent at work.
    if (replace !== undefined) quillmoor.terminal.kill(replace)
    this.now().terminals.add({ id: opened, title: agent.command, agentId: agent.id }, replace)
    return opened
  }

  /** Whoever asks while an agent starts gets that one. */
  private startAndWait(pick: Pick, how: How): Promise<Ready | null> {
    if (this.inFlight) {
      // The one that comes up with its Workspace leaves the pane folded, which may have something to ask.
      if (how.pressed !== false) this.now().onShowPane()
      return this.inFlight
    }
    const mine = this.start(pick, how).finally(() => {
      if (this.inFlight === mine) this.inFlight = null
    })
    this.inFlight = mine
    return mine
  }

  /** For a start of one's own. */
  private async afterOthers(): Promise<void> {
    while (this.inFlight) await this.inFlight.catch(() => null)
  }

  private async start(pick: Pick, how: How): Promise<Ready | null> {
    const { otherwise, focus, chosen } = how
    const isCurrent = this.sinceNow()
    this.show.starting(true)
    const agent = await pick()
    const terminal = agent?.path && isCurrent() ? await this.openAgent(agent, how) : null
    if (isCurrent()) this.show.starting(false)
    if (!agent || terminal === null) {
      if (isCurrent()) await otherwise?.()
      return null
    }
    if (focus) focusTerminal(terminal)
    const end = await agentReady(quillmoor, terminal, this.now().agents.status)
    if (end !== 'failed') {
      this.now().terminals.agentUp(terminal)
      if (chosen) void this.makePreferred(agent.id)
    }
    if (end === 'ready') {
      const ready = { terminal, agent: agent.id }
      this.typeWaiting?.(ready)
      this.typeWaiting = null
      return ready
    }
    if (end === 'timeout' && isCurrent())
      this.now().notices.failed(
        `${agent.name} did not start. Launch it in the terminal, then try again.`,
      )
    return null
  }
}
