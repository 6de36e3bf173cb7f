/*
 * Cuts a workbook's stream into records and adds the texts of those kinds that hold some: shared
 * texts, numbers, headers, sheet names and comments. The records are listed first, because a text
 * may go on in the one after it. A length that points beyond its record can throw a RangeError,
 * which `addCompoundTexts` catches; what was added before that stays.
 */
import type { FoundTexts } from '../found-texts'
import { headerWords } from '../workbook-texts'

export const STRINGS = 0xfc
const GOES_ON = 0x3c
export const NUMBER = 0x203

/** Where a record's text begins, and where that stands; `short` ones have a byte for their length. */
const TEXTS: Record<number, { at: number; place: string; short?: true }> = {
  20: { at: 0, place: 'in the header' },
  21: { at: 0, place: 'in the footer' },
  133: { at: 6, place: 'in the names of its sheets', short: true },
  516: { at: 6, place: 'in the cells' },
  519: { at: 0, place: 'in the cells' },
}
const COMMENT_AUTHOR = 0x1c
const BOX = 0x1b6

interface Part {
  type: number
  data: Buffer
}

/** The texts of a workbook from before 2007. */
export function addOldExcel(found: FoundTexts, workbook: Buffer): void {
  const records = recordsIn(workbook)
  for (const [n, { type, data }] of records.entries()) {
    // The letters of a comment's box stand in the next record, behind a byte that says how wide
    // they are.
    const next = records[n + 1]
    const known = TEXTS[type]
    if (type === STRINGS)
      for (const text of sharedTexts(records, n)) found.add('in the cells', text)
    else if (type === NUMBER && data.length >= 14)
      found.add('in the cells', String(data.readDoubleLE(6)))
    else if (type === COMMENT_AUTHOR) found.addAuthor('in the comments', textAt(data, 8))
    else if (type === BOX && next?.type === GOES_ON)
      found.add('in the comments', lettersIn(next.data.subarray(1), next.data[0]!))
    else if (known) found.add(known.place, headerWords(textAt(data, known.at, known.short)))
  }
}

export function recordsIn(workbook: Buffer): Part[] {
  const records: Part[] = []
  for (let at = 0; at + 4 <= workbook.length; ) {
    // Four bytes of type and length come first, so even an empty record moves on by four.
    // `subarray` cuts a last record that claims too much.
    const end = at + 4 + workbook.readUInt16LE(at + 2)
    records.push({ type: workbook.readUInt16LE(at), data: workbook.subarray(at + 4, end) })
    at = end
  }
  return records
}

/** By the first bit of what stands before them, letters have two bytes or one. */
const lettersIn = (bytes: Buffer, flags: number): string =>
  bytes.toString(flags & 1 ? 'utf16le' : 'latin1')

/**
 * Reads a length, a byte of flags, then the letters. The length counts letters, not bytes: 5 wide
 * ones take 10.
 */
export function textAt(data: Buffer, at: number, isShort = false): string {
  const start = at + (isShort ? 1 : 2)
  if (data.length <= start) return ''
  const length = isShort ? data[at]! : data.readUInt16LE(at)
  const flags = data[start]!
  return lettersIn(data.subarray(start + 1, start + 1 + length * (flags & 1 ? 2 : 1)), flags)
}

/**
 * The list of texts that begins at a record. One that goes on in the next record says there anew how wide
 * its letters are.
 */
export function sharedTexts(all: readonly Part[], begin: number): string[] {
  const end = all.findIndex((each, at) => at > begin && each.type !== GOES_ON)
  const records = all.slice(begin, end < 0 ? undefined : end)
  const texts: string[] = []
  let record = 0
  // Two counts of four bytes each stand before the first text.
  let at = 8
  // Carries a position beyond a record's end over into the next: 12 in a record of 10 bytes
  // becomes 2 in the one after.
  const isLeft = () => {
    while (record < records.length && at >= records[record]!.data.length) {
      at -= records[record]!.data.length
      record++
    }
    return record < records.length
  }
  while (isLeft()) {
    const { data } = records[record]!
    if (at + 3 > data.length) break
    let left = data.readUInt16LE(at)
    let flags = data[at + 2]!
    at += 3
    // The sizes of what follows the letters stand before them. They must be read now, as `flags`
    // may change in a later record.
    const runs = flags & 8 ? data.readUInt16LE(at) : 0
    at += flags & 8 ? 2 : 0
    const more = flags & 4 ? data.readUInt32LE(at) : 0
    at += flags & 4 ? 4 : 0
    let text = ''
    // With 5 letters due and only `Gr` left in a record, 3 remain; the next record's first byte
    // sets their width anew, and `ace` completes `Grace`.
    for (let isFirst = true; left > 0 && record < records.length; isFirst = false) {
      const from = records[record]!.data
      if (!isFirst) flags = from[at++] ?? 0
      const width = flags & 1 ? 2 : 1
      const letters = Math.min(left, Math.floor((from.length - at) / width))
      text += lettersIn(from.subarray(at, at + letters * width), flags)
      left -= letters
      at += letters * width
      if (left > 0) {
        record++
        at = 0
      }
    }
    texts.push(text)
    // Formats and other data behind the letters are skipped; `isLeft` follows if they reach into a
    // later record.
    at += 4 * runs + more
  }
  return texts
}
