import { openFile, readFile } from '../../../system/read-file'
import { utf8OrNull } from '../../../system/text-file'
import { lfsStore } from '../lfs-content'
import type { Repository } from '../repository'

// Texts that git shows no lines of: in two bytes a letter, kept by git LFS, or because a file that
// came with the repository says so.

/** So much tells whether a file is text, as git itself looks for it. */
export const LOOKED_AT = 8000

/** A table from Excel may hold its umlauts in one byte each. */
export const textOfTable = (bytes: Buffer): string => utf8OrNull(bytes) ?? bytes.toString('latin1')

type Wide = 'little' | 'big'

/** Text in two bytes a letter says so at its start, or has a zero in every second place. */
function wideIn(start: Buffer): Wide | null {
  if (start[0] === 0xff && start[1] === 0xfe) return 'little'
  if (start[0] === 0xfe && start[1] === 0xff) return 'big'
  const zeros = [0, 0]
  for (const [at, byte] of start.entries()) if (byte === 0) zeros[at % 2]!++
  const [first = 0, second = 0] = zeros
  const most = start.length / 8
  if (first > most && second === 0) return 'big'
  return second > most && first === 0 ? 'little' : null
}

/** Whatever its name ends in. */
export const isText = (start: Buffer): boolean => !start.includes(0) || wideIn(start) !== null

export function linesIn(bytes: Buffer): string[] {
  const wide = wideIn(bytes.subarray(0, LOOKED_AT))
  if (!wide) return textOfTable(bytes).split('\n')
  const whole = Buffer.from(bytes.subarray(0, bytes.length - (bytes.length % 2)))
  return (wide === 'big' ? whole.swap16() : whole).toString('utf16le').split('\n')
}

export async function startOfFile(file: string): Promise<Buffer | null> {
  const opened = await openFile(file).catch(() => null)
  if (!opened) return null
  try {
    const { buffer, bytesRead } = await opened.file.read(Buffer.alloc(LOOKED_AT), 0, LOOKED_AT, 0)
    return buffer.subarray(0, bytesRead)
  } finally {
    await opened.file.close()
  }
}

/** What git LFS would send for a file, if that is text; recordings are only looked at. */
export async function textInLfs(repo: Repository, content: string): Promise<Buffer | null> {
  const file = (await lfsStore(repo))?.(content)
  if (!file) return null
  const start = await startOfFile(file)
  return start && isText(start) ? readFile(file) : null
}
