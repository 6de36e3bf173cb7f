import type { AgentDesk, AgentDeskInput } from './agent-desk'

const nothing = () => {}

/** The terminals and the agent aren't here yet: the window stands without them. */
export function useAgentDesk({ notices }: AgentDeskInput): AgentDesk {
  const later = () => notices.showInfo('The agent isn’t here yet.')
  return {
    agents: {
      all: [],
      known: [],
      installed: [],
      status: { state: 'off', agentId: null, terminalId: null, busySince: null, activity: null },
      primary: null,
      preferred: null,
      recheck: async () => [],
    },
    terminals: 0,
    setUp: false,
    newShell: later,
    prepareInstall: later,
    launchAgent: async () => undefined,
    typeForAgent: async () => false,
    askAgent: later,
    runSkill: async () => later(),
    sayHello: later,
    showAgent: later,
    openSetup: later,
    howItWorks: later,
    typePaths: nothing,
    reset: nothing,
    status: null,
    dialogs: null,
    pane: () => <div className="qm-terminal" />,
  }
}
