import { readFile, stat } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'

const JUST_NOW_MS = 1000
const WRITING_MS = 25

/**
 * A file's text. Most programs empty a file before they write it, and who reads
 * in between would take an agent's small mend for the loss of everything: a
 * file that became empty just now is read once more.
 */
export async function readSettledText(file: string, flag: string | number = 'r'): Promise<string> {
  const text = await readFile(file, { encoding: 'utf8', flag })
  if (text || Date.now() - (await stat(file)).mtimeMs > JUST_NOW_MS) return text
  await wait(WRITING_MS)
  return readFile(file, { encoding: 'utf8', flag })
}
