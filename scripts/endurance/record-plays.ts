/*
 * Lets two writers change the same records at once and collects what the judge finds wrong with
 * the result. Both plays begin with records from a first writer, have two others change that same
 * state, and hand the state before and both changed ones to `judge` along with what ended up on
 * disk. In one play the two meet in a single open Workspace, in the other in two clones that
 * exchange through a bare remote. A round covers every record file, and its temporary home is
 * removed even if something throws.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { ensureBlock, GITATTRIBUTES_LINES, MERGE_HEADER } from '../../core/sharing/git/git-blocks'
import { finishGitMerge } from '../../core/sharing/git/pull/finish-merge'
import { gitMergeView } from '../../core/sharing/git/pull/open-merge'
import type { Repository } from '../../core/sharing/git/repository'
import { syncWorkspace } from '../../core/sharing/git/sync-workspace'
import { repository } from '../../test/git'
import { Random } from './random'
import { openPlace } from './researcher'
import { RECORD_FILES, type RecordFile, type Records } from './shared-records'
import { judge, Writer } from './two-writers'

export interface RecordPlan {
  /**
   * Late writes count up from here, one seed a round; shared records draw all their rounds from
   * this one.
   */
  seed: number
  /** So many files are changed by two at once. */
  plays: number
  /**
   * Looked at only between rounds, so a round that has begun is finished first.
   */
  stop?: AbortSignal
  /**
   * Gets the running total, once a round. Each file counts as a play, so the total can pass what
   * was asked for: with four files a round, 10 asked would end at 12.
   */
  onProgress?(plays: number): void
}

export interface RecordFindings {
  plays: number
  /** What isn't as either of the two meant it. */
  wrong: string[]
  /** Questions that nobody had to be asked. */
  needless: string[]
}

/** Ten seconds, in which every look at a file ends. */
const MOST_TRIES = 100

type Files = Map<RecordFile, Records>

/**
 * Gives a new Map, since the old one is still needed: the second writer starts from it too, and
 * `judge` compares with it.
 */
const changed = (writer: Writer, files: Files): Files =>
  new Map([...files].map(([file, records]) => [file, writer.change(file, records)]))

/**
 * Goes straight to the disk, past any open Workspace, and replaces whole files.
 */
async function writeAll(root: string, files: Files): Promise<void> {
  for (const [file, records] of files) {
    await mkdir(dirname(join(root, file.path)), { recursive: true })
    await writeFile(join(root, file.path), file.write(records))
  }
}

/** A researcher saves records, and a program that read them before writes them as it has them. */
export async function playLateWrites(plan: RecordPlan): Promise<RecordFindings> {
  const found: RecordFindings = { plays: 0, wrong: [], needless: [] }
  // The seed names the play in each fault, so starting a plan at that seed makes the same random
  // choices again.
  for (let seed = plan.seed; found.plays < plan.plays && !plan.stop?.aborted; seed++) {
    const home = await mkdtemp(join(tmpdir(), 'quillmoor-records-'))
    const root = join(home, 'workspace')
    const random = new Random(seed)
    const [first, researcher, program] = writers(random)
    const old: Files = new Map(RECORD_FILES.map((file) => [file, first.begin(file, 5)]))
    await mkdir(join(root, '.quillmoor'), { recursive: true })
    await writeFile(
      join(root, '.quillmoor/workspace.json'),
      '{ "id": "ws-records", "format": 1 }\n',
    )
    await writeAll(root, old)
    const place = { root, dataRoot: join(home, 'data') }
    const workspace = await openPlace(place, { isHere: async () => true, batchMs: 5 })
    try {
      await workspace.indexIdle()
      // Both start from `old`, so neither knows what the other changed.
      const [ours, theirs] = [changed(researcher, old), changed(program, old)]
      for (const [file, records] of ours)
        await workspace.editFile(file.path, file.write(records), null, file.write(old.get(file)!))
      // Overwrites what the researcher just saved with texts that never had it. Those changes can
      // only be there in the end if the open Workspace brings them back.
      await writeAll(root, theirs)
      for (const file of RECORD_FILES) {
        const sides = [old.get(file)!, ours.get(file)!, theirs.get(file)!] as const
        const look = async () => {
          const text = await readFile(join(root, file.path), 'utf8')
          return judge(file, sides, file.read(text), 'either').faults
        }
        let faults = await look()
        // The Workspace needs time to react, so only the last look counts: a fault that is gone by
        // the third look is no finding, and one that is still there after the last try is.
        for (let tries = 0; faults.length > 0 && tries < MOST_TRIES; tries++) {
          await wait(100)
          faults = await look()
        }
        found.wrong.push(...faults.map((fault) => `Play ${seed}, ${file.path}: ${fault}`))
        found.plays++
      }
      plan.onProgress?.(found.plays)
    } finally {
      // Closed before its folder is removed, so that it isn't at work in there any more.
      await workspace.close()
      await rm(home, { recursive: true, force: true, maxRetries: 3 })
    }
  }
  return found
}

