/*
 * Plays what a team does in real git clones under a temporary folder and records what got lost,
 * doubled or came back. A scene gets a new remote with clones for Ana and Ben, and acts through
 * the two members; playScene then does the closing Syncs and compares the clones with the ledger
 * they share. Scenes that run at once all add to one findings object. Each has its own folder,
 * ledger and random numbers, so they don't touch each other. The broken pulls go through the same
 * playScene, with a scene made for each call at which a Sync is ended.
 */
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ensureBlock, GITATTRIBUTES_LINES, MERGE_HEADER } from '../../core/sharing/git/git-blocks'
import {
  DERIVED_HEADER,
  DERIVED_LINES,
  MEDIA_IGNORE_HEADER,
  MEDIA_PATTERNS,
} from '../../core/sharing/git/keep-out'
import { turnOnLfs } from '../../core/sharing/git/lfs'
import { repository } from '../../test/git'
import { GitLedger, GitMember } from './git-member'
import { DELETED, EITHER, NAMES, NONE, RENAMED, type Scene, type Stage, settle } from './git-stage'
import { Random } from './random'
import { RECORD_SCENES } from './record-scenes'
import { ENDS } from './stopped-git'
import { WAITING_SCENES } from './waiting-scenes'

export interface ScenesPlan {
  /**
   * Picks the scenes once the list is through; the scene with number n draws from this plus n.
   */
  seed: number
  /** So many texts are written at least. */
  texts: number
  /** Those to play, by their names; else all. */
  only?: readonly string[]
  /** Scenes that are played at once. */
  atOnce?: number
  /** Ends the run after the scenes that are being played. */
  stop?: AbortSignal
  onProgress?(texts: number): void
}

export interface SceneFindings {
  texts: number
  questions: number
  /**
   * None of the members has the mark, though the ledger doesn't hold it as gone.
   */
  lost: string[]
  /**
   * One member alone has the mark more than once; a copy in each clone is as it should be.
   */
  doubled: string[]
  /** Known to be deleted, and there all the same. */
  returned: string[]
  needless: string[]
  /** Members whose files differ in the end, and Syncs that never worked. */
  apart: string[]
}

/** What a team does in a usual week. */
const WEEK: Record<string, Scene> = {
  async 'a pull breaks off'({ ana, ben, random }) {
    await ben.writePlan(10)
    await ben.takeNotes(ben.sessions()[0]!, 5)
    // Sent before Ana syncs, so that her pull has something to bring in when it is ended.
    await ben.sync()
    await ana.takeNotes(ana.sessions()[0]!, 5)
    // What changes the folder comes last.
    await ana.syncUntil(20 + random.below(22), random.pick(Object.values(ENDS)))
  },
  async 'a teammate renames the Study'({ ana, ben, random }) {
    await ben.renameStudy(random.pick(NAMES))
    await ben.writePlan(8)
    await ben.sync()
    await ana.takeNotes(ana.sessions()[0]!, 8)
    await ana.importSession('lee', 'S09')
    await ana.takeNotes(ana.sessions().at(-1)!, 4)
  },
  async 'an import goes on while a renamed Study arrives'({ ana, ben, random }) {
    // The path is taken before her Sync brings the new name, so the import below still goes by the
    // old one.
    const before = ana.study()!
    await ben.renameStudy(random.pick(NAMES))
    await ben.sync()
    await ana.sync()
    await ana.takeNotes(await ana.importSession('lee', 'S09', before), 10)
  },
  async 'one deletes a Session, another takes Notes'({ ana, ben }) {
    await ben.deleteSession(ben.sessions()[0]!)
    await ben.sync()
    await ana.takeNotes(ana.sessions()[0]!, 10)
    // Tells playScene that a question about the deleted Session is a real one here.
    return DELETED
  },
  async 'two rename one Study'({ ana, ben }) {
    await ben.renameStudy(NAMES[0]!)
    await ben.takeNotes(ben.sessions()[0]!, 5)
    await ben.sync()
    await ana.renameStudy(NAMES[1]!)
    await ana.writePlan(5)
    // Both names differ, 'First use' and 'First days', so somebody has to choose.
    return RENAMED
  },
  // Gives no pattern, so playScene expects no question: the corrections are made with 0 and 1.
  async 'two correct one transcript'({ ana, ben }) {
    await ben.correct(ben.sessions()[0]!, 0)
    await ana.correct(ana.sessions()[0]!, 1)
  },
  async 'an editor ends lines in its own way'({ ana, ben }) {
    const plan = `${ben.study()}/plan/plan.md`
    await ben.writePlan(5)
    // Each line of the plan now differs from Ana's copy in its ending, though the words are the
    // same.
    await ben.write(plan, ben.read(plan).replaceAll('\n', '\r\n'))
    await ben.sync()
    await ana.writePlan(10)
  },
  async 'two import a Session under one name'({ ana, ben }) {
    await ben.takeNotes(await ben.importSession('lee', 'S09'), 6)
    await ana.takeNotes(await ana.importSession('lee', 'S09'), 6)
  },
  async 'all press Sync at once'({ ana, ben }) {
    for (const member of [ana, ben]) {
      await member.takeNotes(member.sessions()[0]!, 6)
      await member.writePlan(6)
    }
    // Both go for one remote, so either may find it changed. The results aren't looked at here, as
    // playScene settles both members afterwards.
    await Promise.all([ana.sync(), ben.sync()])
  },
  async 'a week of everything'({ ana, ben, random }) {
    for (let day = 0; day < 5; day++)
      for (const member of [ana, ben]) {
        // May be empty: a member's own deletions leave one Session, but the other's can arrive
        // with a Sync.
        const session = random.pick(member.sessions())
        if (session) await member.takeNotes(session, 2 + random.below(4))
        await member.writePlan(random.below(4))
        const act = random.below(6)
        if (act === 0) await member.renameStudy(random.pick(NAMES))
        if (act === 1) await member.importSession(`day-${day}`, `S1${day}`)
        if (act === 2 && member.sessions().length > 1)
          await member.deleteSession(random.pick(member.sessions()))
        // The else belongs to this line only. Acts 0 to 2 come by here and do nothing more, so
        // their changes wait in the clone until a later act or the end of the scene.
        if (act === 3) await member.syncUntil(1 + random.below(41), ENDS['the app is ended'])
        else if (act > 3) await settle(member, EITHER)
      }
    return EITHER
  },
}

