/*
 * Runs the whole setup, from the welcome screen through the steps of the chosen way to the finish.
 * One Place object says where the person is, and go changes parts of it. What must outlast a
 * single step, such as the agent, the R lookup and the first task, is kept here and handed down.
 * Opening an existing Workspace may finish straight from the welcome screen, while the other ways
 * walk through the list from stepsFor. The open Workspace itself is pushed in from the bridge, not
 * returned by the steps.
 */
import { type ReactNode, useCallback, useEffect, useState } from 'react'
import type { StartChoice, WorkspaceInfo } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'
import { Dialog } from '../../kit/Dialog'
import { Icon } from '../../kit/icons/Icon'
import { useLatest } from '../../kit/use-latest'
import { usePushed } from '../../kit/use-pushed'
import { useAgents } from '../../shell/agents/use-agents'
import { AgentStep } from './AgentStep'
import { NameStep } from './NameStep'
import { ReadyStep } from './ReadyStep'
import { ONBOARDING_SCREENS, type SetupStep, stepsFor, TEAM_SCREENS, type WayIn } from './steps'
import { type TeamPick, TeamStep } from './TeamStep'
import { Welcome } from './Welcome'
import { WorkspaceStep } from './WorkspaceStep'
import './setup.css'

/**
 * Kept as one object so that a move can change the step and the way in a single update, with no
 * render in between that mixes old and new.
 */
interface Place {
  step: SetupStep | 'welcome'
  way: WayIn
  /** What was chosen on the team's way. */
  team: TeamPick | null
  /** The open Workspace was made or picked in here, not before. */
  made: boolean
}

/**
 * Also the state on return to the first screen in effect, since the ways in set their own fields
 * again.
 */
const START: Place = { step: 'welcome', way: 'own', team: null, made: false }

