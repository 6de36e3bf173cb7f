import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { createChain } from '../../../base/chain'
import { ReadableError } from '../../../base/errors'
import { writeFileAtomic } from '../../../system/atomic-file'
import { sha256 } from '../../../system/hash'
import { readFile } from '../../../system/read-file'
import type { GitDemand, GitQuestion } from '../../model/git-question'
import type { Guard } from '../repository'
import { enclosingRepository, type GitPlace, onlyRealRepositories } from '../run-git'
import { type GitAnswers, type Look, lastingAnswers, lookAtRepository } from './look-at-repository'
import { demandsOfRecordings, recordingsElsewhere } from './recordings-place'
import { type GitSetting, settingsIn } from './settings'
import { contentsOf, stampOf } from './stamps'

/** Where the researcher's answers are kept: on this machine, and never in a Workspace. */
const ANSWERS_FILE = 'git-answers.json'
/** Git says it to whoever runs it in a terminal of a folder that waits for a yes. */
const NO_GIT =
  '/dev/null/git is off here: decide in the bar over the view, then open a new terminal'
/** A file system tells times by its own clock, which lags a little behind. */
export const LAG_MS = 100

/** Git must not run here before the researcher was asked. */
export class UnansweredError extends ReadableError {}

interface Known extends Look {
  /** Where recordings go, once somebody asked. */
  recordings?: Promise<GitDemand[]>
  /** How what is watched was, and git's own lists. */
  stamp: string
  /** What it held, as long as a later change might leave the same stamp. */
  contents: string | null
  lists: string
  answers: GitAnswers
}

/**
 * Whoever sends a folder can have git run programs in it. Nothing runs in a repository before
 * the researcher has agreed to what its files name, if they name anything.
 */
export class GitGuard implements Guard {
  private readonly known = new Map<string, Known>()
  /** Those under way, by the folder. */
  private readonly looks = new Map<string, Promise<Known>>()
  /** What decided the last time, by the folder. */
  private readonly watched = new Map<string, readonly string[]>()
  private readonly writes = createChain()

  constructor(readonly dataRoot: string) {}

  async check(place: GitPlace, { movesRecordings }: { movesRecordings: boolean }): Promise<void> {
    const known = await this.look(place)
    if (await this.open(known, known.demands))
      throw new UnansweredError(
        'Git is off in this folder: its own files would run programs on this Mac, or change where git connects to. Open the Workspace in Quillmoor to see them and decide.',
      )
    const elsewhere = movesRecordings ? await recordings(place, known) : []
    if (await this.open(known, elsewhere))
      throw new UnansweredError(
        `Recordings would go to another host than everything else: ${elsewhere.map(({ value }) => value).join('; ')}. Open the Workspace in Quillmoor to decide. Nothing was sent.`,
      )
  }

  /** As they were read to look at the folder, and read anew after a change. */
  async settings(place: GitPlace): Promise<readonly GitSetting[]> {
    const { top } = await enclosingRepository(place.root)
    return top ? (await this.look(place)).settings : settingsIn(place)
  }

  /** What waits for a yes in a folder; null when git may do all that it is asked to. */
  async question(place: GitPlace): Promise<GitQuestion | null> {
    const known = await this.look(place)
    const programs = await this.open(known, known.demands)
    // Only then may git read what is staged and committed.
    return programs ?? this.open(known, await recordings(place, known))
  }

  /**
   * For terminals: many shells ask git about every folder before somebody has typed a word, and
   * agents do too.
   */
  async shellEnvironment(place: GitPlace): Promise<NodeJS.ProcessEnv> {
    const { looksLikeOne } = await enclosingRepository(place.root)
    const isOff = await this.look(place).then(
      (known) => this.open(known, known.demands),
      () => true, // nobody can tell
    )
    return {
      ...(looksLikeOne && onlyRealRepositories()),
      ...(isOff && { GIT_DIR: NO_GIT }),
    }
  }