/** In real order, then at random. */
const SCENES = { ...WEEK, ...RECORD_SCENES, ...WAITING_SCENES }

/**
 * Plays what happens to a team in git, each scene in turn and from the start, and counts what is
 * lost, doubled, returned or asked for no reason. `built` holds `git-sync.js`.
 */
export async function playGitScenes(built: string, plan: ScenesPlan): Promise<SceneFindings> {
  const found = nothingYet()
  const scenes = plan.only?.map((name) => [name, SCENES[name]!] as const) ?? Object.entries(SCENES)
  let next = 0
  const random = new Random(plan.seed)
  const play = async () => {
    // The list is played through even if there are enough texts before its end, and goes on at
    // random if there aren't. With two names in `only`, numbers 0 and 1 play those two and number
    // 2 is the first that is picked. Texts are added when a scene ends, so scenes played at once
    // can go beyond the wanted number.
    while (!plan.stop?.aborted && (found.texts < plan.texts || next < scenes.length)) {
      // No await stands between taking the number and picking the scene. So no two players share a
      // number, and for the same plan a number gets the same scene however fast the others are.
      const number = next++
      const [name, scene] = scenes[number] ?? random.pick(scenes)
      await playScene(
        built,
        { name: `${name} (${number})`, scene, seed: plan.seed + number },
        found,
      )
      plan.onProgress?.(found.texts)
    }
  }
  await Promise.all(Array.from({ length: plan.atOnce ?? 1 }, play))
  return found
}

/**
 * Makes new arrays at each call, since playScene pushes into them.
 */
const nothingYet = (): SceneFindings => ({
  texts: 0,
  questions: 0,
  lost: [],
  doubled: [],
  returned: [],
  needless: [],
  apart: [],
})

/** Ends a pull in each way at each of its calls of git. */
export async function playBrokenPulls(
  built: string,
  { atOnce, stop, onProgress }: Pick<ScenesPlan, 'atOnce' | 'stop' | 'onProgress'>,
): Promise<SceneFindings & { pulls: number }> {
  const found = { pulls: 0, ...nothingYet() }
  for (const [way, end] of Object.entries(ENDS)) {
    // Each way to end starts again at the first call, and the next way waits until all players of
    // this one are done.
    let next = 1
    let isOver = false
    const play = async () => {
      while (!isOver && !stop?.aborted) {
        const at = next++
        const name = `${way} at call ${at}`
        const scene = async ({ ana, ben }: Stage) => {
          const plan = `${ben.study()}/plan/plan.md`
          await ben.writePlan(10)
          await ben.sync()
          await ana.takeNotes(ana.sessions()[0]!, 5)
          // Ana never writes in the plan, so the count of her commits to it must not rise when she
          // takes Ben's texts after the broken pull.
          const before = await ana.commitsTo(plan)
          // False stands for a Sync that was over before call `at` came. If a Sync had 12 calls,
          // number 13 would end the search, while 14 and 15, if already begun, are still played to
          // their end.
          if (!(await ana.syncUntil(at, end))) isOver = true
          await settle(ana, NONE)
          if ((await ana.commitsTo(plan)) > before) found.apart.push(`${name}: it counts as Ana's`)
        }
        await playScene(built, { name, scene, seed: at }, found)
        found.pulls++
        onProgress?.(found.pulls)
      }
    }
    await Promise.all(Array.from({ length: atOnce ?? 1 }, play))
  }
  return found
}

