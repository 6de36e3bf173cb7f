/*
 * Plays many random rounds of two researchers and their agents in two clones of one remote, then
 * checks that their work is in both. The members share one ledger of what was written and taken
 * back, and it is compared with the files after three closing turns of Syncs. Members take their
 * turns one after the other, but an agent may write while its member's Sync is running. All random
 * choices come from one generator, which the members are given too.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ensureBlock, GITATTRIBUTES_LINES, MERGE_HEADER } from '../../core/sharing/git/git-blocks'
import { guardIn } from '../../core/sharing/git/guard/git-guard'
import { DERIVED_HEADER, DERIVED_LINES } from '../../core/sharing/git/keep-out'
import { Repository } from '../../core/sharing/git/repository'
import { marksOf, tornFiles } from './look'
import { Random } from './random'
import type { Ledger } from './researcher'
import { setScene } from './scene'
import { TeamMember } from './team-member'

export interface TeamPlan {
  seed: number
  rounds: number
  stop?: AbortSignal
  onProgress?(round: number): void
}

export interface TeamFindings {
  /**
   * Counts each try, also those that failed or met a clash.
   */
  syncs: number
  /**
   * Clashes that were decided; those taken back are in `undone` instead.
   */
  merges: number
  undone: number
  /** What somebody wrote and nobody took back, and isn't there. */
  lost: string[]
  torn: string[]
  /** Syncs that failed for no reason that a researcher could understand. */
  failed: string[]
  /** Files that aren't the same for both in the end. */
  apart: string[]
}

/** What a Sync may end with while others work: the next one goes on from there. */
const PASSES = /would be overwritten by merge|rejected the push|changed meanwhile/

/**
 * Two researchers, each with an agent, work in clones of one Workspace: they write, take
 * back, sync, are offline for a while, and pick or undo where they clash.
 */
export async function playGitTeam(plan: TeamPlan): Promise<TeamFindings> {
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-git-team-'))
  const random = new Random(plan.seed)
  const ledger: Ledger = { written: new Set(), gone: new Set() }
  const found: TeamFindings = {
    syncs: 0,
    merges: 0,
    undone: 0,
    lost: [],
    torn: [],
    failed: [],
    apart: [],
  }
  const members = await startTeam(home, random, ledger)
  const offline = new Map<TeamMember, number>()

  async function sync(member: TeamMember, isBusy: boolean): Promise<void> {
    // Not awaited yet, so that what the agent writes next falls into the running Sync.
    const syncing = member.sync()
    if (isBusy) await member.agentWorks()
    const result = await syncing
    found.syncs++
    if (result.ok) return
    if (result.kind !== 'merge') {
      // Such an end is no finding: the changes stay in the clone and go with a later Sync.
      if (!PASSES.test(result.message)) found.failed.push(result.message)
      return
    }
    if (isBusy) await member.agentWorks()
    // Only a busy member undoes. The closing turns are never busy, so there each clash is finished
    // and nothing is left half merged.
    if (isBusy && random.next() < 0.4) {
      found.undone++
      return member.undoPull()
    }
    found.merges++
    return member.finishMerge()
  }

  try {
    for (let round = 1; round <= plan.rounds && !plan.stop?.aborted; round++) {
      for (const member of members) {
        for (let works = random.below(3); works > 0; works--) await member.work()
        if (random.next() < 0.3) await member.agentWorks()
        // Holds the last round without a Sync. With 4 drawn in round 7 it is 11, and round 12 is
        // the first that may sync again; with 0 only the present round is left out. A later draw
        // replaces an earlier one.
        if (random.next() < 0.05) offline.set(member, round + random.below(10))
        if (random.next() < 0.4 && (offline.get(member) ?? 0) < round)
          await sync(member, random.next() < 0.5)
      }
      plan.onProgress?.(round)
    }
    // Everybody sends and takes what is left.
    for (let turn = 0; turn < 3; turn++) for (const member of members) await sync(member, false)

    const [first, second] = members
    const [marks, others] = [await marksOf(first!.root), await marksOf(second!.root)]
    // A mark must be in both clones: being in one alone counts as lost. Marks that were taken back
    // aren't checked.
    for (const mark of ledger.written)
      if (!ledger.gone.has(mark) && !(marks.has(mark) && others.has(mark))) found.lost.push(mark)
    if ((await first!.state()) !== (await second!.state())) {
      // Compares two plain folders. Git ends with code 1 when they differ, so only the output is
      // used.
      const compared = ['diff', '--no-index', '--name-only', first!.root, second!.root]
      found.apart = (await new Repository('git', home, guardIn(home)).git(compared)).out.split('\n')
    }
    for (const { root } of members) found.torn.push(...(await tornFiles(root)))
    return found
  } finally {
    // Members are closed before their folders go, so that nothing of theirs still works in them.
    await Promise.all(members.map((member) => member.close()))
    await rm(home, { recursive: true, force: true, maxRetries: 3 })
  }
}

async function startTeam(home: string, random: Random, ledger: Ledger): Promise<TeamMember[]> {
  const remote = join(home, 'remote')
  const atHome = new Repository('git', home, guardIn(home))
  await atHome.git(['init', '-q', '--bare', '-b', 'main', remote])
  const members: TeamMember[] = []
  // One after the other on purpose: the second clone gets the scene and both git blocks from what
  // the first member has sent.
  for (const number of [1, 2]) {
    const root = join(home, `${number}`, 'workspace')
    const cloned = await atHome.git(['clone', '-q', `file://${remote}`, root])
    // A failed git command comes back as a code, so it has to be turned into an error here.
    if (cloned.code !== 0) throw new Error(cloned.err)
    if (number === 1) {
      await setScene(root)
      await ensureBlock(join(root, '.gitignore'), DERIVED_HEADER, DERIVED_LINES)
      await ensureBlock(join(root, '.gitattributes'), MERGE_HEADER, GITATTRIBUTES_LINES)
    }
    // Lies beside the clone, not in it, so git never sees it.
    const dataRoot = join(home, `${number}`, 'data')
    const member = await TeamMember.start({ number, root, dataRoot, random, ledger })
    members.push(member)
    const sent = number === 1 ? await member.sync() : null
    if (sent && !sent.ok) throw new Error(sent.message)
  }
  return members
}
