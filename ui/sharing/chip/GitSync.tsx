/*
 * Renders the state of a Sync from `view` and starts requests over the bridge, without keeping the
 * progress itself. Steps, counts and the last outcome come in with the view, so a Sync started
 * elsewhere can show here as well. Local state holds just the error of a request that was
 * rejected. When a Sync ends badly, the kind of the problem decides which way out is offered: the
 * question about names, files to keep out of git, or signing in.
 */
import { useState } from 'react'
import { errorText } from '../../../core/base/errors'
import type {
  LargeFile,
  SyncResult,
  SyncStatus,
  SyncView,
} from '../../../core/sharing/model/git-sync'
import { quillmoor } from '../../bridge/quillmoor'
import { Button } from '../../kit/Button'
import { ErrorLine } from '../../kit/fields'
import { namesAskedBy, whySyncStopped } from '../names/NamesBar'
import { SIGN_IN_TOOL } from '../sign-in'

/**
 * Typed over every step that is not null, so a step added to `SyncView` without a text here fails
 * the type check. A null step means that no Sync is running.
 */
const STEPS: Record<NonNullable<SyncView['step']>, string> = {
  waiting: 'Waiting for your agent… Sync starts once its current request has ended.',
  checking: 'Checking what goes out…',
  committing: 'Committing your changes…',
  pulling: "Pulling your team's changes…",
  pushing: 'Sending your changes…',
}

/** `2 incoming · 1 to send`; null when there is nothing to say. */
export function syncCounts(status: SyncStatus | null | undefined): string | null {
  // A missing status counts as zero for both, so null covers “not known yet” as well as “nothing
  // to do”; `GitSync` tests the status first to tell them apart. With 2 incoming and 0 to send the
  // parts are `2 incoming` and false, the filter drops the false, and `2 incoming` remains.
  const { incoming = 0, toSend = 0 } = status ?? {}
  const parts = [incoming > 0 && `${incoming} incoming`, toSend > 0 && `${toSend} to send`]
  return parts.filter(Boolean).join(' · ') || null
}

/** Sends and fetches, says how far it is, and leads out when it stops. */
export function GitSync({
  view,
  onTerminal,
  onNames,
}: {
  view: SyncView
  onTerminal(command: string): void
  /** Opens the question at which a Sync stopped. */
  onNames(): void
}) {
  const { step, status, last, fetchProblem } = view
  // How it went comes with the view; only a request that was refused ends up here.
  const [error, setError] = useState<string | null>(null)
  // Clears the error of the request before, then catches a rejection, which would otherwise go
  // unhandled as the click handlers don't wait for the promise.
  const ask = (request: Promise<unknown>) => {
    setError(null)
    request.catch((problem) => setError(errorText(problem)))
  }
  // A Sync that stopped still resolves, with a result that says why. If names are what it asks
  // about, the question opens at once instead of waiting for a click.
  const sync = (request: Promise<SyncResult>) =>
    ask(request.then((result) => namesAskedBy(result) && onNames()))
  // Read from the last result too, so “Look and decide…” remains on offer after the question was
  // closed without an answer.
  const names = namesAskedBy(last)
  // A failed Sync goes before a failed fetch. After a successful one the fetch problem can still
  // show, together with the message of that success.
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
          onClick={() => sync(quillmoor.git.sync())}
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
          <ErrorLine>{names ? whySyncStopped(names) : problem.message}</ErrorLine>
          {names && (
            <Button small onClick={onNames}>
              Look and decide…
            </Button>
          )}
          {last && !last.ok && last.kind === 'too-big' && (
            <TooBig files={last.files} onKeepOut={(path) => sync(quillmoor.git.keepOut(path))} />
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

/**
 * Labels each button with the last two parts of the path, so `a/b/c.mov` reads `b/c.mov`; the
 * title and the callback get the full path. Where the team has the file already, the label also
 * says that their copy is deleted. The caller passes the request through `sync`, so its result is
 * treated like that of any Sync.
 */
const TooBig = ({
  files,
  onKeepOut,
}: {
  files: readonly LargeFile[]
  onKeepOut(path: string): void
}) =>
  files.map(({ path, isWithTeam }) => (
    <Button key={path} small title={path} onClick={() => onKeepOut(path)}>
      Keep {path.split('/').slice(-2).join('/')} out of git
      {isWithTeam && ' and delete the team’s copy'}
    </Button>
  ))