/** Leads from nothing to an open Workspace, an agent and a first thing to do. */
export function Setup({ onDone }: { onDone(): void }) {
  const [place, setPlace] = useState(START)
  const { step, way, team, made } = place
  // The functions below wait for dialogs and then need the step of that moment; their own step is
  // the one from the render that made them.
  const shown = useLatest(step)
  const workspace = usePushed<WorkspaceInfo | null>(
    null,
    quillmoor.workspace.current,
    quillmoor.workspace.onOpened,
  )
  const agents = useAgents()
  // Undefined means nothing was decided here yet, so the stored preference counts. Null is a
  // decision for no agent and must not fall back to that preference.
  const [used, setUsed] = useState<string | null | undefined>(undefined)
  const chosen = used === undefined ? agents.preferred : used
  const [start, setStart] = useState<StartChoice | null>(null)
  const [version, setVersion] = useState('')
  // Undefined while the first search runs and null when it found nothing or failed; the agent step
  // tells these apart.
  const [r, setR] = useState<string | null>()

  // A failed search counts as not found, so the promise does not reject. The function stays the
  // same between renders, so the effect below does not start the search again each time.
  const findR = useCallback(() => quillmoor.app.findR().then(setR, () => setR(null)), [])
  useEffect(() => {
    quillmoor.app.version().then(setVersion, () => {})
    findR()
  }, [findR])

  // Merges into the latest state, so fields that are not named keep their value.
  const go = (to: Partial<Place>) => setPlace((now) => ({ ...now, ...to }))
  const steps = stepsFor(way)
  // The neighbour in the list, or undefined past either end. From the first step, 0 - 1 gives
  // steps[-1], which is undefined, so back leads to welcome; past the last one forward stays at
  // ready.
  const beside = (by: 1 | -1) => steps[steps.indexOf(step as SetupStep) + by]
  const forward = () => go({ step: beside(1) ?? 'ready' })
  const back = () => go({ step: beside(-1) ?? 'welcome' })
  // onDone runs only after the finish has been accepted; if it fails, the setup stays open and the
  // caller gets the error.
  const finish = async () => {
    await quillmoor.app.finishOnboarding(start)
    onDone()
  }
  // Only a team Workspace asks for a name next; the others go straight to the agent. Setting made
  // lets the workspace step offer it again on the way back.
  const opened = (way: WayIn) => go({ way, made: true, step: way === 'team' ? 'name' : 'agent' })

  // While these two open their Workspace, another way in can be taken: then that one goes on.
  const openExisting = async () => {
    const picked = await quillmoor.workspace.openDialog()
    if (!picked) return
    // If this can't be read, it counts as no name set, so a shared Workspace still asks for one.
    const me = await quillmoor.app.me().catch(() => null)
    // The dialog may have been open while another way was taken; this late answer must then not
    // move the person.
    if (shown.current !== 'welcome') return
    // A name is asked for only when others share the Workspace and none is set. Otherwise there is
    // nothing left to ask, and the setup ends at once.
    if (picked.shared && !me?.set) go({ way: 'existing', step: 'name' })
    else await finish()
  }
  const openSample = async () => {
    await quillmoor.workspace.openSample()
    if (shown.current === 'welcome') opened('sample')
  }

  if (step === 'welcome')
    return (
      <SetupOverlay label="Welcome to Quillmoor">
        <Welcome
          version={version}
          ways={{
            own: () => go({ way: 'own', made: false, step: 'workspace' }),
            // Clears an earlier team choice, so the step begins with the question of starting or
            // joining.
            team: () => go({ way: 'team', team: null, made: false, step: 'workspace' }),
            existing: openExisting,
            sample: openSample,
          }}
        />
      </SetupOverlay>
    )

  // Functions rather than elements, so only the current step's content is built.
  const screens: Record<SetupStep, () => ReactNode> = {
    workspace: () =>
      way === 'team' && !team ? (
        <TeamStep onPick={(team) => go({ team })} onBack={back} />
      ) : (
        <WorkspaceStep
          mode={team && way === 'team' ? team : 'own'}
          made={made ? workspace : null}
          onKeep={forward}
          onOpened={() => opened(way)}
          onBack={way === 'team' ? () => go({ team: null }) : back}
        />
      ),
    // On the existing way the name is the only question, so saving it finishes the setup instead
    // of moving forward.
    name: () => (
      <NameStep
        onBack={back}
        onNext={() => (way === 'existing' ? void finish().catch(() => {}) : forward())}
      />
    ),
    agent: () => (
      <AgentStep
        agents={agents}
        chosen={chosen}
        r={r}
        onFindR={findR}
        onBack={back}
        onUse={(agent) => {
          setUsed(agent)
          // The plan card needs an agent. Without this a plan chosen earlier would still go to
          // finishOnboarding after the agent was declined.
          if (!agent && start === 'plan') setStart(null)
          // Not waited for: if storing the preference fails, the choice still holds for this setup
          // through used.
          quillmoor.agents.setPreferred(agent).catch(() => {})
          forward()
        }}
      />
    ),
    ready: () => (
      <ReadyStep
        workspace={workspace}
        agent={agents.installed.find(({ id }) => id === chosen) ?? null}
        hasR={Boolean(r)}
        start={start}
        onStart={setStart}
        onChange={(to) => go({ step: to === 'workspace' && way === 'sample' ? 'welcome' : to })}
        onFinish={finish}
        onBack={back}
      />
    ),
  }
  const { title, lead } =
    step === 'workspace' && way === 'team'
      ? TEAM_SCREENS[team ?? 'choose']
      : ONBOARDING_SCREENS[step]
  // Counts from 0: at index 1 the header reads "Step 2", the first entry has a check mark, and
  // later ones show their numbers.
  const at = steps.indexOf(step)

  return (
    <SetupOverlay label="Set up Quillmoor">
      <div className="qm-setup">
        <nav className="qm-setup-rail">
          <h1>Set up Quillmoor</h1>
          <ol aria-label="Steps">
            {steps.map((id, index) => (
              <li key={id} aria-current={id === step ? 'step' : undefined}>
                <span>{index < at ? <Icon name="check" size={12} /> : index + 1}</span>
                {ONBOARDING_SCREENS[id].label}
              </li>
            ))}
          </ol>
          <p className="qm-quiet-text">You can change all of this later in Settings.</p>
        </nav>
        <header className="qm-setup-title">
          <p className="qm-quiet-text">
            Step {at + 1} of {steps.length}
            {step === 'agent' && ' · Optional'}
          </p>
          <h1>{title}</h1>
          <p>{lead}</p>
        </header>
        {screens[step]()}
      </div>
    </SetupOverlay>
  )
}

/** Covers the window, and is left only by finishing a way in. */
const SetupOverlay = ({ label, children }: { label: string; children: ReactNode }) => (
  <Dialog label={label} heading={null} locked className="qm-setup-overlay" onClose={() => {}}>
    {children}
  </Dialog>
)
