import type { Stats } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'
import { quickStat, quickText } from './quick-stat'

const JUST_NOW_MS = 1000
const WRITING_MS = 25

/**
 * A file's text. Most programs empty a file before they write it, and who reads
 * in between would take an agent's small mend for the loss of everything: a
 * file that became empty just now is read once more.
 */
export function readSettledText(
  file: string,
  { flag = 'r' }: { flag?: string | number } = {},
): Promise<string> {
  // Decoded at once: a text that is put together from pieces is slow to look at.
  const read = async () => (await readFile(file, { flag })).toString()
  return settled(file, read, (found) =>
    found && !found.isFile() ? read() : quickText(file, found),
  )
}

/** The same for who looks for a few signs in a large file, which takes less time than its text. */
export const readSettledBytes = (file: string): Promise<Buffer> =>
  settled(file, () => readFile(file))

async function settled<Content extends { length: number }>(
  file: string,
  read: () => Promise<Content>,
  readFirst: (found: Stats | null) => Promise<Content> = read,
): Promise<Content> {
  const found = await quickStat(file)
  const content = await readFirst(found)
  if (content.length > 0 || Date.now() - (found?.mtimeMs ?? 0) > JUST_NOW_MS) return content
  await wait(WRITING_MS)
  return read()
}
