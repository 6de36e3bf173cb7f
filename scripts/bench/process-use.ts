import { readdir, readFile } from 'node:fs/promises'

/** What a program and all that it started have used so far. */
export interface ProcessUse {
  cpuSeconds: number
  /** How often each of their threads was woken. */
  wakeUps: Map<string, number>
}

/** Of a clock tick, which is what Linux counts processor time in. */
const TICK_S = 0.01

const read = (file: string) => readFile(`/proc/${file}`, 'utf8').catch(() => '')

interface Process {
  pid: string
  parent: string
  cpuSeconds: number
}

async function processes(): Promise<Process[]> {
  const pids = (await readdir('/proc')).filter((name) => /^\d+$/.test(name))
  const stats = await Promise.all(pids.map((pid) => read(`${pid}/stat`)))
  return stats.flatMap((stat, at) => {
    // The program's name stands in brackets, and may hold blanks.
    const facts = stat.slice(stat.lastIndexOf(')') + 2).split(' ')
    if (facts.length < 15) return [] // it has just ended
    // Its own time, and that of what it started and has ended.
    const ticks = facts.slice(11, 15).reduce((sum, each) => sum + Number(each), 0)
    return { pid: pids[at]!, parent: facts[1]!, cpuSeconds: ticks * TICK_S }
  })
}

async function usedBy(pid: number): Promise<ProcessUse> {
  const all = await processes()
  const family = all.filter((each) => each.pid === String(pid))
  for (const { pid } of family) family.push(...all.filter(({ parent }) => parent === pid))
  const wakeUps = new Map<string, number>()
  for (const { pid } of family)
    for (const thread of await readdir(`/proc/${pid}/task`).catch(() => [])) {
      const [, count] = /^voluntary_ctxt_switches:\s*(\d+)/m.exec(
        await read(`${pid}/task/${thread}/status`),
      ) ?? [0, 0]
      wakeUps.set(thread, Number(count))
    }
  return { cpuSeconds: family.reduce((sum, each) => sum + each.cpuSeconds, 0), wakeUps }
}

/** What a program, with all that it started, uses while `work` runs. Linux alone tells it. */
export async function usedDuring(
  pid: number,
  work: () => Promise<unknown>,
): Promise<{ cpuSeconds: number; wakeUps: number }> {
  const before = await usedBy(pid)
  await work()
  const after = await usedBy(pid)
  const woken = [...after.wakeUps].map(
    ([thread, count]) => count - (before.wakeUps.get(thread) ?? 0),
  )
  return {
    cpuSeconds: after.cpuSeconds - before.cpuSeconds,
    wakeUps: woken.reduce((sum, each) => sum + each, 0),
  }
}