/**
 * All three draw from one Random, so changing the order in which they are called changes what a
 * seed plays.
 */
const writers = (random: Random) =>
  [new Writer(0, random), new Writer(1, random), new Writer(2, random)] as const

/** Two clones in which the same records are changed, again and again. */
export async function playSharedRecords(plan: RecordPlan): Promise<RecordFindings> {
  const found: RecordFindings = { plays: 0, wrong: [], needless: [] }
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-records-'))
  const random = new Random(plan.seed)
  const [first, ana, ben] = writers(random)
  try {
    const [one, other] = [await clone(home, 'Ana'), await clone(home, 'Ben')]
    let old: Files = new Map(RECORD_FILES.map((file) => [file, first.begin(file, 5)]))
    await writeAll(one.root, old)
    await ensureBlock(join(one.root, '.gitattributes'), MERGE_HEADER, GITATTRIBUTES_LINES)
    // The first Sync sends the records and the second fetches them, so that both clones start the
    // first round with the same state.
    await sync(one, 'ours')
    await sync(other, 'ours')
    while (found.plays < plan.plays && !plan.stop?.aborted) {
      // Named as Ben's clone sees them: Ana sends first, so it is in his that the two meet.
      const [theirs, ours] = [changed(ana, old), changed(ben, old)]
      await writeAll(one.root, theirs)
      await writeAll(other.root, ours)
      await sync(one, 'ours')
      const picked = random.pick(['ours', 'theirs'] as const)
      const asked = await sync(other, picked)
      // Without this third Sync, Ana's clone would lack what was merged in Ben's, and the
      // comparison below would fail.
      await sync(one, 'ours')
      for (const [file, before] of old) {
        const what = `Play ${found.plays++}, ${file.path}`
        const text = await readFile(join(one.root, file.path), 'utf8')
        const records = file.read(text)
        const sides = [before, ours.get(file)!, theirs.get(file)!] as const
        const { faults, isClash } = judge(file, sides, records, picked)
        found.wrong.push(...faults.map((fault) => `${what}: ${fault}`))
        // Compares the texts, not the records, so a different order or spacing counts as well.
        if (text !== (await readFile(join(other.root, file.path), 'utf8')))
          found.wrong.push(`${what} isn’t the same for both`)
        if (!isClash && asked.has(file.path)) found.needless.push(what)
        // The next round starts from what the merge left. If the file gave no records, the earlier
        // ones stay. The loop goes on over the Map it began with, since this makes another one.
        old = new Map(old).set(file, records ?? before)
      }
      plan.onProgress?.(found.plays)
    }
    return found
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 3 })
  }
}

/**
 * Can be called once for each clone: `git init` on a remote that is already there leaves its
 * contents alone. The branch is set by hand because a clone of an empty remote may start on the
 * local default instead.
 */
export async function clone(home: string, name: string): Promise<Repository> {
  const [remote, root] = [join(home, 'remote'), join(home, name)]
  await repository(home).git(['init', '-q', '--bare', '-b', 'main', remote])
  await repository(home).git(['clone', '-q', `file://${remote}`, root])
  await repository(root).git(['symbolic-ref', 'HEAD', 'refs/heads/main'])
  return repository(root)
}

/** Syncs until all is sent, with one side picked for whatever is asked; gives the files that were. */
export async function sync(
  repo: Repository,
  picked: 'ours' | 'theirs',
): Promise<ReadonlySet<string>> {
  const author = { name: basename(repo.root), email: `${basename(repo.root)}@example.com` }
  const asked = new Set<string>()
  // Goes round again after each finished merge, since its result has yet to be sent. A failure
  // that is no merge, or that leaves nothing to answer, ends it with an error.
  for (;;) {
    const result = await syncWorkspace({ repo, author, privateValues: [] })
    if (result.ok) return asked
    const waiting = result.kind === 'merge' ? await gitMergeView(repo) : null
    if (!waiting) throw new Error(result.message)
    const picks = waiting.files.map((file) => {
      asked.add(file.path)
      // A file of items needs an answer for each conflict: keys a and b with 'ours' picked give {
      // a: 'ours', b: 'ours' }. Other files get one answer for the whole.
      const keys = file.kind === 'items' ? file.conflicts.map(({ key }) => [key, picked]) : null
      return [file.path, keys ? Object.fromEntries(keys) : picked]
    })
    await finishGitMerge(repo, Object.fromEntries(picks), author)
  }
}
