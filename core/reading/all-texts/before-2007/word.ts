import { fieldWords } from '../attribute-texts'
import type { FoundTexts } from '../found-texts'

/** Where the sizes of a letter's texts stand, in their order. */
const TEXTS: [offset: number, place: string][] = [
  [0x4c, 'in the text'],
  [0x50, 'in the footnotes'],
  [0x54, 'in the header'],
  [0x58, 'in the text'],
  [0x5c, 'in the comments'],
  [0x60, 'in the footnotes'],
  [0x64, 'in the text boxes'],
  [0x68, 'in the text boxes'],
]
/** Where lists stand in the other stream: each its place there, then its length. */
const PIECES = 0x1a2
/** Who wrote comments or changed the text; the latter's names begin behind their number. */
const AUTHORS: [list: number, begin: number, place: string][] = [
  [0x1ba, 0, 'in the comments'],
  [0x232, 6, 'in the text'],
]
const HEAD_SIZE = 0x23a

/** One byte a letter, from half the place that is given. */
const NARROW = 0x40000000

/** What a field is made from. */
const FIELD = /(?<=\x13)[^\x13-\x15]+/g

/** What ends a paragraph, a cell or a field; a note's own sign does, too. */
const ENDS = /[\0-\x08\x0a-\x1d]+/

/** The texts of a Word file from before 2007: `streamOf` gives those that its own refers to. */
export function addOldWord(
  found: FoundTexts,
  letter: Buffer,
  streamOf: (name: string) => Buffer | undefined,
): void {
  if (letter.length < HEAD_SIZE) return
  const tables = streamOf(letter.readUInt16LE(0x0a) & 0x0200 ? '1Table' : '0Table')
  if (!tables) return
  const listAt = (offset: number) => {
    const begin = letter.readUInt32LE(offset)
    return tables.subarray(begin, begin + letter.readUInt32LE(offset + 4))
  }
  const text = textOfPieces(letter, listAt(PIECES))
  let at = 0
  for (const [offset, place] of TEXTS) {
    const end = at + letter.readUInt32LE(offset)
    const lines = text.slice(at, end).replace(FIELD, fieldWords).split(ENDS)
    for (const line of lines) found.add(place, line.replace(/\x1e/g, '-'))
    at = end
  }
  for (const [offset, begin, place] of AUTHORS)
    for (const name of namesIn(listAt(offset).subarray(begin))) found.addAuthor(place, name)
}

/** Each behind the number of its letters. */
function namesIn(list: Buffer): string[] {
  const names: string[] = []
  for (let at = 0; at + 2 <= list.length; ) {
    const end = at + 2 + 2 * list.readUInt16LE(at)
    names.push(list.toString('utf16le', at + 2, end))
    at = end
  }
  return names
}

function textOfPieces(letter: Buffer, list: Buffer): string {
  let at = 0
  // Formats of some pieces come first.
  while (list[at] === 1) at += 3 + list.readUInt16LE(at + 1)
  if (list[at] !== 2) return ''
  const pieces = list.subarray(at + 5, at + 5 + list.readUInt32LE(at + 1))
  const count = Math.floor((pieces.length - 4) / 12)
  let text = ''
  for (let n = 0; n < count; n++) {
    const length = pieces.readUInt32LE(4 * n + 4) - pieces.readUInt32LE(4 * n)
    const place = pieces.readUInt32LE(4 * (count + 1) + 8 * n + 2)
    const start = place & NARROW ? (place & ~NARROW) / 2 : place
    text +=
      place & NARROW
        ? letter.toString('latin1', start, start + length)
        : letter.toString('utf16le', start, start + 2 * length)
  }
  return text
}
