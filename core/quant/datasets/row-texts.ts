import { writeFile } from 'node:fs/promises'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { readFile } from '../../system/read-file'

/**
 * A text for each respondent, in a file: a large survey's answers would hold up
 * the window for a second as a message from the process that read them.
 */
export interface RowTexts {
  file: string
  /** The byte where each text ends. */
  ends: Uint32Array
}

export async function writeRowTexts(file: string, texts: readonly string[]): Promise<RowTexts> {
  const ends = new Uint32Array(texts.length)
  let end = 0
  for (const [row, text] of texts.entries()) {
    end += Buffer.byteLength(text)
    ends[row] = end
  }
  await writeFile(file, texts.join(''))
  return { file, ends }
}

/** After so many the window gets its turn. */
const ROWS_A_TURN = 10_000

/** The texts one after another, each behind its id. */
export async function joinRowTexts(
  ids: readonly string[],
  { file, ends }: RowTexts,
  { head = '', between = '', tail = '' },
): Promise<Uint8Array> {
  const texts = await readFile(file)
  const around = Buffer.byteLength(head + tail)
  const before = ids.reduce((size, id) => size + between.length + id.length, 0)
  const joined = Buffer.allocUnsafe(around + before + texts.length)
  let at = joined.write(head)
  for (const [row, id] of ids.entries()) {
    if (row % ROWS_A_TURN === ROWS_A_TURN - 1) await nextTurn()
    at += joined.write(row > 0 ? between + id : id, at, 'latin1')
    at += texts.copy(joined, at, ends[row - 1] ?? 0, ends[row])
  }
  at += joined.write(tail, at)
  return joined.subarray(0, at)
}
