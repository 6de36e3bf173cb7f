import { capitalise } from '../../base/text'
import { readManifest } from '../../kernel/state-folder'
import { MANIFEST } from '../../kernel/workspace-path'
import type { Me } from '../identity'
import type {
  FetchProblem,
  LargeFile,
  PrivateHit,
  SyncFailure,
  SyncResult,
  SyncStep,
} from '../model/git-sync'
import { commitMessage } from './commit-message'
import { hostOf, upstreamOf } from './git'
import { recordingsElsewhere } from './guard/recordings-place'
import { FILE_LIMIT, largeFiles, listSizes } from './large-files'
import { fillRecordings, lfsOn } from './lfs'
import { NO_OTHERS, networkFailure, noRemote } from './network-failure'
import { DiffError, type Outgoing, privateHits, privateMessages } from './private/private-hits'
import { type IsPrivate, privateSearch } from './private/private-values'
import { followRecords } from './pull/follow-folders'
import { onDisk, writeBack } from './pull/later-edits'
import { mendPull } from './pull/mend-pull'
import { commitTree, mergeTeam } from './pull/merge-team'
import { authorEnvironment, openMerge, unfinishedWork } from './pull/open-merge'
import type { Repository } from './repository'
import { complaintOf, type GitOptions, GitStoppedError, piecesOf } from './run-git'
import { type SyncRecord, setSyncRecord } from './sync-record'
import {
  commitOf,
  countCommits,
  DS_STORE_SPEC,
  EMPTY_TREE,
  headOf,
  IN_WORKSPACE,
  merging,
  topOf,
} from './sync-status'

export interface SyncOptions {
  repo: Repository
  author: Me
  /** Texts that must never leave this machine. */
  privateValues: readonly string[]
  /** What the app writes into every Workspace. */
  ownTexts?: readonly string[]
  progress?(step: SyncStep): void
}

/** Git would send the name of such a folder's last commit, and no file. */
const REPOSITORY_INSIDE =
  /adding embedded git repository: (.+)|'(.+)\/' does not have a commit checked out/

