/*
 * Creates a team Workspace and sends it to a git repository, or clones one that is there already,
 * depending on the mode. Submitting runs open through useSubmit, and success ends in onOpened. A
 * private web repository first fails with a sign-in error, which adds the name and password fields
 * for another try. A new Workspace whose first sync fails is kept, and the form gives way to an
 * explanation with a Continue button. Without git on the machine, the git tools take the form's
 * place.
 */
import { type ReactNode, useEffect, useState } from 'react'
import type { WorkspaceInfo } from '../../../app/bridge/channels'
import { isKind } from '../../../core/base/errors'
import type { SyncFailure } from '../../../core/sharing/model/git-sync'
import { pastedAddress } from '../../../core/sharing/model/repository-address'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ErrorLine, Labelled } from '../../kit/fields'
import { Progress } from '../../kit/states'
import { selectAll, takeFocus } from '../../kit/take-focus'
import { useSubmit } from '../../kit/use-submit'
import { GitTools } from '../../sharing/machine/GitTools'
import { useHasGit } from '../../sharing/machine/use-has-git'
import { NewRepository } from '../../sharing/NewRepository'
import { addressWith, isSshAddress, isWebAddress } from '../../sharing/sign-in'
import { homePath } from '../../shell/short-path'
import { FirstStudyFields, useFirstStudy } from './FirstStudy'
import { FolderTree } from './FolderTree'
import { Hint } from './Hint'
import { Screen } from './Screen'
import type { TeamPick } from './TeamStep'

/**
 * A Workspace that was created while its first sync failed, with the reason.
 */
interface Unsent {
  workspace: WorkspaceInfo
  sync: SyncFailure
}

interface GitWorkspaceStepProps {
  mode: TeamPick
  viaSwitch: ReactNode
  back: ReactNode
  onOpened(workspace: WorkspaceInfo): void
}

