/*
 * Turns what git wrote to stderr into a problem that a researcher can act on. The text is held
 * against groups of patterns in a fixed order, and the first that fits decides the kind; what fits
 * none is passed on in git's own words. A Sync that fails after its commit goes through the same
 * judgement and is then ended by a thrown `SyncStopped`.
 */
import type { FetchProblem } from '../model/git-sync'
import { complaintIn, shownAddress } from './git'
import { SyncStopped } from './sync-stopped'

const UNREACHABLE =
  /Could not resolve host|Couldn't connect|Failed to connect|connect to host|Connection refused|Connection timed out|Operation timed out|Operation too slow|Network is unreachable/i
/** The connection ended halfway. Git then also says that it couldn't read, as without access. */
const CUT_OFF =
  /Connection (to \S+ )?(closed|reset)|port \d+ timed out|not responding|Broken pipe|Empty reply from server|transfer closed with|SSL_ERROR_SYSCALL|RPC failed; curl (?!22)/i
const NOT_SIGNED_IN =
  /Authentication failed|could not read Username|could not read Password|terminal prompts disabled|Permission denied \(publickey|Host key verification failed|Invalid username or password|returned error: 40[13]|access denied|Repository not found|could not read from remote repository/i
/** Why recordings didn't go out, which keeps everything else back too. */
const NO_RECORDINGS = /^(?:batch (?:request|response)|LFS): (.+?)\.?$/m
const REFUSED =
  /\[rejected\]|\[remote rejected\]|failed to push|pre-receive hook declined|protected branch/i

/** What a failed fetch or push means for the researcher, told by git's own words. */
export function hostFailure(stderr: string, host: string | null): FetchProblem {
  const where = host ?? 'the remote'
  // Has to come before the sign-in check: a dropped SSH connection also ends in "Could not read
  // from remote repository", which would send the researcher after credentials. `curl 22` is left
  // out of the pattern because it reports an HTTP error status, so a 403 still reaches the sign-in
  // check.
  if (UNREACHABLE.test(stderr) || CUT_OFF.test(stderr))
    return {
      kind: 'network',
      message: `Can't reach ${where}: check the network, then Sync again.`,
    }
  if (NOT_SIGNED_IN.test(stderr))
    return {
      kind: 'sign-in',
      host,
      message: `Signing in to ${where} didn't work: this Mac's git has no credentials it accepts for this repository, or no access to it. Sign in in the terminal, then Sync again.`,
    }
  // Asked before the refusals, since git adds "failed to push some refs" here too and "Sync again
  // to pull" wouldn't help. The pattern drops a final full stop because the message sets its own.
  const recordings = NO_RECORDINGS.exec(stderr)?.[1]
  if (recordings)
    return {
      kind: 'failed',
      message: `${where} didn't take the recordings: ${shownAddress(recordings)}. Check that it offers Git LFS for this repository, then Sync again.`,
    }
  if (REFUSED.test(stderr)) {
    // The greedy `.*` runs to the last bracket on the line: `[rejected] main -> main (fetch
    // first)` gives `(fetch first)`, brackets included. Without such a line the message names no
    // reason.
    const why = /\[(?:remote )?rejected\].*(\([^()]*\))/i.exec(stderr)?.[1]
    return {
      kind: 'rejected',
      message: `${where} rejected the push${why ? ` ${why}` : ''}. Sync again to pull what is new first; if it keeps refusing, the branch may be protected there.`,
    }
  }
  return {
    kind: 'failed',
    message: `Git couldn't sync: ${complaintIn(shownAddress(stderr)) ?? 'it stopped without saying why.'}`,
  }
}

/** Ends a Sync for what failed once the changes were committed. */
export function failAtHost(stderr: string, host: string | null): never {
  // Only a network failure gets the added sentence, as those commits can go out unchanged later;
  // the other kinds need something done first and are thrown as they are.
  const problem = hostFailure(stderr, host)
  if (problem.kind !== 'network') throw new SyncStopped(problem)
  const message = `${problem.message} Your changes are committed here and go along next time.`
  throw new SyncStopped({ ...problem, message })
}

export const noRemote = (): FetchProblem => ({
  kind: 'no-remote',
  message:
    'The repository has no remote to sync with. Add one on your host (e.g. `git remote add origin <address>` in the terminal), then Sync again.',
})

/**
 * Fits `Receiving objects:  45%` and `remote: Counting objects: 100%`, but not `remote: Repository
 * not found.`, which has no number after a colon. Git redraws progress with a bare `\r`, so the
 * text is split there as well.
 */
const PROGRESS = /^(remote: )?(Total |[A-Z][a-z]+( [a-z]+)+:\s+\d)/

/** What git said but for how far it was. */
export const withoutProgress = (stderr: string): string =>
  stderr
    .split(/[\r\n]/)
    .filter((line) => line.trim() && !PROGRESS.test(line))
    .join('\n')
