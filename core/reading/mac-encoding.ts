import { TextDecoder } from 'node:util'

/**
 * What spreadsheets on a Mac write for `ü`, `é` and `’` within and behind words, where Windows has signs that
 * stand in none: `fŸr`, `donÕt`.
 */
const MAC_LETTERS =
  /(?<=[A-Za-z])[\x81-\x84\x86-\x90\x95\x98-\x9f\xd5](?=[a-z])|(?<=[a-z])[\x87\x88\x8a\x8c\x8e-\x90\x9a\x9d\x9f](?![A-Za-z])/g
const WINDOWS_LETTERS = /(?<=[A-Za-z])[\xdf-\xff]|[\xdf-\xff](?=[a-z])/g

/** The text of a plain file that a Mac's spreadsheet wrote in Western Europe's letters, or null. */
export function macTextOrNull(bytes: Uint8Array): string | null {
  const latin1 = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('latin1')
  const countOf = (letters: RegExp) => latin1.match(letters)?.length ?? 0
  return countOf(MAC_LETTERS) > countOf(WINDOWS_LETTERS)
    ? new TextDecoder('macintosh').decode(bytes)
    : null
}
