import { useEffect, useMemo, useRef, useState } from 'react'
import type { KnownAgent, WorkspaceInfo } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'
import { readPref } from '../kit/preferences'
import { useLatest } from '../kit/use-latest'
import type { Notices } from '../state/use-notices'
import { focusTerminal, offerFocus } from '../terminal/sessions'
import { typeText } from '../terminal/type-text'
import { TERMINAL_SIZE, type TerminalActions } from '../terminal/use-terminals'
import { agentReady } from './agent-ready'
import { AUTO_START_PREF, agentToStart } from './automatic-start'
import type { AgentsHandle } from './use-agents'

interface Input {
  workspace: WorkspaceInfo | null
  agents: AgentsHandle
  terminals: TerminalActions
  notices: Notices
  onShowPane(): void
  /** Nothing can be started: the researcher chooses an agent first. */
  onSetup(): void
}

/** An agent that takes input. */
interface Ready {
  terminal: number
  agent: string
}

type Pick = () => KnownAgent | undefined | Promise<KnownAgent | undefined>

export interface AgentStart {
  newShell(): Promise<void>
  prepareInstall(command: string): Promise<void>
  launchAgent(id: string): Promise<number | undefined>
  restartAgent(tab: number): Promise<void>
  switchAgent(id: string): Promise<void>
  typeForAgent(text: (agent: string) => string, submit?: boolean): Promise<boolean>
  /** Brings a terminal forward and gives it the keyboard. */
  show(terminal: number): void
  dismissFailure(): void
  /** Another Workspace is open. */
  reset(): void
}

export interface AgentStartState {
  /** Being looked for to be started, or on its way. */
  starting: boolean
  /** Name of an agent that didn't start. */
  failed: string | null
}

