/*
 * Leads through sharing a Workspace, by drive or by git, as a small state machine: `step` says
 * which screen is shown and carries the data that screen needs. The drive path goes from start to
 * picked, moving and shared, with the linked recordings copied in after the move; the git path
 * goes from start through ShareWithGit to its guide. A Workspace that is shared already opens at
 * its guide. The steps share one error line, which pick and move clear before they try again.
 */
import { useState } from 'react'
import type { WorkspaceInfo } from '../../app/bridge/channels'
import { errorText } from '../../core/base/errors'
import type { ShareChoice } from '../../core/sharing/model/sharing'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { Dialog, DialogButtons } from '../kit/Dialog'
import { ErrorLine } from '../kit/fields'
import { takeFocus } from '../kit/take-focus'
import { homePath } from '../shell/short-path'
import type { Slots } from '../shell/slots'
import { DriveGuide, Warnings } from './DriveGuide'
import { GitGuide } from './GitGuide'
import { ShareWithGit } from './ShareWithGit'
import './sharing.css'

/**
 * Data belongs to its step: a plan exists just while a move is picked or running, and the
 * recording counts once the folder is in the drive. Checking `at` is what gives access to them.
 */
type Step =
  | { at: 'start' | 'with-git' }
  | { at: 'picked' | 'moving'; plan: ShareChoice }
  | { at: 'shared'; drive: string; copied: number | 'copying'; elsewhere: number }
  | { at: 'git'; host: string | null }

/**
 * Both counts are 0 for a Workspace shared earlier, so the guide says nothing about recordings:
 * nothing was copied or looked up on this visit.
 */
function firstStep({ shared }: WorkspaceInfo): Step {
  if (!shared) return { at: 'start' }
  return shared.via === 'git'
    ? { at: 'git', host: shared.host }
    : { at: 'shared', drive: shared.drive, copied: 0, elsewhere: 0 }
}

/** Shares the Workspace with the team, or tells how colleagues join it. */
export const ShareDialog: Slots['ShareDialog'] = ({ workspace, onClose, onTerminal }) => {
  // Worked out once, when the dialog opens. If `workspace` changes during the sharing, the step
  // stays where the flow has brought it.
  const [step, setStep] = useState(() => firstStep(workspace))
  // Set by ShareWithGit while it sends; together with the moving step it locks the dialog.
  const [sending, setSending] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const fail = (problem: unknown) => setError(errorText(problem))

  const pick = async () => {
    setError(null)
    try {
      const plan = await quillmoor.workspace.shareDialog()
      // Without a plan the step stays as it was: 'start' on the first try, or the earlier plan
      // after 'Choose another…'.
      if (plan) setStep({ at: 'picked', plan })
    } catch (problem) {
      fail(problem)
    }
  }

  // Runs after the folder has moved and ends in the shared step on every path, as nothing that
  // fails here makes the move undone.
  const copyIn = async (drive: string) => {
    // If the lookup fails, null counts as no linked recordings, and the guide appears without a
    // word about them.
    const linked = await quillmoor.run('research', 'linkedRecordings').catch(() => null)
    // `as const` keeps 'shared' a literal type; as a plain string, the spread objects below
    // wouldn't fit Step.
    const shared = { at: 'shared', drive, elsewhere: linked?.elsewhere.length ?? 0 } as const
    // With nothing to copy from this Mac the copying step is skipped. 0 here and 3 elsewhere goes
    // straight to the guide, which mentions the 3.
    if (!linked?.here.length) return setStep({ ...shared, copied: 0 })
    setStep({ ...shared, copied: 'copying' })
    try {
      const { copied, elsewhere } = await quillmoor.run('research', 'copyLinkedRecordingsIn')
      // The counts now come from the copying itself and replace those of the lookup.
      setStep({ ...shared, copied: copied.length, elsewhere: elsewhere.length })
    } catch (problem) {
      // Caught here rather than in move, whose catch would go back to the picked plan and offer a
      // move that has already happened. `elsewhere` keeps the number from the lookup.
      setError(
        `${errorText(problem)} Copy them in later with File › Copy Linked Recordings into the Workspace.`,
      )
      setStep({ ...shared, copied: 0 })
    }
  }

  const move = async (plan: ShareChoice) => {
    setError(null)
    // Set before the call, so the buttons are disabled and the dialog is locked while the folder
    // moves.
    setStep({ at: 'moving', plan })
    try {
      const { shared } = await quillmoor.workspace.share(plan.folder)
      // The name the Workspace reports after the move comes first, then the plan's, then plain
      // words, so the guide has something to show.
      await copyIn((shared?.via === 'drive' ? shared.drive : plan.drive) ?? 'the drive')
    } catch (problem) {
      fail(problem)
      // Back to the same plan with the error below it, so the move can be tried again without
      // picking the folder anew.
      setStep({ at: 'picked', plan })
    }
  }

  return (
    <Dialog
      label="Share this Workspace"
      heading={null}
      wide
      locked={step.at === 'moving' || sending}
      onClose={onClose}
    >
      {step.at === 'start' && (
        <>
          <h2>Share this Workspace</h2>
          <p>
            Your team works on one Workspace through a folder in your drive (OneDrive or SharePoint,
            Google Drive or Dropbox) or a git repository on your host, such as GitHub.
          </p>
          <p>
            <strong>Drive:</strong> Quillmoor moves <strong>{workspace.name}</strong> into a folder
            you pick there, and copies in the recordings it links to, so your colleagues can play
            them. From then on, recordings you import are always copied in.
          </p>
          <p>
            <strong>Git:</strong> the folder stays where it is and becomes a repository; Sync sends
            your changes and brings in your team’s.
          </p>
          <p className="qm-quiet-text">
            Each Mac keeps its own History and private store, and real names never go into the
            shared folder.
          </p>
          <DialogButtons>
            <ErrorLine>{error}</ErrorLine>
            <Button
              className="qm-apart"
              onClick={() => {
                // An error from choosing a drive folder would otherwise still be in state, and
                // show up on a later step.
                setError(null)
                setStep({ at: 'with-git' })
              }}
            >
              Use a git repository…
            </Button>
            <Button onClick={onClose}>Cancel</Button>
            <Button kind="primary" data-autofocus ref={takeFocus} onClick={pick}>
              Choose a drive folder…
            </Button>
          </DialogButtons>
        </>
      )}
      {(step.at === 'picked' || step.at === 'moving') && (
        <PlannedMove
          name={workspace.name}
          plan={step.plan}
          moving={step.at === 'moving'}
          error={error}
          onPick={pick}
          onMove={() => move(step.plan)}
          onClose={onClose}
        />
      )}
      {step.at === 'shared' && (
        <DriveGuide {...step} workspace={workspace} error={error} onClose={onClose} />
      )}
      {step.at === 'with-git' && (
        <ShareWithGit
          workspace={workspace}
          onSending={setSending}
          onShared={(host) => setStep({ at: 'git', host })}
          onBack={() => setStep({ at: 'start' })}
          onClose={onClose}
          onTerminal={(command) => {
            // The dialog goes first, then the command is passed on to the terminal.
            onClose()
            onTerminal(command)
          }}
        />
      )}
      {step.at === 'git' && <GitGuide host={step.host} workspace={workspace} onClose={onClose} />}
    </Dialog>
  )
}

