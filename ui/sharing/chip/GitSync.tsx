import { useState } from 'react'
import { errorText } from '../../../core/base/errors'
import type { SyncStatus, SyncView } from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ErrorLine } from '../../kit/fields'
import { SIGN_IN_TOOL } from '../words'

const STEPS: Record<NonNullable<SyncView['step']>, string> = {
  waiting: 'Waiting for your agent… Sync starts once its current request has ended.',
  checking: 'Checking what goes out…',
  committing: 'Committing your changes…',
  pulling: "Pulling your team's changes…",
  pushing: 'Sending your changes…',
}

/** `2 incoming · 1 to send`; null when there is nothing to say. */
export function syncCounts(status: SyncStatus | null | undefined): string | null {
  const { incoming = 0, toSend = 0 } = status ?? {}
  const parts = [incoming > 0 && `${incoming} incoming`, toSend > 0 && `${toSend} to send`]
  return parts.filter(Boolean).join(' · ') || null
}

/** Sends and fetches, says how far it is, and leads out when it stops. */
export function GitSync({
  view,
  onTerminal,
}: {
  view: SyncView
  onTerminal(command: string): void
}) {
  const { step, status, last, fetchProblem } = view
  // How it went comes with the view; only a request that was refused ends up here.
  const [error, setError] = useState<string | null>(null)
  const ask = (request: Promise<unknown>) => {
    setError(null)
    request.catch((problem) => setError(errorText(problem)))
  }
  const problem = last && !last.ok ? last : fetchProblem
  const merging = status?.merging ?? false

  return (
    <section className="qm-git-sync">
      <header>
        <span>
          {status
            ? (syncCounts(status) ?? 'Up to date with what was fetched')
            : 'Looking at the repository…'}
        </span>
        <Button
          kind="primary"
          disabled={step !== null || !status || merging}
          onClick={() => ask(quillmoor.git.sync())}
        >
          {step ? 'Syncing…' : 'Sync'}
        </Button>
      </header>
      {merging && !step && problem?.kind !== 'merge' && (
        <p className="qm-quiet-text">
          A merge is open: finish it with Pick what to keep… above the view, or undo the pull,
          before syncing.
        </p>
      )}
      {step && <p className="qm-quiet-text">{STEPS[step]}</p>}
      {step === 'waiting' && (
        <Button small onClick={() => ask(quillmoor.git.syncAnyway())}>
          Sync anyway
        </Button>
      )}
      {!step && last?.ok && <p className="qm-quiet-text">{last.message}</p>}
      {!step && problem && (
        <>
          <ErrorLine>{problem.message}</ErrorLine>
          {last && !last.ok && last.kind === 'too-big' && (
            <TooBig
              files={last.files ?? []}
              onKeepOut={(path) => ask(quillmoor.git.keepOut(path))}
            />
          )}
          {problem.kind === 'sign-in' && (
            <>
              <Button small onClick={() => onTerminal(`git fetch ${status?.remote ?? 'origin'}`)}>
                Sign in in the terminal
              </Button>
              <p className="qm-quiet-text">Git asks for your sign-in there. {SIGN_IN_TOOL}</p>
            </>
          )}
        </>
      )}
      <ErrorLine>{error}</ErrorLine>
    </section>
  )
}

const TooBig = ({
  files,
  onKeepOut,
}: {
  files: readonly (string | { path: string })[]
  onKeepOut(path: string): void
}) =>
  files.map((file) => {
    const path = typeof file === 'string' ? file : file.path
    return (
      <Button key={path} small title={path} onClick={() => onKeepOut(path)}>
        Keep {path.split('/').slice(-2).join('/')} out of git
      </Button>
    )
  })
