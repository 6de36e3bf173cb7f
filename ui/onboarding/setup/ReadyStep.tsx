/*
 * Sums up the Workspace, the agent and R, offers a first thing to do, and finishes the setup. It
 * holds none of these choices: the caller passes them in and gets each change back. The links in
 * the summary lead to the step where that item is settled, and the button at the foot runs
 * onFinish through useSubmit, which supplies the busy state and the error shown beside it.
 */
import type { KnownAgent, StartChoice, WorkspaceInfo } from '../../../app/bridge/channels'
import { Button } from '../../kit/Button'
import { ErrorLine } from '../../kit/fields'
import { Icon } from '../../kit/icons/Icon'
import { takeFocus } from '../../kit/take-focus'
import { useSubmit } from '../../kit/use-submit'
import { homePath } from '../../shell/short-path'
import { shortName } from './AgentChoice'
import { BackButton, Screen } from './Screen'
import { SummaryRow } from './SummaryRow'
import './ready-step.css'

/**
 * Typed by StartChoice, so each choice must have a card. The order here is the order on screen.
 */
const START_CARDS: Record<StartChoice, { icon: string; title: string; text: string }> = {
  recording: {
    icon: 'video',
    title: 'Import a recording',
    text: 'A Zoom, Teams or phone recording, transcribed on this Mac.',
  },
  survey: { icon: 'survey', title: 'Import survey data', text: 'CSV, Excel, SPSS, Qualtrics…' },
  plan: {
    icon: 'terminal',
    title: 'Plan a Study with your agent',
    text: 'Your agent starts with /hello and drafts the plan with you.',
  },
}
/**
 * Object.keys keeps the order in which such text keys were written, giving recording, survey,
 * plan. It is typed as plain strings, hence the cast.
 */
const STARTS = Object.keys(START_CARDS) as StartChoice[]

interface ReadyStepProps {
  /**
   * With null the summary says "None open" and the setup can't be finished.
   */
  workspace: WorkspaceInfo | null
  agent: KnownAgent | null
  hasR: boolean
  /**
   * Null when no card is pressed. That is allowed: the final button does not wait for a choice.
   */
  start: StartChoice | null
  onStart(start: StartChoice | null): void
  /**
   * R has no step of its own, so its row leads to the agent step, where it is looked for.
   */
  onChange(step: 'workspace' | 'agent'): void
  onFinish(): Promise<void>
  onBack(): void
}

/** What was set up, and what to do first. */
export function ReadyStep(props: ReadyStepProps) {
  const { workspace, agent, hasR, start, onStart, onChange, onFinish, onBack } = props
  // The button is off while onFinish runs, which keeps a second click from starting it again;
  // after a failure the error shows in the footer.
  const { busy, error, submit } = useSubmit(onFinish)
  return (
    <Screen
      actions={
        <>
          <ErrorLine>{error}</ErrorLine>
          <BackButton onPress={onBack} />
          <Button
            kind="primary"
            ref={takeFocus}
            disabled={busy || !workspace}
            onClick={() => submit()}
          >
            Open workspace
          </Button>
        </>
      }
    >
      <div className="qm-setup-summary">
        <SummaryRow
          label="Workspace"
          value={workspace ? homePath(workspace.root) : 'None open'}
          mono={workspace !== null}
          onChange={() => onChange('workspace')}
        />
        <SummaryRow
          label="Agent"
          value={
            agent
              ? `${shortName(agent)}, with Quillmoor’s research tools`
              : 'None yet: connect one later from the status bar'
          }
          onChange={() => onChange('agent')}
        />
        {hasR && (
          <SummaryRow
            label="R"
            value="Found, for survey stats"
            onChange={() => onChange('agent')}
          />
        )}
      </div>
      <h2>Where to start</h2>
      <div className="qm-start-cards">
        {STARTS.map((id) => {
          // Only the plan card depends on an agent. Without one it is disabled and its text says
          // why. Pressing a chosen card again passes null and so clears the choice.
          const needsAgent = id === 'plan' && !agent
          return (
            <button
              key={id}
              type="button"
              aria-pressed={start === id}
              disabled={needsAgent}
              title={needsAgent ? 'Needs an agent' : undefined}
              onClick={() => onStart(start === id ? null : id)}
            >
              <Icon name={START_CARDS[id].icon} size={18} />
              <strong>{START_CARDS[id].title}</strong>
              <span>{needsAgent ? 'Needs an agent.' : START_CARDS[id].text}</span>
            </button>
          )
        })}
      </div>
    </Screen>
  )
}
