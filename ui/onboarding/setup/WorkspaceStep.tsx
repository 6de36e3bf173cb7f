/*
 * Takes somebody from a chosen way in to a Workspace, which is handed up through onOpened.
 * WorkspaceStep only decides which screen stands: the one that offers an already made Workspace,
 * the git step, the dialog for joining by drive, or the form that creates a folder. The screens
 * get the same back button, switch and onOpened, so the choice between drive and git lives here
 * and outlasts a change of screen. The create form holds its own name and location and asks the
 * app for default places when it appears.
 */
import { type ReactNode, useEffect, useState } from 'react'
import type { WorkspaceInfo, WorkspaceLocations } from '../../../app/bridge/channels'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ErrorLine, Labelled } from '../../kit/fields'
import { selectAll, takeFocus } from '../../kit/take-focus'
import { useSubmit } from '../../kit/use-submit'
import { homePath } from '../../shell/short-path'
import { FirstStudyFields, useFirstStudy } from './FirstStudy'
import { FolderTree } from './FolderTree'
import { GitWorkspaceStep } from './GitWorkspaceStep'
import { Hint } from './Hint'
import { BackButton, Screen } from './Screen'
import { SummaryRow } from './SummaryRow'
import type { TeamPick } from './TeamStep'
import { type TeamVia, ViaSwitch } from './ViaSwitch'
import './workspace-step.css'

/**
 * `made` and onKeep belong together: onKeep is called only from the screen that shows a Workspace
 * made before, while a new or opened one goes to onOpened.
 */
interface WorkspaceStepProps {
  mode: 'own' | TeamPick
  /** The Workspace that was made on the way here: it can stay. */
  made: WorkspaceInfo | null
  onKeep(): void
  onOpened(workspace: WorkspaceInfo): void
  onBack(): void
}

/** Makes the Workspace, or opens the team's, as soon as that is asked for. */
export function WorkspaceStep({ mode, made, onKeep, onOpened, onBack }: WorkspaceStepProps) {
  // Read from `made` on the first render only. Once somebody asks for another folder it turns
  // false and nothing here sets it back, so a later change of `made` does not bring the summary
  // back by itself.
  const [keep, setKeep] = useState(made !== null)
  const [via, setVia] = useState<TeamVia>('drive')
  const back = <BackButton onPress={onBack} />

  // Both are tested: `keep` is the person's choice, and `made` must be there for its root to be
  // shown.
  if (keep && made)
    return (
      <Screen
        actions={
          <>
            {back}
            <Button kind="quiet" onClick={() => setKeep(false)}>
              {mode === 'join' ? 'Pick another folder' : 'Make another one'}
            </Button>
            <Button kind="primary" ref={takeFocus} onClick={onKeep}>
              Continue
            </Button>
          </>
        }
      >
        <SummaryRow label="Workspace" value={homePath(made.root)} mono />
      </Screen>
    )
  // Somebody working alone gets no switch, so `via` stays on drive and has no say for them.
  const viaSwitch = mode === 'own' ? null : <ViaSwitch via={via} onChange={setVia} />
  const shared = { viaSwitch, back, onOpened }
  // The git step serves both team modes. For `start` with `drive` this line is passed over and the
  // next one picks CreateWorkspace; for `join` with `drive` it picks JoinByDrive.
  if (mode !== 'own' && via === 'git') return <GitWorkspaceStep mode={mode} {...shared} />
  return mode === 'join' ? <JoinByDrive {...shared} /> : <CreateWorkspace mode={mode} {...shared} />
}

/**
 * What the drive screens share. The switch and the back button come as finished elements, so these
 * screens place them without knowing what they do.
 */
interface WayProps {
  viaSwitch: ReactNode
  back: ReactNode
  onOpened(workspace: WorkspaceInfo): void
}

