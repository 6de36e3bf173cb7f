/**
 * Work that grows by the square of what it is given takes far longer than this at the sizes of the
 * tests; all else takes a second at most.
 */
export const LONG_MS = 20_000

/** Milliseconds of processor time: what others do on this machine doesn't count. */
export async function cpuTime(work: () => unknown): Promise<number> {
  const before = process.cpuUsage()
  await work()
  const { user, system } = process.cpuUsage(before)
  return (user + system) / 1000
}
