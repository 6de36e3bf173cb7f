import { stat } from 'node:fs/promises'
import { homedir, tmpdir } from 'node:os'
import { dirname } from 'node:path'

/** The tops of disks that may sleep, or be away: they answer late, or never. */
const far = new Set<string>()

export function isFar(path: string): boolean {
  for (const top of far) if (path.startsWith(top)) return true
  return false
}

/** Node looks at disks in four threads: a drive that doesn't answer must leave some to the others. */
const AT_ONCE = 2
let underWay = 0
const queue: (() => void)[] = []

/** Does a step on a far disk when it is its turn. */
export async function inFarTurn<T>(step: () => Promise<T>): Promise<T> {
  if (underWay >= AT_ONCE) await new Promise<void>((turn) => queue.push(turn))
  else underWay++
  try {
    return await step()
  } finally {
    const next = queue.shift()
    if (next) next()
    else underWay--
  }
}

const diskOf = (path: string): Promise<number | null> =>
  stat(path).then(
    ({ dev }) => dev,
    () => null,
  )

/**
 * Finds out whether a folder lies on the researcher's own disk. Asked before anything else is
 * asked of the folder, and far until there is an answer.
 */
export async function lookForDisk(folder: string): Promise<void> {
  if (isFar(folder)) return
  far.add(folder)
  const disk = await diskOf(folder)
  const own = await Promise.all([homedir(), tmpdir()].map(diskOf))
  if (disk === null || own.includes(disk)) {
    far.delete(folder)
    return
  }
  let top = folder
  while (dirname(top) !== top && (await diskOf(dirname(top))) === disk) top = dirname(top)
  far.add(top)
}
