import type { ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { Outcome } from './journal'
import { marksOf, tornFiles, tornVersions } from './look'
import { Random } from './random'
import { setScene } from './scene'
import { endProgram, LONGEST_WAIT_MS, lastWords, startProgram } from './started-program'

/** After so many, each further start would only tell the same. */
const MOST_CRASHES = 20

export interface Plan {
  seed: number
  changes: number
  kills: number
  /** Ends the run before its time. */
  stop?: AbortSignal
  onProgress?(changes: number, kills: number): void
}

export interface Findings {
  changes: number
  kills: number
  /** What somebody wrote and nobody took back, and isn't there. */
  lost: string[]
  /** What was undone, or reported as failed, and is there all the same. */
  left: string[]
  /** What somebody deleted and nobody put back, and is there again. */
  back: string[]
  /** What is there more than once. */
  doubled: string[]
  torn: string[]
  /** Changes that failed though nothing spoke against them. */
  failed: string[]
}

/**
 * Two to six programs change the same few files at random, and some are killed
 * in between. `program` is the built `program.ts`.
 */
export async function playManyPrograms(program: string, plan: Plan): Promise<Findings> {
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-endurance-'))
  const root = join(home, 'workspace')
  const data = join(home, 'data')
  const random = new Random(plan.seed)
  const journals: string[] = []
  const running = new Map<ChildProcess, number>()
  const torn = new Set<string>()
  const crashes: string[] = []
  let changes = 0
  let kills = 0
  let lastChange = Date.now()

  const tellCrash = (problem: unknown) => void crashes.push(`${problem}`)

  async function start(): Promise<void> {
    const journal = join(home, `journal-${journals.length}`)
    journals.push(journal)
    const number = journals.length
    await writeFile(journal, '')
    const place = { root, data, journal, number, seed: plan.seed + number }
    const child = await startProgram(program, place)
    running.set(child, number)
    child.on('message', () => {
      changes++
      lastChange = Date.now()
    })
    child.on('exit', (code) => {
      // Whoever is killed was taken out before.
      if (running.delete(child) && code !== 0)
        tellCrash(`Program ${number} ended by itself: ${lastWords(journal)}`)
    })
  }

  async function kill(): Promise<void> {
    if (running.size === 0) return
    const child = random.pick([...running.keys()])
    running.delete(child)
    const exit = once(child, 'exit')
    child.kill('SIGKILL')
    await exit
    kills++
    for (const file of await tornFiles(root)) torn.add(`${file}, after ${kills} kills`)
  }

  await setScene(root)
  const isOver = () => changes >= plan.changes && kills >= plan.kills
  const isStuck = () => crashes.length >= MOST_CRASHES || Date.now() - lastChange > LONGEST_WAIT_MS
  while (!isOver() && !isStuck() && !plan.stop?.aborted) {
    const missing = Math.max(0, 2 + random.below(5) - running.size)
    await Promise.all(Array.from({ length: missing }, () => start().catch(tellCrash)))
    await wait(random.below(100))
    if (kills * plan.changes <= changes * plan.kills && kills < plan.kills) await kill()
    plan.onProgress?.(changes, kills)
  }
  const ending = [...running].map(([child, number]) =>
    endProgram(child, number).catch((problem) => {
      running.delete(child) // or it would be told once more
      tellCrash(problem)
    }),
  )
  await Promise.all(ending)
  for (const file of [...(await tornFiles(root)), ...(await tornVersions(data))]) torn.add(file)

  const { present, absent, deleted, failed } = new Outcome(journals)
  const there = await marksOf(root)
  const findings = {
    changes,
    kills,
    lost: present.filter((mark) => !there.has(mark)),
    left: absent.filter((mark) => there.has(mark)),
    back: deleted.filter((mark) => there.has(mark)),
    doubled: [...there].flatMap(([mark, times]) => (times > 1 ? mark : [])),
    torn: [...torn],
    failed: [...failed, ...crashes],
  }
  const isFine = Object.values(findings).every((each) => !Array.isArray(each) || each.length === 0)
  if (isFine) await rm(home, { recursive: true, force: true })
  else console.log(`Left to look at: ${home}`)
  return findings
}