/** How git says that a teammate has sent something since the last look. */
const TOO_LATE =
  /\((?:fetch first|non-fast-forward|stale info|cannot lock ref|failed to update ref|incorrect old value)/
/** A whole team may press Sync after a meeting. */
const MOST_PUSHES = 10

/** Ends a Sync early; whoever started it gets the result. */
class SyncStopped extends Error {
  constructor(readonly result: SyncFailure) {
    super(result.message)
  }
}

/** Commits the Workspace's changes, merges the team's and sends both; says how it went. */
export async function syncWorkspace(options: SyncOptions): Promise<SyncResult> {
  try {
    return await new Sync(options).run()
  } catch (problem) {
    if (problem instanceof SyncStopped) return problem.result
    if (problem instanceof GitStoppedError)
      return { ok: false, kind: 'failed', large: [], message: problem.message }
    throw problem
  }
}

class Sync {
  private large: LargeFile[] = []
  private readonly isPrivate: IsPrivate
  private own: SyncRecord | null = null

  constructor(private readonly options: SyncOptions) {
    this.isPrivate = privateSearch(options.privateValues, options.ownTexts)
  }

  private git(args: readonly string[], options?: GitOptions) {
    return this.options.repo.git(args, options)
  }

  private fail(message: string): never {
    throw new SyncStopped({ ok: false, kind: 'failed', large: this.large, message })
  }

  private failWith(problem: FetchProblem): never {
    throw new SyncStopped({ ok: false, large: this.large, ...problem })
  }

  /** For what failed once the changes were committed. */
  private failAtHost(stderr: string, host: string | null): never {
    const problem = networkFailure(stderr, host)
    if (problem.kind !== 'network') this.failWith(problem)
    const message = `${problem.message} Your changes are committed here and go along next time.`
    this.failWith({ ...problem, message })
  }

  async run(): Promise<SyncResult> {
    const { repo, progress } = this.options
    await mendPull(await topOf(repo))
    if (await merging(repo)) throw new SyncStopped(await openMerge(repo))
    const unfinished = await unfinishedWork(repo)
    if (unfinished) this.fail(unfinished)
    const { branch, upstream } = await upstreamOf(repo)
    if (!branch)
      this.fail(
        "The repository isn't on a branch (a commit is checked out on its own). Check out the team's branch in the terminal, then Sync again.",
      )
    if (!upstream) this.failWith(noRemote())

    progress?.('checking')
    await followRecords(repo)
    const base = upstream.ref ?? EMPTY_TREE
    await this.checkSizes(base)
    await this.stage()
    await this.checkPrivate({ base, to: { staged: true } }, 'nothing was committed or sent')

    await setSyncRecord(repo, null)
    const committed = await this.commit()

    let pulled = 0
    let pushed: number | null = null
    for (let tries = 1; pushed === null; tries++) {
      const host = await this.fetch(upstream.remote)
      const theirs = (await upstreamOf(repo)).upstream?.ref ?? null
      pulled += theirs ? await this.merge(theirs) : 0
      await setSyncRecord(repo, null)
      pushed = await this.push(branch, upstream, theirs, host, tries < MOST_PUSHES)
    }
    return {
      ok: true,
      committed,
      pulled,
      pushed,
      large: this.large,
      message: this.told(committed, pulled, pushed, await this.recordingsElsewhere(pushed)),
    }
  }

  /** Gives the host of what was fetched. */
  private async fetch(remote: string): Promise<string | null> {
    const { repo, progress } = this.options
    progress?.('pulling')
    const host = await hostOf(repo, remote)
    const fetched = await repo.withHost(['fetch', '-q', ...NO_OTHERS, remote])
    if (fetched.code !== 0) {
      await setSyncRecord(repo, null)
      this.failAtHost(fetched.err, host)
    }
    return host
  }

  private async checkSizes(base: string): Promise<void> {
    this.large = await largeFiles(this.options.repo, base)
    const files = this.large.filter(({ bytes }) => bytes > FILE_LIMIT)
    if (files.length === 0) return
    const [are, them] = files.length > 1 ? ['are', 'them'] : ['is', 'it']
    const message = `${listSizes(files)} ${are} over 100 MB, more than a git host takes. Keep ${them} out of git, then Sync again.`
    throw new SyncStopped({ ok: false, kind: 'too-big', large: this.large, files, message })
  }

  private async stage(): Promise<void> {
    await this.git(['rm', '-q', '--cached', '--ignore-unmatch', '--', DS_STORE_SPEC])
    const add = ['add', '-A', '--', ...IN_WORKSPACE]
    const { repo } = this.options
    // A large recording keeps it busy for as long as it takes.
    const added = await repo.git(add, { timeoutMs: null })
    const inside = REPOSITORY_INSIDE.exec(added.err)
    if (inside) {
      await this.unstage()
      this.fail(
        `${inside[1] ?? inside[2]} is a git repository of its own, so none of its files would reach your team. Remove the .git folder in it, or name it in .gitignore, then Sync again.`,
      )
    }
    if (added.code !== 0) this.fail(`Git couldn't add the changes: ${complaintOf(added)}`)
  }

  /** Stops the Sync when something private would go out, or when nobody can tell. */
  private async checkPrivate(outgoing: Outgoing, outcome: string): Promise<void> {
    const hits = await this.privateIn(outgoing)
    if (hits.length === 0) return
    await this.unstage()
    const places = hits
      .map(({ path, line }) => (line === null ? `${path} (its name)` : `${path}:${line}`))
      .join(', ')
    const message = `${places} ${hits.length > 1 ? 'have' : 'has'} a value from this Mac's private store (a real name or a column kept private). Take it out, then Sync again: ${outcome}.`
    throw new SyncStopped({ ok: false, kind: 'private', large: this.large, hits, message })
  }

  private privateIn(outgoing: Outgoing): Promise<PrivateHit[]> {
    return this.searched([], () => privateHits(this.options.repo, outgoing, this.isPrivate))
  }

  /** Whether the commits that the team lacks tell nothing private, in files or in messages. */
  private async areSafe(base: string, head: string): Promise<boolean> {
    const { repo, author } = this.options
    if ((await this.privateIn({ base, to: { everyCommitTo: head } })).length > 0) return false
    const messages = { base, head, author: author.name }
    return !(await this.searched(false, () => privateMessages(repo, messages, this.isPrivate)))
  }

  /** A search that fails is no search. */
  private async searched<T>(withoutValues: T, search: () => Promise<T>): Promise<T> {
    if (this.options.privateValues.length === 0) return withoutValues
    try {
      return await search()
    } catch (problem) {
      await this.unstage()
      if (problem instanceof DiffError)
        this.fail(`Git couldn't check the changes: ${problem.message}`)
      throw problem
    }
  }

  private unstage() {
    return this.git(['reset', '-q', '--', '.'])
  }

  /** Commits as the researcher, and gives the message; null when there is nothing to commit. */
  private async commit(): Promise<string | null> {
    const { repo, author, progress } = this.options
    const listed = async (...more: string[]) =>
      piecesOf((await this.git(['diff', '--cached', '-z', '--name-only', ...more])).out)
    const staged = await listed('--relative', '--', '.')
    // What the researcher staged elsewhere in the repository isn't this Workspace's.
    const alone = (await listed()).length <= staged.length
    const own = alone ? staged : staged.filter((path) => !/(^|\/)\.DS_Store$/.test(path))
    if (own.length === 0) return null
    progress?.('committing')
    const message = await commitMessage(repo.root, staged, author.name, this.isPrivate)
    const before = await headOf(repo)
    const only = alone ? [] : ['--', ...IN_WORKSPACE]
    const env = authorEnvironment(author)
    const result = await this.git(['commit', '-q', '-F', '-', ...only], { env, input: message })
    if (result.code !== 0) this.fail(`Git couldn't commit: ${complaintOf(result)}`)
    const commit = await headOf(repo)
    if (!commit) return message
    // What was written while the team's commits were merged has a commit of its own.
    const goesOn = before !== null && before === this.own?.commit
    this.own = { commit, before: goesOn ? (this.own?.before ?? null) : before }
    await setSyncRecord(repo, this.own)
    return message
  }

  /** Merges the team's commits, and gives how many. */
  private async merge(theirs: string): Promise<number> {
    const { repo, author } = this.options
    const born = (await headOf(repo)) !== null
    const pulled = await countCommits(repo, born ? `HEAD..${theirs}` : theirs)
    if (pulled === 0) return 0
    const commit = await commitOf(repo, theirs) // whoever fetches meanwhile moves the branch
    if (!commit) return 0
    const merge = {
      repo: await topOf(repo),
      theirs: commit,
      author,
      message: `Merge remote-tracking branch '${theirs.replace(/^refs\/remotes\//, '')}'`,
    }
    const manifest = await onDisk(repo.root, MANIFEST)
    const result = await mergeTeam(merge, async () => {
      await this.stage()
      await this.checkPrivate({ base: 'HEAD', to: { staged: true } }, 'nothing was sent')
      await this.commit()
    })
    // Whoever tidied it away or broke it didn't know that the folder is no Workspace without it.
    if (manifest && !(await readManifest(repo.root))) await writeBack(repo.root, MANIFEST, manifest)
    await fillRecordings(repo)
    if (await merging(repo))
      throw new SyncStopped({ ...(await openMerge(repo)), large: this.large })
    if (result.code !== 0) {
      await setSyncRecord(repo, null)
      this.fail(`Git couldn't merge your team's changes: ${complaintOf(result)}`)
    }
    return pulled
  }

  /**
   * Sends what the team lacks, and gives how many commits that were: null when a teammate was
   * faster, so that theirs has to be merged first, as long as it may go on.
   */
  private async push(
    branch: string,
    upstream: { remote: string; branch: string },
    theirs: string | null,
    host: string | null,
    mayGoOn: boolean,
  ): Promise<number | null> {
    const { repo } = this.options
    const head = await headOf(repo)
    const ahead = head ? await countCommits(repo, theirs ? `${theirs}..${head}` : head) : 0
    if (!head || ahead === 0) return 0
    this.options.progress?.('pushing')
    // An agent may have committed meanwhile: what goes out is what was checked.
    const base = theirs ?? EMPTY_TREE
    await this.checkPrivate({ base, to: { commit: head } }, 'nothing was sent')
    // What was taken out again would still go along in the commits before.
    const isSafe = await this.areSafe(base, head)
    const sent = isSafe ? head : await this.inOneCommit(head, theirs)
    const { remote } = upstream
    const setting = `branch.${branch}`
    const known = (await this.git(['config', `${setting}.remote`])).out.trim()
    const push = ['push', '-q', ...NO_OTHERS, remote, `${sent}:refs/heads/${upstream.branch}`]
    const result = await repo.withHost(push)
    if (result.code !== 0 && mayGoOn && TOO_LATE.test(result.err)) return null
    if (result.code !== 0) this.failAtHost(result.err, host)
    if (known !== remote) {
      await this.git(['config', `${setting}.remote`, remote])
      await this.git(['config', `${setting}.merge`, `refs/heads/${upstream.branch}`])
    }
    return sent === head ? ahead : 1
  }

  /** Replaces the commits that the team lacks by one with the same files, and gives it. */
  private async inOneCommit(head: string, theirs: string | null): Promise<string> {
    const { repo, author } = this.options
    const listed = async (...more: string[]) => {
      const asked = ['diff', '-z', '--name-only', '--no-renames', ...more]
      return piecesOf((await this.git([...asked, theirs ?? EMPTY_TREE, head])).out)
    }
    const [own, all] = [await listed('--relative'), await listed()]
    if (own.length < all.length)
      this.fail(
        "An earlier commit that your team doesn't have yet holds a value from this Mac's private store, and others beside it belong to the rest of this repository. Take it out of those commits in the terminal (`git rebase -i`), then Sync again: nothing was sent.",
      )
    const message = await commitMessage(repo.root, own, author.name, this.isPrivate)
    const parents = theirs ? [(await this.git(['rev-parse', theirs])).out.trim()] : []
    const made = await commitTree({ repo, author, message }, `${head}^{tree}`, parents)
    const commit = made.out.trim()
    const moved =
      made.code === 0
        ? await this.git(['update-ref', '-m', 'commit: Sync', 'HEAD', commit, head])
        : made
    if (moved.code !== 0) this.fail(`Git couldn't commit: ${complaintOf(moved)}`)
    return commit
  }

  private async recordingsElsewhere(pushed: number): Promise<string> {
    const { repo } = this.options
    if (pushed === 0 || !(await lfsOn(repo.root))) return ''
    const [place] = await recordingsElsewhere(repo)
    return place ? `: recordings to ${place.recordings}, everything else to ${place.rest}` : ''
  }

  private told(
    committed: string | null,
    pulled: number,
    pushed: number,
    recordings: string,
  ): string {
    const done = [
      committed !== null && 'committed your changes',
      pulled > 0 && `pulled ${pulled} from your team`,
      pushed > 0 && `sent ${pushed}${recordings}`,
    ].filter(Boolean)
    const large = this.large.length > 0 ? `. Over 50 MB: ${listSizes(this.large)}` : ''
    return `${capitalise(done.join(', ')) || 'Nothing new to sync'}${large}.`
  }
}
