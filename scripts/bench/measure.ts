import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { cpus, tmpdir } from 'node:os'
import { join } from 'node:path'
import { builtInModules, type OpenOptions, openWorkspace } from '../../core/index'
import type { Workspace } from '../../core/kernel/model/workspace'
import { DATA_ENV } from '../../core/kernel/state-folder'
import { writeReferenceWorkspace } from './reference-workspace'

export type BenchGroup = (bench: Bench) => Promise<void>

export interface MeasureOptions {
  /** Runs of which the middle one counts. */
  times?: number
  /** Runs before those, which fill what the app keeps. */
  warmUps?: number
}

export interface Bench {
  /** Prints how long `work` takes beside what it should; without a target it is a floor. */
  measure(
    name: string,
    targetMs: number | null,
    work: () => unknown,
    options?: MeasureOptions,
  ): Promise<void>
  /** Prints a figure beside the most it should be; without a limit it is there to compare with. */
  compare(
    name: string,
    value: number,
    limit: number | null,
    inWords: (value: number) => string,
  ): void
  /** An empty folder, gone after the run. */
  folder(name: string): Promise<string>
  /** A folder holding the reference Workspace, with other files up to `files` in all. */
  reference(files?: number): Promise<string>
  /** Opens a folder as the app does; closed after the group. */
  open(root: string, options?: OpenOptions): Promise<Workspace>
}

export async function runGroups(groups: Record<string, BenchGroup>): Promise<void> {
  const home = await mkdtemp(join(tmpdir(), 'quillmoor-bench-'))
  process.env[DATA_ENV] = join(home, 'data') // for the programs started here too
  console.log(`${cpus().length} cores, ${cpus()[0]?.model}`)
  let slow = 0
  try {
    for (const [name, group] of Object.entries(groups)) {
      console.log(`\n${name}`)
      slow += await runGroup(home, group)
    }
  } finally {
    await rm(home, { recursive: true, force: true })
  }
  if (slow > 0) {
    console.log(`\n${slow} slower than they should be`)
    process.exitCode = 1
  }
}

async function runGroup(home: string, group: BenchGroup): Promise<number> {
  const opened: Workspace[] = []
  let slow = 0
  const folder = async (name: string) => mkdtemp(join(home, `${name}-`))
  const compare: Bench['compare'] = (name, value, limit, inWords) => {
    const isOver = limit !== null && value > limit
    if (isOver) slow++
    const mark = limit === null ? '·' : isOver ? '✗' : '✓'
    const target = limit === null ? 'floor' : `of ${inWords(limit)}`
    console.log(`  ${mark} ${name.padEnd(56)} ${inWords(value).padStart(8)}  ${target}`)
  }
  await group({
    compare,
    async measure(name, targetMs, work, { times = 5, warmUps = 0 } = {}) {
      for (let run = 0; run < warmUps; run++) await work()
      const spans: number[] = []
      for (let run = 0; run < times; run++) {
        const start = performance.now()
        await work()
        spans.push(performance.now() - start)
      }
      const middle = spans.sort((a, b) => a - b)[Math.floor(times / 2)] ?? 0
      compare(name, middle, targetMs, inWords)
    },
    folder,
    async reference(files) {
      const root = await folder('workspace')
      await writeReferenceWorkspace(root, files)
      return root
    },
    async open(root, options) {
      const workspace = await openWorkspace(root, { modules: builtInModules, ...options })
      opened.push(workspace)
      return workspace
    },
  })
  for (const workspace of opened) await workspace.close()
  return slow
}

/** Prints how long the window would have waited at most while `work` runs. */
export async function longestWait(work: () => Promise<void>): Promise<void> {
  let longest = 0
  let last = performance.now()
  const timer = setInterval(() => {
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
  }, 1)
  await work()
  clearInterval(timer)
  console.log(`    · the longest that anything else waited: ${longest.toFixed(0)} ms`)
}

export const inWords = (ms: number): string =>
  ms >= 1000 ? `${(ms / 1000).toFixed(1)} s` : `${ms.toFixed(ms < 10 ? 1 : 0)} ms`

/** The least that any look at all files costs. */
export async function readEveryFile(root: string): Promise<void> {
  const entries = await readdir(root, { withFileTypes: true })
  await Promise.all(
    entries.map(async (entry) => {
      const path = join(root, entry.name)
      await (entry.isDirectory() ? readEveryFile(path) : readFile(path))
    }),
  )
}
