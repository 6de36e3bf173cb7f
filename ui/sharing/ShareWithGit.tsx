/*
 * Shows one of three bodies in a single form: the git tools while git is known to be absent, an
 * explanation once a first sending has failed, and otherwise the address field. Submitting passes
 * the typed address over the bridge, whose answer carries both the updated Workspace and how the
 * Sync went. A Sync that went through leaves by `onShared`; one that did not is kept in `failed`
 * and swaps the body and the buttons. An exception takes another path: it ends in `error` and
 * `problem`, and the address form stays for another try.
 */
import { useState } from 'react'
import type { WorkspaceInfo } from '../../app/bridge/channels'
import { isKind } from '../../core/base/errors'
import type { SyncFailure } from '../../core/sharing/model/git-sync'
import { quillmoor } from '../bridge/quillmoor'
import { Button } from '../kit/Button'
import { DialogButtons } from '../kit/Dialog'
import { ErrorLine, Labelled } from '../kit/fields'
import { takeFocus } from '../kit/take-focus'
import { useSubmit } from '../kit/use-submit'
import { GitTools } from './machine/GitTools'
import { useHasGit } from './machine/use-has-git'
import { NewRepository } from './NewRepository'

interface ShareWithGitProps {
  workspace: WorkspaceInfo
  /**
   * Called with true before the request and with false after it, also when the request throws, so
   * a parent can rely on the pair.
   */
  onSending(sending: boolean): void
  /** Sent: the team can join. */
  onShared(host: string | null): void
  onBack(): void
  onClose(): void
  /**
   * Gets the finished sign-in command, which the bridge builds from the trimmed address.
   */
  onTerminal(command: string): void
}

/** Makes the Workspace a repository where it lies, and sends it. */
export function ShareWithGit(props: ShareWithGitProps) {
  const { workspace, onSending, onShared, onBack, onClose, onTerminal } = props
  // Compared strictly with both true and false: any other value, such as one for not known yet,
  // shows the address form but keeps its send button disabled.
  const hasGit = useHasGit()
  const [typed, setTyped] = useState('')
  // Nothing sets this back to null, so after a failed first Sync the address form does not return
  // while this component stays mounted; Done is the way on.
  const [failed, setFailed] = useState<SyncFailure | null>(null)
  const address = typed.trim()
  const { busy, error, problem, submit } = useSubmit(async () => {
    onSending(true)
    try {
      // This `workspace` shadows the prop on purpose of the next lines: `shared` has to come from
      // the answer, as the prop was handed in before the Workspace became a repository.
      const { workspace, sync } = await quillmoor.workspace.shareWithGit(typed)
      const { shared } = workspace
      if (sync.ok) onShared(shared?.via === 'git' ? shared.host : null)
      else setFailed(sync)
    } finally {
      // In `finally`, so that a rejected request can't leave the parent believing that a sending
      // still runs.
      onSending(false)
    }
  })
  const ready = hasGit === true && address !== ''

  return (
    <form
      className="qm-share-git"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        if (ready) submit()
      }}
    >
      <h2>Share via git</h2>
      {hasGit === false ? (
        <GitTools className="qm-share-box" />
      ) : failed ? (
        <>
          <p>
            <strong>{workspace.name}</strong> is a git repository now, but sending it didn’t work:
          </p>
          <ErrorLine>{failed.message}</ErrorLine>
          <p className="qm-quiet-text">
            Press Sync in the chip at the top once that is sorted out.
          </p>
        </>
      ) : (
        <>
          <p>
            <NewRepository /> <strong>{workspace.name}</strong> stays where it is, becomes a
            repository with it, and Quillmoor sends it with a first Sync.
          </p>
          <Labelled label="Repository address">
            <input
              // A new one after an address that failed, to have the focus again.
              key={busy ? 'sending' : 'typing'}
              className="qm-field qm-mono"
              ref={takeFocus}
              spellCheck={false}
              placeholder="https://github.com/our-team/research.git"
              disabled={busy}
              value={typed}
              onChange={(event) => setTyped(event.target.value)}
            />
          </Labelled>
          <p className="qm-quiet-text">
            Your changes go to the team when you press Sync; Quillmoor merges theirs. Each Mac keeps
            its own History and private store, and Sync checks that no real name goes out.
          </p>
          {busy && (
            <p className="qm-quiet-text">Sending… (the chip at the top says how far it is)</p>
          )}
        </>
      )}
      <ErrorLine>{error}</ErrorLine>
      <DialogButtons>
        {(failed?.kind === 'sign-in' || isKind(problem, 'sign-in')) && (
          <Button
            className="qm-apart"
            onClick={async () => onTerminal(await quillmoor.git.signInCommand(address))}
          >
            Sign in in the terminal
          </Button>
        )}
        {failed ? (
          <Button kind="primary" ref={takeFocus} onClick={onClose}>
            Done
          </Button>
        ) : (
          <>
            <Button disabled={busy} onClick={onBack}>
              Back
            </Button>
            <Button kind="primary" type="submit" disabled={busy || !ready}>
              {busy ? 'Sending…' : 'Make it a repository and send'}
            </Button>
          </>
        )}
      </DialogButtons>
    </form>
  )
}