function JoinByDrive({ viaSwitch, back, onOpened }: WayProps) {
  const { busy, error, submit } = useSubmit(async () => {
    // The dialog may give back nothing; then onOpened is not called and this screen stays as it
    // was.
    const workspace = await quillmoor.workspace.openDialog('team')
    if (workspace) onOpened(workspace)
  })
  return (
    <Screen
      side={
        <>
          <h2>What you open</h2>
          <FolderTree root="team-research" />
          <p className="qm-quiet-text">
            The workspace folder holds these; your drive app keeps it in sync with your team.
          </p>
        </>
      }
      actions={
        <>
          {back}
          <Button kind="primary" ref={takeFocus} disabled={busy} onClick={() => submit()}>
            {busy ? 'Opening…' : 'Choose the folder…'}
          </Button>
        </>
      }
    >
      {viaSwitch}
      <p>Pick the workspace folder in your shared drive: OneDrive, Google Drive or Dropbox.</p>
      <ErrorLine>{error}</ErrorLine>
    </Screen>
  )
}

function CreateWorkspace({
  mode,
  viaSwitch,
  back,
  onOpened,
}: WayProps & { mode: 'own' | 'start' }) {
  // `start` differs from `own` in the suggested name, the default location and the notes about
  // shared drives.
  const team = mode === 'start'
  const [name, setName] = useState(team ? 'Team research' : 'Research')
  const [places, setPlaces] = useState<WorkspaceLocations | null>(null)
  // Null means that nobody has picked a folder yet, so the default for the mode applies.
  const [chosen, setChosen] = useState<string | null>(null)
  const study = useFirstStudy()
  useEffect(() => {
    // Asked once, when the form appears. Until the answer is in, `places` is null, the location is
    // empty, and both Choose… and Create workspace are disabled.
    quillmoor.workspace.locations().then(setPlaces, () => {})
  }, [])
  // A picked folder wins over the defaults. With nothing picked, `start` takes the team folder and
  // `own` takes Documents; with no default either it is an empty string, which keeps `ready`
  // false.
  const location = chosen ?? (team ? places?.team.folder : places?.documents) ?? ''

  const choosing = useSubmit(async () => {
    // The present location goes along with the request. An empty answer leaves the earlier choice
    // in place.
    const folder = await quillmoor.workspace.chooseLocation(location)
    if (folder) setChosen(folder)
  })
  const making = useSubmit(async () =>
    onOpened(await quillmoor.workspace.create(location, name, study.asked)),
  )
  // An earlier error disappears while creating is under way. After that, an error from creating
  // goes before one from choosing a folder.
  const error = making.busy ? null : (making.error ?? choosing.error)
  const trimmed = name.trim()
  // A name of spaces alone counts as empty: "   " trims to "" and the button stays disabled. The
  // first Study's fields have to be complete as well.
  const ready = trimmed !== '' && location !== '' && study.complete

  return (
    <Screen
      side={
        <>
          <h2>Will be created</h2>
          <FolderTree
            root={location && trimmed ? `${homePath(location)}/${trimmed}` : trimmed || 'workspace'}
            study={study.folder}
          />
        </>
      }
      actions={
        <>
          {back}
          <Button
            kind="primary"
            type="submit"
            form="onb-workspace"
            disabled={making.busy || !ready}
          >
            {making.busy ? 'Creating…' : 'Create workspace'}
          </Button>
        </>
      }
    >
      <form
        id="onb-workspace"
        className="qm-setup-form"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault()
          // The button stands outside the form and reaches it through the form's id, so the same
          // condition is tested here, where the submit arrives.
          if (ready) making.submit()
        }}
      >
        {viaSwitch}
        <Labelled label="Workspace name">
          <input
            className="qm-field"
            ref={selectAll}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </Labelled>
        <div className="qm-labelled">
          <span>Location</span>
          <div className="qm-location">
            <span className="qm-mono qm-cut" title={location}>
              {homePath(location)}
            </span>
            <Button disabled={!places || choosing.busy} onClick={() => choosing.submit()}>
              Choose…
            </Button>
          </div>
          {team && places && !places.team.drive && (
            <p className="qm-quiet-text">
              No OneDrive, Google Drive or Dropbox folder found on this Mac: choose the folder your
              team syncs.
            </p>
          )}
        </div>
        <FirstStudyFields study={study} />
        {team && (
          <Hint>
            Two people editing the same file at once can leave a conflict copy; Quillmoor merges it
            or flags it for you.
          </Hint>
        )}
        <ErrorLine>{error}</ErrorLine>
      </form>
    </Screen>
  )
}