interface PlannedMoveProps {
  name: string
  /**
   * With a `target` the move can be confirmed; without one the plan's `problem` is shown and the
   * move button is left out, so choosing another folder or cancelling remain.
   */
  plan: ShareChoice
  moving: boolean
  error: string | null
  onPick(): void
  onMove(): void
  onClose(): void
}

/**
 * Draws both the picked and the moving step, so the text stays put while the move runs and just
 * the buttons change. The plan's `problem` and `error` are separate: the first says why this
 * folder won't do, the second what went wrong while picking or moving.
 */
const PlannedMove = ({
  name,
  plan: { target, drive, problem, warnings },
  moving,
  error,
  onPick,
  onMove,
  onClose,
}: PlannedMoveProps) => (
  <>
    <h2>Share this Workspace</h2>
    {target ? (
      <>
        <p>
          Move <strong>{name}</strong> into {drive}?
        </p>
        <p className="qm-target qm-mono" title={target}>
          <bdi>{homePath(target)}</bdi>
        </p>
        <p className="qm-quiet-text">
          Quillmoor stops its terminals and agents while it moves the folder. Quit any other app
          working in it first.
        </p>
        <Warnings warnings={warnings} />
      </>
    ) : (
      <ErrorLine>{problem}</ErrorLine>
    )}
    <DialogButtons>
      <ErrorLine>{error}</ErrorLine>
      <Button className="qm-apart" disabled={moving} onClick={onPick}>
        Choose another…
      </Button>
      <Button disabled={moving} onClick={onClose}>
        Cancel
      </Button>
      {target && (
        <Button
          // A new one after a move that failed, to have the focus again.
          key={moving ? 'moving' : 'move'}
          kind="primary"
          ref={takeFocus}
          disabled={moving}
          onClick={onMove}
        >
          {moving ? 'Moving…' : 'Move and share'}
        </Button>
      )}
    </DialogButtons>
  </>
)