/**
 * Problems that it finds are added to `found` under the scene's name. An error in the scene itself
 * goes on to the caller, after the folder is removed.
 */
async function playScene(
  built: string,
  { name, scene, seed }: { name: string; scene: Scene; seed: number },
  found: SceneFindings,
): Promise<void> {
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-git-scene-'))
  const [ledger, random] = [new GitLedger(), new Random(seed)]
  try {
    // Whoever joins later is pushed into this same array, and so is settled and compared below as
    // well.
    const { members, join } = await clones(built, home, ledger, random)
    const [ana, ben] = members as [GitMember, GitMember]
    const clashes = await scene({ ana, ben, random, join })
    const expected = clashes instanceof RegExp ? clashes : NONE
    // One turn isn't enough: Ana syncs before Ben, so what he sends in the first reaches her in
    // the second.
    for (let turn = 0; turn < 3; turn++)
      for (const member of members) {
        const problem = await settle(member, expected)
        if (problem) found.apart.push(`${name}: ${problem}`)
      }
    const trees = await Promise.all(members.map((member) => member.tree()))
    if (new Set(trees).size > 1) found.apart.push(name)

    const counts = members.map((member) => {
      const marks = new Map<string, number>()
      for (const mark of member.marksBelow('studies')) marks.set(mark, (marks.get(mark) ?? 0) + 1)
      return marks
    })
    for (const mark of ledger.written) {
      // The most that one member has, not the sum: one copy with each gives 1 and is fine, two
      // with Ana and none with Ben give 2 and are doubled. A mark that only one of them has isn't
      // lost, but makes their trees differ.
      const times = Math.max(...counts.map((marks) => marks.get(mark) ?? 0))
      const isThere = times > 0
      if (ledger.isGone(mark)) {
        // Recordings may still be there after they are gone by the ledger.
        if (isThere && !ledger.recordings.has(mark)) found.returned.push(`${name}: ${mark}`)
      } else if (!isThere) found.lost.push(`${name}: ${mark}`)
      if (times > 1) found.doubled.push(`${name}: ${mark}`)
    }
    found.texts += ledger.written.size
    found.questions += ledger.questions
    found.needless.push(...ledger.needless.map((what) => `${name}: ${what}`))
  } finally {
    await rm(home, { recursive: true, force: true, maxRetries: 3 })
  }
}

/**
 * Ana's first Sync has to come before Ben's clone, as it fills the empty remote that he starts
 * from.
 */
async function clones(
  built: string,
  home: string,
  ledger: GitLedger,
  random: Random,
): Promise<{ members: GitMember[]; join: Stage['join'] }> {
  const at = (root: string) => repository(root)
  const remote = join(home, 'remote')
  await at(home).git(['init', '-q', '--bare', '-b', 'main', remote])
  const members: GitMember[] = []
  const member = async (name: string) => {
    const root = join(home, name)
    await mkdir(root)
    // With a file URL git sends the objects as it would from a server, instead of linking or
    // copying them.
    await at(home).git(['clone', '-q', `file://${remote}`, root])
    // The first clone has no commit to check out, so HEAD is pointed at main by name, whatever
    // branch git is set up to begin with.
    await at(root).git(['symbolic-ref', 'HEAD', 'refs/heads/main'])
    members.push(new GitMember({ name, root, program: 'git', ledger, random, built }))
    return members.at(-1)!
  }
  const ana = await member('Ana')
  // Written before the first Sync, because git goes on following a file that was committed before
  // it was ignored.
  await ensureBlock(join(ana.root, '.gitignore'), DERIVED_HEADER, DERIVED_LINES)
  // About a quarter of the scenes keep media in LFS; the others keep it out of git.
  if (random.next() < 0.25) await turnOnLfs(at(ana.root))
  else await ensureBlock(join(ana.root, '.gitignore'), MEDIA_IGNORE_HEADER, MEDIA_PATTERNS)
  await ensureBlock(join(ana.root, '.gitattributes'), MERGE_HEADER, GITATTRIBUTES_LINES)
  await ana.write('.quillmoor/workspace.json', '{ "id": "ws-endurance", "format": 1 }\n')
  await ana.write('studies/onboarding/study.yaml', 'id: study-a000000000\nname: Onboarding\n')
  const plan = '# Plan\n\n## Ana\n\nWhat Ana asks\n\n## Ben\n\nWhat Ben asks\n'
  await ana.write('studies/onboarding/plan/plan.md', plan)
  // Gives the Sessions S00 and S01, which the scenes count on when they take the first one.
  for (const [n, name] of ['kim', 'noor'].entries())
    await ana.takeNotes(await ana.importSession(name, `S0${n}`), 5)
  await ana.sync()
  const joined = async (name: string) => {
    const another = await member(name)
    await another.sync()
    return another
  }
  // Has to be the second member, since playScene takes Ana and Ben by their places.
  await joined('Ben')
  return { members, join: joined }
}
