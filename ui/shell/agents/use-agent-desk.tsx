/*
 * Joins the open terminals, the known agents, the start of an agent and skill runs into the one
 * object through which the window works with them. Starts and text meant for the agent go through
 * a single starter, which skill runs share, while dropped paths are typed straight into the front
 * terminal. The same state decides what the bar, the dialogs and the pane show.
 */
import { useState } from 'react'
import { quotePath } from '../../../core/base/text'
import { skillPrompt } from '../../kit/skills'
import { useStable } from '../../kit/use-stable'
import { focusTerminal } from '../terminal/screens'
import { TerminalPanel } from '../terminal/TerminalPanel'
import { typeText } from '../terminal/type-text'
import { pathWords } from '../terminal/typed-words'
import { useTerminals } from '../terminal/use-terminals'
import { AgentSetupDialog } from './AgentSetupDialog'
import { AgentStatusView } from './AgentStatusView'
import type { AgentDesk, AgentDeskInput } from './agent-desk'
import { agentToStart } from './automatic-start'
import { MeetAgent, useIntroduction } from './MeetAgent'
import { agentBar } from './NoAgentBar'
import { useAgentStart } from './use-agent-start'
import { useAgents } from './use-agents'
import { useSkillRun } from './use-skill-run'

/** The terminals, the agent that works in them, and everything that is said about it. */
export function useAgentDesk({
  workspace,
  opening,
  skills,
  notices,
  paneShown,
  onShowPane,
}: AgentDeskInput): AgentDesk {
  const agents = useAgents()
  const [tabs, terminals] = useTerminals()
  const [settingUp, setSettingUp] = useState(false)
  const openSetup = useStable(() => setSettingUp(true))
  const start = useAgentStart({
    workspace,
    agents,
    terminals,
    notices,
    paneShown,
    onShowPane,
    onSetup: openSetup,
  })
  const { starter } = start
  const skillRun = useSkillRun(workspace, notices, starter)
  const introduction = useIntroduction(workspace?.root)

  const { all, preferred, status } = agents
  // Until the first look has ended `all` is null, which counts as unsettled, not as having no
  // agent. Passing `true` to `agentToStart` leaves the auto-start preference out: here it only
  // names the agent that can be offered, and starts nothing.
  const bar = agentBar(tabs.open, {
    running: status.agentId !== null,
    unsettled: all === null || start.starting,
    waits: start.waits,
    startable: agentToStart(all ?? [], preferred, true)?.id,
  })

  const showAgent = () => {
    if (status.terminalId !== null) starter.bringForward(status.terminalId)
  }
  // The set-up closes first; the starter then opens a new shell, moves the focus there and types
  // the command without submitting it.
  const prepareInstall = (command: string) => {
    setSettingUp(false)
    starter.prepareInstall(command)
  }
  // Resolves to undefined when the agent isn't installed, no Workspace is open or the agent didn't
  // get ready. If another start is already under way, the starter hands back that one's terminal
  // instead.
  const launchAgent = (agent: string) => {
    setSettingUp(false)
    return starter.launch(agent)
  }
  // With a “hello” skill its prompt is typed and submitted, and `starter.type` starts an agent
  // first if need be. Without one, a running agent is only brought forward; failing that, the
  // primary one is launched and nothing is typed.
  const sayHello = () => {
    introduction.close()
    const hello = skills.find(({ name }) => name === 'hello')
    if (hello) starter.type((agent) => skillPrompt(hello, agent), true)
    else if (status.agentId !== null) showAgent()
    else if (agents.primary) launchAgent(agents.primary.id)
  }

  return {
    agents,
    terminals: tabs.open.length,
    setUp: bar?.kind !== 'setup',
    newShell: () => void starter.newShell(),
    prepareInstall,
    launchAgent,
    typeForAgent: (text, submit) => starter.type(text, submit),
    // Without a path it is about the whole Workspace, in whose folder the agent works.
    askAgent: (path) => void starter.type(() => `@${quotePath(path || '.')} `),
    runSkill: skillRun.runSkill,
    sayHello,
    showAgent,
    openSetup,
    howItWorks: () => {
      introduction.open()
      onShowPane()
    },
    // The front terminal may be a plain shell, so this doesn't go through the starter and no agent
    // is started for it.
    typePaths: (paths) => {
      const words = pathWords(paths)
      if (tabs.front === null || !words) return
      typeText(tabs.front, words)
      focusTerminal(tabs.front)
    },
    reset: () => {
      skillRun.cancel()
      start.reset()
    },
    status: <AgentStatusView agents={agents} onConnect={openSetup} />,
    dialogs: (
      <>
        {settingUp && (
          <AgentSetupDialog
            agents={agents}
            canRun={workspace !== null}
            onLaunch={launchAgent}
            onInstall={prepareInstall}
            onClose={() => setSettingUp(false)}
          />
        )}
        {skillRun.dialog}
      </>
    ),
    // `onStart` goes through `launchAgent`, so the agent becomes the preferred one once it is up,
    // as it does with `onSwitch`. `onRestart` puts the same agent in its old tab's place and
    // leaves the preference alone.
    pane: (place) => (
      <TerminalPanel
        place={place}
        tabs={tabs}
        agents={agents}
        open={workspace !== null}
        starting={opening || (workspace !== null && start.starting)}
        introduction={
          workspace?.scaffolded &&
          introduction.shows && (
            <MeetAgent
              agents={agents}
              onHello={sayHello}
              onSetup={openSetup}
              onClose={introduction.close}
            />
          )
        }
        failed={start.failed}
        bar={bar}
        onSelect={terminals.select}
        onClose={terminals.close}
        onNew={() => starter.newShell()}
        onSetup={openSetup}
        onDismissFailure={start.dismissFailure}
        onGoOn={() => starter.goOn()}
        onRestart={(tab) => starter.restart(tab)}
        onStart={launchAgent}
        onSwitch={(agent) => starter.switchTo(agent)}
      />
    ),
  }
}
