import { readFileSync } from 'node:fs'
import { mkdtemp, realpath, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { CloudDrive, DRIVE_FOLDERS, type DriveName, filesIn } from './cloud-drive'
import { marksOf, tornFiles } from './look'
import { Random } from './random'
import type { Ledger } from './researcher'
import { setScene } from './scene'
import { Teammate } from './teammate'

export interface TeamPlan {
  drive: DriveName
  seed: number
  rounds: number
  stop?: AbortSignal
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

const OWNERS = ['Ana', 'Ben']
const MOST_SETTLING = 100

/**
 * Two researchers, each with an agent, change one Workspace in a synced drive at
 * random; now and then one is offline, quits, picks what stays of a clash, or undoes
 * something. In the end, everything that anybody wrote has to be with both.
 */
export async function playTeamOnDrive(plan: TeamPlan): Promise<TeamFindings> {
  const home = await realpath(await mkdtemp(join(tmpdir(), 'quillmoor-team-')))
  const random = new Random(plan.seed)
  const ledger: Ledger = { written: new Set(), gone: new Set() }
  const drive = new CloudDrive(plan.drive)
  const people: Teammate[] = []
  for (const [n, name] of OWNERS.entries()) {
    const root = join(home, name, DRIVE_FOLDERS[plan.drive], 'Research')
    drive.add(name, root)
    if (n === 0) await setScene(root)
    drive.sync(name)
    const dataRoot = join(home, name, 'data')
    people.push(await Teammate.start({ number: n + 1, root, dataRoot, random, ledger }))
  }
  const sync = (person: Teammate) => drive.sync(OWNERS[person.number - 1]!)

  const offline = new Map<Teammate, number>()
  for (let round = 0; round < plan.rounds && !plan.stop?.aborted; round++) {
    await Promise.all(people.flatMap((person) => [person.play(), person.agentWorks()]))
    for (const person of people)
      if (random.next() < 0.03)
        await person.restart(async () => {
          await person.agentWorks()
          sync(person)
        })
    for (const person of people) {
      const left = offline.get(person) ?? 0
      if (left > 0) offline.set(person, left - 1)
      else if (random.next() < 0.1) offline.set(person, random.below(15))
      else if (random.next() < 0.6) sync(person)
    }
    plan.onProgress?.(round + 1)
  }

  for (let turn = 0, quiet = 0; quiet < 3 && turn < MOST_SETTLING; turn++) {
    let moved = 0
    for (const person of people) {
      await person.settle()
      moved += sync(person)
    }
    await wait(20)
    quiet = moved === 0 ? quiet + 1 : 0
  }
  for (const person of people) await person.close()

  const found = { copies: drive.copies.size, ...(await compare(people, ledger, drive)) }
  const isFine = Object.values(found).every((each) => !Array.isArray(each) || each.length === 0)
  if (isFine) await rm(home, { recursive: true, force: true })
  else console.log(`Left to look at: ${home}`)
  return found
}

async function compare(people: Teammate[], ledger: Ledger, drive: CloudDrive) {
  const [ana, ben] = people.map(({ root }) => root) as [string, string]
  const lost: string[] = []
  const standing = [...ledger.written].filter((mark) => !ledger.gone.has(mark))
  let doubled = 0
  for (const { number, root } of people) {
    const there = await marksOf(root)
    lost.push(...standing.filter((mark) => !there.has(mark)).map((mark) => `${mark}, ${number}`))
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
    written: ledger.written.size,
    lost,
    doubled,
    torn: [...(await tornFiles(ana)), ...(await tornFiles(ben))],
    differing: files.filter((path) => textOf(ana, path) !== textOf(ben, path)),
    unmerged: files.filter((path) => drive.copies.has(path)),
    failed: people.flatMap(({ problems }) => problems),
  }
}
