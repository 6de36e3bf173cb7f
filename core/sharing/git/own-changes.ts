import { isTakenInside } from '../../kernel/inside'
import type { SyncStep } from '../model/git-sync'
import type { Identity } from '../model/identity'
import { commitMessage } from './commit-message'
import { extensionsHere, ignoreOrStop, leavingOut } from './keep-out'
import { leftByTeam } from './left-sessions'
import { lfsOn } from './lfs-lines'
import { mayList } from './listed-files'
import type { PrivateCheck } from './private/private-check'
import { asAuthor, type Repository } from './repository'
import { complaintOf, piecesOf } from './run-git'
import { type SyncRecord, setSyncRecord } from './sync-record'
import { DS_STORE_SPEC, headOf, IN_WORKSPACE, unstage } from './sync-status'
import { stopSync } from './sync-stopped'
import { stageTracked, untrackOwn } from './tracked-recordings'

/** Git would send the name of such a folder's last commit, and no file. */
const REPOSITORY_INSIDE =
  /adding embedded git repository: (.+)|'(.+)\/' does not have a commit checked out/

/** A file was there when git listed them, and isn't any more: somebody undoes what they just did. */
const GONE = /: No such file or directory/
const ADD_TRIES = 5

/**
 * Stages all that changed in the Workspace, but no recording that is to stay on this machine. The team has
 * those in `base`.
 */
export async function stageChanges(repo: Repository, base: string): Promise<void> {
  await ignoreOrStop(repo.root)
  if (await mayList(repo, '\\.DS_Store'))
    await repo.git(['rm', '-q', '--cached', '--ignore-unmatch', '--', DS_STORE_SPEC])
  // A large recording keeps it busy for as long as it takes.
  const stay = await extensionsHere(repo.root)
  await stageTracked(repo, stay)
  const left = (await lfsOn(repo.root)) ? await leftByTeam(repo) : []
  const leftOut = [...leavingOut(stay), ...left.map((path) => `:(exclude,literal)${path}`)]
  const all = ['add', '-A', '--', ...IN_WORKSPACE, ...leftOut]
  const add = () => repo.git(all, { timeoutMs: null })
  let added = await add()
  for (let tries = 1; tries < ADD_TRIES && added.code !== 0 && GONE.test(added.err); tries++)
    added = await add()
  const inside = REPOSITORY_INSIDE.exec(added.err)
  if (inside) {
    await unstage(repo)
    stopSync(
      `${inside[1] ?? inside[2]} is a git repository of its own, so none of its files would reach your team. Remove the .git folder in it, or name it in .gitignore, then Sync again.`,
    )
  }
  if (added.code !== 0) stopSync(`Git couldn't add the changes: ${complaintOf(added)}`)
  await untrackOwn(repo, base)
}

interface Committing {
  repo: Repository
  author: Identity
  isPrivate: PrivateCheck['isPrivate']
  progress?(step: SyncStep): void
}

/** Commits what one Sync finds changed: before its pull, and what is written meanwhile. */
export function committer({ repo, author, isPrivate, progress }: Committing) {
  let own: SyncRecord | null = null

  const staged = async (...more: string[]) =>
    piecesOf((await repo.git(['diff', '--cached', '-z', '--name-only', ...more])).out)

  /** Commits as the researcher, and gives the message; null when there is nothing to commit. */
  return async function commit(): Promise<string | null> {
    const here = await staged('--relative', '--', '.')
    if (here.length === 0) return null
    // What the researcher staged elsewhere in the repository isn't this Workspace's.
    const isTop = await isTakenInside(repo.root, '.git')
    const alone = isTop || (await staged()).length <= here.length
    const changed = alone ? here : here.filter((path) => !/(^|\/)\.DS_Store$/.test(path))
    if (changed.length === 0) return null
    progress?.('committing')
    const message = await commitMessage(repo.root, here, author.name, isPrivate)
    const before = await headOf(repo)
    const only = alone ? [] : ['--', ...IN_WORKSPACE]
    const env = asAuthor(author)
    const result = await repo.git(['commit', '-q', '-F', '-', ...only], { env, input: message })
    if (result.code !== 0) stopSync(`Git couldn't commit: ${complaintOf(result)}`)
    const commit = await headOf(repo)
    if (!commit) return message
    // What was written while the team's commits were merged has a commit of its own.
    const goesOn = before !== null && before === own?.commit
    own = { commit, before: goesOn ? (own?.before ?? null) : before }
    await setSyncRecord(repo, own)
    return message
  }
}