/** Starts agents and types into them. One agent starts at a time. */
export function useAgentStart(input: Input): [AgentStartState, AgentStart] {
  const latest = useLatest(input)
  const [starting, setStarting] = useState(false)
  const [failed, setFailed] = useState<string | null>(null)
  /** Counts the Workspaces opened: what was begun for one is nothing to the next. */
  const [opening, setOpening] = useState(0)
  const opened = useRef(0)

  const [start, automatic] = useMemo(() => {
    let inFlight: Promise<Ready | null> | null = null
    const isCurrent = (since: number) => since === opened.current
    const installed = (id: string) => latest.current.agents.installed.find((each) => each.id === id)

    /** Starts a shell in a tab; null when another Workspace has been opened meanwhile. */
    const openShell = async (title: string): Promise<number | null> => {
      const since = opened.current
      const { workspace, terminals, notices, onShowPane } = latest.current
      if (!workspace) return null
      try {
        const id = await quillmoor.terminal.create(TERMINAL_SIZE)
        if (!isCurrent(since)) return null
        terminals.add({ id, title, agentId: null })
        onShowPane()
        return id
      } catch (problem) {
        if (isCurrent(since)) notices.failed(problem)
        return null
      }
    }

    /** Starts an agent in a new tab, or in place of another; null when it couldn't be. */
    const startAgent = async ({ id, name, command }: KnownAgent, replace?: number) => {
      const since = opened.current
      const { terminals, notices, onShowPane } = latest.current
      setFailed(null)
      if (replace !== undefined) quillmoor.terminal.kill(replace)
      const terminal = await quillmoor.terminal.launchAgent(id, TERMINAL_SIZE).catch((problem) => {
        if (isCurrent(since)) notices.failed(problem)
        return null
      })
      if (!isCurrent(since)) return null
      onShowPane()
      if (terminal === null) setFailed(name)
      else terminals.add({ id: terminal, title: command, agentId: id }, replace)
      return terminal
    }

    const run = async (pick: Pick, replace?: number, otherwise?: () => unknown) => {
      const since = opened.current
      setStarting(true)
      const agent = await pick()
      const terminal = agent?.path && isCurrent(since) ? await startAgent(agent, replace) : null
      if (isCurrent(since)) setStarting(false)
      if (!agent || terminal === null) {
        if (isCurrent(since)) await otherwise?.()
        return null
      }
      const how = await agentReady(quillmoor, terminal, latest.current.agents.status)
      if (how === 'ready') return { terminal, agent: agent.id }
      if (how === 'timeout' && isCurrent(since))
        latest.current.notices.showError(
          `${agent.name} did not start. Launch it in the terminal, then try again.`,
        )
      return null
    }

    /** Whoever asks while an agent starts gets that one. */
    const startAndWait = (...how: Parameters<typeof run>): Promise<Ready | null> => {
      if (inFlight) return inFlight
      const mine = run(...how).finally(() => {
        if (inFlight === mine) inFlight = null
      })
      inFlight = mine
      return mine
    }
    /** For a start of its own: an agent on its way comes first. */
    const afterOthers = async () => {
      while (inFlight) await inFlight.catch(() => null)
    }

    const show = (terminal: number) => {
      latest.current.onShowPane()
      latest.current.terminals.select(terminal)
    }

    const makePreferred = async (id: string) => {
      await quillmoor.agents.setPreferred(id).catch(latest.current.notices.failed)
      await latest.current.agents.recheck()
    }

    const start: AgentStart = {
      newShell: async () => void (await openShell('shell')),
      async prepareInstall(command) {
        const id = await openShell('install')
        if (id !== null) typeText(id, command)
      },
      async launchAgent(id) {
        const agent = installed(id)
        if (!agent || !latest.current.workspace) return undefined
        if (latest.current.agents.preferred !== id) await makePreferred(id)
        return (await startAndWait(() => agent))?.terminal
      },
      async restartAgent(tab) {
        const { agentId } = latest.current.terminals.now().open.find(({ id }) => id === tab) ?? {}
        const agent = agentId && installed(agentId)
        if (!agent) return latest.current.onSetup()
        await afterOthers()
        await startAndWait(() => agent, tab)
      },
      async switchAgent(id) {
        const agent = installed(id)
        if (!agent || !latest.current.workspace) return
        await makePreferred(id)
        await afterOthers()
        const agents = latest.current.terminals.now().open.filter(({ agentId }) => agentId !== null)
        const replace = agents.find(({ agentStopped }) => !agentStopped) ?? agents[0]
        await startAndWait(() => agent, replace?.id)
      },
      async typeForAgent(text, submit = false) {
        const { agents, terminals, workspace, onSetup } = latest.current
        const { terminalId, agentId } = agents.status
        // The status tells a little late of a terminal that was closed.
        const runs = terminals.now().open.some(({ id }) => id === terminalId)
        if (runs && terminalId !== null && agentId !== null) {
          show(terminalId)
          typeText(terminalId, text(agentId), submit)
          focusTerminal(terminalId)
          return true
        }
        const since = opened.current
        const stopped = terminals.now().open.findLast((tab) => tab.agentStopped)
        const again = stopped?.agentId ? installed(stopped.agentId) : undefined
        const any = async () => {
          const { all, primary, look } = latest.current.agents
          return primary ?? (all ? undefined : (await look()).all.find(({ path }) => path))
        }
        if (!workspace || (!inFlight && !again && !(await any())?.path)) {
          onSetup()
          return false
        }
        const ready = await startAndWait(again ? () => again : any, again && stopped?.id)
        if (!ready || !isCurrent(since)) return false
        typeText(ready.terminal, text(ready.agent), submit)
        // The researcher may have gone on writing elsewhere.
        offerFocus(ready.terminal)
        return true
      },
      show(terminal) {
        show(terminal)
        focusTerminal(terminal)
      },
      dismissFailure: () => setFailed(null),
      reset() {
        setOpening(++opened.current)
        setFailed(null)
        latest.current.terminals.reset()
      },
    }

    /** The preferred agent comes up with the Workspace; otherwise a shell does. */
    let begun = -1
    const automatic = async () => {
      const since = opened.current
      if (begun === since) return
      begun = since
      setStarting(true)
      const { all, preferred } = await latest.current.agents.look()
      const agent = agentToStart(all, preferred, readPref(AUTO_START_PREF) !== 'off')
      // One may be on its way, still for the Workspace before.
      await afterOthers()
      if (!isCurrent(since)) return
      setStarting(false)
      if (latest.current.terminals.now().open.length > 0) return
      if (agent) await startAndWait(() => agent, undefined, start.newShell)
      else await start.newShell()
    }
    return [start, automatic] as const
  }, [latest])

  const root = input.workspace?.root
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening counts, also of the same folder
  useEffect(() => {
    if (root !== undefined) automatic()
  }, [root, opening, automatic])

  useEffect(
    () =>
      quillmoor.agents.onLaunchFailed((id) => {
        const { agents, onShowPane } = latest.current
        setFailed(agents.all?.find((agent) => agent.id === id)?.name ?? id)
        onShowPane()
      }),
    [latest],
  )
  return [{ starting, failed }, start]
}