/** The team's Workspace in a git repository: a new one is sent there, an old one cloned. */
export function GitWorkspaceStep({ mode, viaSwitch, back, onOpened }: GitWorkspaceStepProps) {
  const joining = mode === 'join'
  const hasGit = useHasGit()
  // Used only for the folder preview, so an empty value, before the answer or after a failure,
  // does not hold up the form.
  const [documents, setDocuments] = useState('')
  const [name, setName] = useState('Team research')
  const [typed, setTyped] = useState('')
  // Worked out from the typed text on each render rather than stored, so the two can't drift
  // apart. Submitting needs it to be non-empty.
  const address = pastedAddress(typed)
  // Null until the first progress event of an attempt; percent is a whole number from the
  // fraction.
  const [progress, setProgress] = useState<{ step: string; percent: number } | null>(null)
  const [unsent, setUnsent] = useState<Unsent | null>(null)
  /** There is no terminal yet in which git could ask. */
  const [signIn, setSignIn] = useState<SignIn | null>(null)
  // Called in both modes, because hooks must run in the same order on each render; joining ignores
  // what it holds.
  const study = useFirstStudy()

  useEffect(() => {
    quillmoor.workspace.locations().then(
      (places) => setDocuments(places.documents),
      () => {},
    )
    // What the subscription returns is handed to React as the effect's cleanup, so it is called
    // when the step goes away. A fraction of 0.426 becomes 43, and a missing one counts as 0.
    return quillmoor.git.onCloneProgress(({ step, fraction }) =>
      setProgress({ step, percent: Math.round((fraction ?? 0) * 100) }),
    )
  }, [])

  // Takes the address as an argument because it may carry the sign-in, which the address on screen
  // does not. Failures are left to the caller to catch.
  const open = async (repository: string) => {
    if (joining) return onOpened(await quillmoor.workspace.joinWithGit(repository))
    // The Study goes along as typed, or as null when none is wanted; the slug in study.folder
    // serves the preview and the check.
    const { workspace, sync } = await quillmoor.workspace.startWithGit(
      name,
      repository,
      study.asked,
    )
    // A failed sync arrives as a value, not as an exception, because the Workspace exists by then.
    // onOpened waits for Continue, so that the message can be read first.
    if (sync.ok) onOpened(workspace)
    else setUnsent({ workspace, sync })
  }
  const { busy, error, problem, submit } = useSubmit(async () => {
    // Clears the last attempt's step and percent, which would otherwise show until the new one
    // reports.
    setProgress(null)
    try {
      // The name and password are put into the address just for this call and stay out of the
      // visible field.
      await open(signIn ? addressWith(address, signIn.name, signIn.password) : address)
    } catch (problem) {
      if (isKind(problem, 'sign-in') && isWebAddress(address))
        setSignIn((typed) => (typed ? { ...typed, isRefused: true } : { name: '', password: '' }))
      // Thrown on so that useSubmit still sees the failure; the error line below reads its error
      // and problem.
      throw problem
    }
  })
  // Git must be known to be there: until that is settled the form shows but can't be sent. Joining
  // needs just the address, a new Workspace also a name and a complete Study answer. Once the
  // sign-in fields are open, both must hold more than spaces.
  const ready =
    hasGit === true &&
    address !== '' &&
    (joining || (name.trim() !== '' && study.complete)) &&
    (!signIn || (signIn.name.trim() !== '' && signIn.password.trim() !== ''))
  // The words on the button while busy. Joining shows "Cloning…" until the first event and then
  // the step with its percent; creating has no percent.
  const runs = joining
    ? progress
      ? `${progress.step}… ${progress.percent}%`
      : 'Cloning…'
    : 'Creating…'

  // The submit button sits in the footer, outside the form, and reaches it by the id "onb-git". An
  // unsent Workspace is tested for before git, so its message stays whatever the git check says.
  // When the sign-in fields have just opened, the error line stays empty, since the text above the
  // fields explains what happened.
  return (
    <Screen
      side={
        <>
          <h2>{joining ? 'What you open' : 'Will be created'}</h2>
          <FolderTree
            root={`${homePath(documents)}/${joining ? '<repository>' : name.trim() || 'workspace'}`}
            study={joining ? null : study.folder}
          />
          <p className="qm-quiet-text">
            The workspace folder is the repository; Sync sends your changes and brings in your
            team’s.
          </p>
        </>
      }
      actions={
        unsent ? (
          <Button kind="primary" ref={takeFocus} onClick={() => onOpened(unsent.workspace)}>
            Continue
          </Button>
        ) : (
          <>
            {back}
            <Button kind="primary" type="submit" form="onb-git" disabled={busy || !ready}>
              {busy ? runs : joining ? 'Clone and open' : 'Create and send'}
            </Button>
          </>
        )
      }
    >
      {viaSwitch}
      {unsent ? (
        <NotSent {...unsent} />
      ) : hasGit === false ? (
        <GitTools />
      ) : (
        <form
          id="onb-git"
          className="qm-setup-form"
          onSubmit={(event) => {
            // Keeps the browser from sending the form itself, which would load the page anew and
            // lose the state.
            event.preventDefault()
            // Tested here as well, so that sending does not rest on the button's disabled state
            // alone.
            if (ready) submit()
          }}
        >
          {!joining && (
            <Labelled label="Workspace name">
              <input
                className="qm-field"
                ref={selectAll}
                value={name}
                onChange={(event) => setName(event.target.value)}
              />
            </Labelled>
          )}
          <div className="qm-labelled">
            <Labelled label="Repository address">
              <input
                className="qm-field qm-mono"
                ref={joining ? takeFocus : undefined}
                spellCheck={false}
                placeholder="https://github.com/our-team/research.git"
                value={typed}
                onChange={(event) => {
                  setTyped(event.target.value)
                  // A sign-in belongs to the address it was typed for. Dropping it on each edit
                  // keeps a password for one host from going to another, and the fields return if
                  // the new address asks for them.
                  setSignIn(null)
                }}
              />
            </Labelled>
            <p className="qm-quiet-text">
              {joining ? (
                'Paste the address of your team’s repository; Quillmoor copies it into Documents and opens it.'
              ) : (
                <NewRepository />
              )}
            </p>
          </div>
          {signIn && <SignInFields signIn={signIn} onChange={setSignIn} />}
          {!joining && <FirstStudyFields study={study} />}
          {joining && busy && (
            <div role="progressbar" aria-label="Cloning" aria-valuenow={progress?.percent ?? 0}>
              <Progress share={(progress?.percent ?? 0) / 100} />
            </div>
          )}
          <Hint>Your changes go to the team when you press Sync; Quillmoor merges theirs.</Hint>
          {error && (
            <ErrorLine>
              {!isKind(problem, 'sign-in')
                ? error
                : signIn
                  ? signIn.isRefused &&
                    'That sign-in wasn’t accepted, or has no access to this repository.'
                  : isSshAddress(address)
                    ? 'Paste the address that begins with https://, then you can sign in here.'
                    : error}
            </ErrorLine>
          )}
        </form>
      )}
    </Screen>
  )
}

interface SignIn {
  name: string
  password: string
  /**
   * Absent on the first request for a sign-in and true after a failed try. Edits spread the old
   * object, so it stays true while the fields are corrected.
   */
  isRefused?: boolean
}

/**
 * Keeps no state of its own: each edit hands the parent a whole new SignIn.
 */
const SignInFields = ({ signIn, onChange }: { signIn: SignIn; onChange(signIn: SignIn): void }) => (
  <>
    <p>
      The repository is private, or the address is wrong. If it is private, sign in as you do on its
      host. Most hosts want an access token in the place of the password.
    </p>
    <Labelled label="Your name there">
      <input
        className="qm-field"
        ref={takeFocus}
        spellCheck={false}
        autoComplete="off"
        value={signIn.name}
        onChange={(event) => onChange({ ...signIn, name: event.target.value })}
      />
    </Labelled>
    <Labelled label="Access token or password">
      <input
        className="qm-field"
        type="password"
        value={signIn.password}
        onChange={(event) => onChange({ ...signIn, password: event.target.value })}
      />
    </Labelled>
  </>
)

/** The Workspace is there and open; only the team can't see it yet. */
const NotSent = ({ workspace, sync }: Unsent) => (
  <>
    <p>
      The workspace is made at{' '}
      <span className="qm-mono qm-selectable">{homePath(workspace.root)}</span>, but sending it to
      the repository didn’t work:
    </p>
    <p className="qm-field-error" role="alert">
      {sync.message}
    </p>
    <p className="qm-quiet-text">
      Press Sync in the chip at the top once that is sorted out
      {sync.kind === 'sign-in' &&
        '; your host may have its own tool for signing in, such as `gh auth login` for GitHub'}
      .
    </p>
  </>
)
