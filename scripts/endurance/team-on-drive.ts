import { readFileSync } from 'node:fs'
import { mkdtemp, realpath, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { formatTranscript } from '../../core/sessions/transcript/transcript-file'
import { CloudDrive, DRIVE_FOLDERS, type DriveName, filesIn } from './cloud-drive'
import { marksOf, tornFiles } from './look'
import { Random } from './random'
import { setScene } from './scene'
import { TEXTS, Teammate } from './teammate'
import { Words } from './words'

export interface TeamPlan {
  drive: DriveName
  seed: number
  rounds: number
  onProgress?(round: number): void
}

export interface TeamFindings {
  written: number
  copies: number
  /** What somebody wrote and nobody took away, and isn't there. */
  lost: string[]
  /** How many texts stand twice: two merges at once may put one in different places. */
  doubled: number
  torn: string[]
  /** Files that the two have differently at the end. */
  differing: string[]
  /** Copies that nobody was asked about and nobody merged. */
  unmerged: string[]
  failed: string[]
}

const MOST_SETTLING = 100
const TRANSCRIPT = 'studies/study-1/sessions/s01/transcript.yaml'
const SEGMENTS = Array.from({ length: 30 }, (_, n) => ({
  start: n * 5,
  end: n * 5 + 4,
  speaker: n % 2 ? 'Berta' : null,
  text: `What she said ${n}`,
}))
/** By its lines, a copy is told from another text that has a similar name. */
const PLAN = ['# Plan', '## Aims', '## Questions', '## People', '## Method', '## Dates', ''].join(
  '\n\n',
)

/**
 * Two researchers, each with an agent, change one Workspace in a synced drive at
 * random; now and then one is offline, picks what stays of a clash, or undoes
 * something. In the end, everything that anybody wrote has to be with both.
 */
export async function playTeamOnDrive(plan: TeamPlan): Promise<TeamFindings> {
  const home = await realpath(await mkdtemp(join(tmpdir(), 'quillmoor-team-')))
  const random = new Random(plan.seed)
  const words = new Words()
  const drive = new CloudDrive(plan.drive)
  const people: Teammate[] = []
  for (const name of ['Ana', 'Ben']) {
    const root = join(home, name, DRIVE_FOLDERS[plan.drive], 'Research')
    drive.add(name, root)
    if (people.length === 0) {
      await setScene(root)
      for (const path of TEXTS) await writeFile(join(root, path), PLAN)
      await writeFile(join(root, TRANSCRIPT), formatTranscript('S01', { segments: SEGMENTS }))
    }
    drive.sync(name)
    people.push(
      await Teammate.join({ name, root, dataRoot: join(home, name, 'data'), random, words }),
    )
  }

  const offline = new Map<Teammate, number>()
  for (let round = 0; round < plan.rounds; round++) {
    await Promise.all(people.flatMap((person) => [person.act(), person.letAgentAct()]))
    for (const person of people) {
      const left = offline.get(person) ?? 0
      if (left > 0) offline.set(person, left - 1)
      else if (random.next() < 0.1) offline.set(person, random.below(15))
      else if (random.next() < 0.6) drive.sync(person.name)
    }
    plan.onProgress?.(round + 1)
  }

  for (let turn = 0, quiet = 0; quiet < 3 && turn < MOST_SETTLING; turn++) {
    let moved = 0
    for (const person of people) {
      await person.settle()
      moved += drive.sync(person.name)
    }
    await wait(20)
    quiet = moved === 0 ? quiet + 1 : 0
  }
  for (const person of people) await person.leave()

  const found = { copies: drive.copies.size, ...(await compare(people, words, drive)) }
  const isFine = Object.values(found).every((each) => !Array.isArray(each) || each.length === 0)
  if (isFine) await rm(home, { recursive: true, force: true })
  else console.log(`Left to look at: ${home}`)
  return found
}

async function compare(people: Teammate[], words: Words, drive: CloudDrive) {
  const [ana, ben] = people.map(({ root }) => root) as [string, string]
  const lost: string[] = []
  let doubled = 0
  for (const { name, root } of people) {
    const there = await marksOf(root)
    lost.push(
      ...words.standing.filter((mark) => !there.has(mark)).map((mark) => `${mark}, ${name}`),
    )
    doubled += [...there.values()].filter((times) => times > 1).length
  }
  const files = [...new Set([...filesIn(ana), ...filesIn(ben)])].filter(
    (path) => !path.startsWith('.quillmoor/'),
  )
  const textOf = (root: string, path: string) => {
    try {
      return readFileSync(join(root, path), 'utf8')
    } catch {
      return null
    }
  }
  return {
    written: words.count,
    lost,
    doubled,
    torn: await tornFiles(dirname(dirname(ana))),
    differing: files.filter((path) => textOf(ana, path) !== textOf(ben, path)),
    unmerged: files.filter((path) => drive.copies.has(path)),
    failed: people.flatMap(({ problems }) => problems),
  }
}