  /** What a repository holds right after the app made or cloned it came from the researcher. */
  async trustNew(place: GitPlace): Promise<void> {
    const known = await this.look(place)
    const question = await this.open(known, known.demands)
    if (question) await this.allow(question)
  }

  async allow({ id }: GitQuestion): Promise<void> {
    await this.writes.run(async () => {
      const answers = new Set([...(await this.answers()), id])
      await mkdir(this.dataRoot, { recursive: true })
      const text = `${JSON.stringify({ allowed: [...answers] }, null, 2)}\n`
      await writeFileAtomic(join(this.dataRoot, ANSWERS_FILE), text, { mode: 0o600 })
    })
  }

  private async open({ place }: Look, demands: GitDemand[]): Promise<GitQuestion | null> {
    if (demands.length === 0) return null
    const id = sha256(JSON.stringify([place, demands]))
    return (await this.answers()).includes(id) ? null : { id, demands }
  }

  private async answers(): Promise<string[]> {
    try {
      const { allowed } = JSON.parse(await readFile(join(this.dataRoot, ANSWERS_FILE), 'utf8'))
      return Array.isArray(allowed) ? allowed : []
    } catch {
      return []
    }
  }

  /** Read again as soon as anything changed that decides it: a drive may bring that at any time. */
  private async look(place: GitPlace, { hasWaited = false } = {}): Promise<Known> {
    const before = this.known.get(place.root)
    if (before && (await holds(before))) {
      const { text: lists } = await stampOf(before.ownLists)
      if (lists === before.lists) return before
      // A step of git's own: what it said of everything else still holds.
      const look = await lookAtRepository(place, this.dataRoot, before.answers)
      const { stamp, contents, answers } = before
      const known = { ...look, stamp, contents, lists, answers }
      if (await holds(before)) {
        if (!look.isUnsure) this.known.set(place.root, known)
        return known
      }
    }
    const other = this.looks.get(place.root)
    if (other && !hasWaited) {
      // Most likely, nothing has changed since it began.
      await other.catch(() => undefined)
      return this.look(place, { hasWaited: true })
    }
    const look = this.lookAnew(place, before)
    this.looks.set(place.root, look)
    return look.finally(() => {
      if (this.looks.get(place.root) === look) this.looks.delete(place.root)
    })
  }

  /** Until nothing changed while it was read: git would go by what nobody has looked at. */
  private async lookAnew(place: GitPlace, before: Known | undefined): Promise<Known> {
    let answers = before?.answers
    for (;;) {
      const began = Date.now()
      const earlier = await contentsOf(this.watched.get(place.root) ?? [])
      answers = lastingAnswers(answers)
      const look = await lookAtRepository(place, this.dataRoot, answers)
      const { text: stamp, newest } = await stampOf(look.watched)
      const contents = newest < began - LAG_MS ? null : await contentsOf(look.watched)
      this.watched.set(place.root, look.watched)
      if (contents !== null && contents !== earlier) continue
      const known = { ...look, stamp, contents, lists: '', answers }
      if (look.isUnsure) this.known.delete(place.root)
      else this.known.set(place.root, known)
      return known
    }
  }
}

async function holds(known: Known): Promise<boolean> {
  const now = Date.now()
  const { text, newest } = await stampOf(known.watched)
  if (text !== known.stamp) return false
  if (known.contents === null) return true
  if ((await contentsOf(known.watched)) !== known.contents) return false
  if (newest < now - LAG_MS) known.contents = null
  return true
}

function recordings(place: GitPlace, known: Known): Promise<GitDemand[]> {
  known.recordings ??= recordingsElsewhere(place, known.settings).then(demandsOfRecordings)
  return known.recordings
}

const guards = new Map<string, GitGuard>()

/** The one guard of an app's data folder. */
export function guardIn(dataRoot: string): GitGuard {
  const guard = guards.get(dataRoot) ?? new GitGuard(dataRoot)
  guards.set(dataRoot, guard)
  return guard
}
