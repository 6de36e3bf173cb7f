import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { Outcome } from './journal'
import { marksOf, tornFiles, tornVersions } from './look'
import { Random } from './random'
import { setScene } from './scene'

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
  const running: ChildProcess[] = []
  const torn = new Set<string>()
  const ended: string[] = []
  let changes = 0
  let kills = 0

  async function start(): Promise<void> {
    const journal = join(home, `journal-${journals.length}`)
    journals.push(journal)
    const own = [`${journals.length}`, `${plan.seed + journals.length}`]
    await writeFile(journal, '')
    const child = fork(program, [root, data, journal, ...own])
    await once(child, 'message')
    child.on('message', () => {
      changes++
    })
    running.push(child)
    child.on('exit', (code) => {
      if (!code) return
      ended.push(`Program ${own[0]} ended by itself`)
      running.splice(running.indexOf(child), 1)
    })
  }

  async function kill(): Promise<void> {
    const [child] = running.splice(random.below(running.length), 1)
    const exit = once(child!, 'exit')
    child!.kill('SIGKILL')
    await exit
    kills++
    for (const file of await tornFiles(root)) torn.add(`${file}, after ${kills} kills`)
  }

  await setScene(root)
  while ((changes < plan.changes || kills < plan.kills) && !plan.stop?.aborted) {
    const wanted = 2 + random.below(5)
    await Promise.all(Array.from({ length: Math.max(0, wanted - running.length) }, start))
    await wait(random.below(100))
    if (kills * plan.changes <= changes * plan.kills && kills < plan.kills) await kill()
    plan.onProgress?.(changes, kills)
  }
  for (const child of running) child.send('end')
  await Promise.all(running.map((child) => child.exitCode ?? once(child, 'exit')))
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
    failed: [...failed, ...ended],
  }
  const isFine = Object.values(findings).every((each) => !Array.isArray(each) || each.length === 0)
  if (isFine) await rm(home, { recursive: true, force: true })
  else console.log(`Left to look at: ${home}`)
  return findings
}
