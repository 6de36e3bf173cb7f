import type { AgentStatus } from '../../../app/bridge/channels'
import type { JourneyState } from '../../../core/records/model/journey'
import { type JourneyStep, nextStep } from '../../../core/records/model/next-step'
import type { CallToAction } from '../../kit/view'
import type { Agents } from '../agents/agent-desk'

/** A step's label while no agent runs: it is started first. */
const withLaunch = (label: string): string =>
  `Launch agent and ${label.slice(0, 1).toLowerCase()}${label.slice(1)}`

interface Acting {
  journey: JourneyState | null
  agents: Pick<Agents, 'all' | 'installed'> & {
    status: Pick<AgentStatus, 'terminalId' | 'agentId'>
  }
  /** Names of the installed skills. */
  skills: readonly string[]
  /** Whatever the step, as without a Workspace. */
  disabled: boolean
  onStep(step: JourneyStep): void
  onLaunch(agent: string): void
  onSetup(): void
  onShowAgent(): void
}

/** The research journey's next step as a button; without one, the way to the agent. */
export function callToAction(acting: Acting): CallToAction {
  const { journey, agents, skills, disabled, onStep, onLaunch, onSetup, onShowAgent } = acting
  const { status, installed } = agents
  const running = status.terminalId !== null && status.agentId !== null
  const unknown = disabled || agents.all === null
  // Nobody has to set one up before the first interview is in.
  const hasAgent = running || installed.length > 0 || agents.all === null
  const step = journey && nextStep(journey, hasAgent ? skills : [])
  if (step?.kind === 'hand') {
    const title = 'Next step, by hand'
    return { label: step.label, hand: true, title, disabled, run: () => onStep(step) }
  }
  if (step) {
    return {
      label: running ? step.label : withLaunch(step.label),
      hand: false,
      title: running ? 'Type this into the agent' : 'Launch the agent and type this into it',
      disabled: unknown,
      run: () => onStep(step),
    }
  }
  if (running) return { label: 'Talk to the agent', hand: false, disabled, run: onShowAgent }
  const [first] = installed
  return first
    ? {
        label: 'Launch agent here',
        hand: false,
        disabled: unknown,
        run: () => onLaunch(first.id),
      }
    : { label: 'Set up an agent', hand: false, disabled: unknown, run: onSetup }
}
