import { setTimeout as wait } from 'node:timers/promises'
import { quickStat } from './quick-stat'
import { contentOf, readFile } from './read-file'

const JUST_NOW_MS = 1000
const WRITING_MS = 25

/**
 * A file's text. Most programs empty a file before they write it, and who reads
 * in between would take an agent's small mend for the loss of everything: a
 * file that became empty just now is read once more.
 */
export const readSettledText = async (file: string, looks?: number): Promise<string> =>
  // Decoded at once: a text that is put together from pieces is slow to look at.
  (await readSettledBytes(file, looks)).toString()

/**
 * The same for who looks for a few signs in a large file, which takes less time than its text.
 * `looks`: how often an empty one is read again.
 */
export async function readSettledBytes(file: string, looks = 1): Promise<Buffer> {
  const found = await quickStat(file)
  let content = await contentOf(file, found)
  if (Date.now() - (found?.mtimeMs ?? 0) > JUST_NOW_MS) return content
  for (let look = 0; look < looks && content.length === 0; look++) {
    await wait(WRITING_MS)
    content = await readFile(file)
  }
  return content
}
