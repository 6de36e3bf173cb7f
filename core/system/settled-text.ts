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
export async function readSettledText(
  file: string,
  {
    flag = 'r',
    encoding = 'utf8',
  }: {
    flag?: string | number
    /** Many times faster, for who looks at plain letters and signs only. */
    encoding?: 'utf8' | 'latin1'
  } = {},
): Promise<string> {
  // Decoded at once: a text that is put together from pieces is slow to look at.
  const read = async () => (await readFile(file, { flag })).toString(encoding)
  const found = await quickStat(file)
  const text = found && !found.isFile() ? await read() : await quickText(file, found, encoding)
  if (text || Date.now() - (found?.mtimeMs ?? 0) > JUST_NOW_MS) return text
  await wait(WRITING_MS)
  return read()
}
