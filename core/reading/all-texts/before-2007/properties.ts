import type { FoundTexts } from '../found-texts'

const PLACE = 'in the properties'

/** By their numbers: title, subject, keywords and comment; in the second set category, manager, company. */
const WRITTEN = { first: new Set([2, 3, 5, 6]), second: new Set([2, 14, 15]) }
const AUTHORS = new Set([4, 8])

const NARROW = 0x1e
const WIDE = 0x1f

/** Who wrote a document, and what it is called. */
export function addOldProperties(found: FoundTexts, set: Buffer, which: 'first' | 'second'): void {
  const begin = set.readUInt32LE(44)
  const count = Math.min(set.readUInt32LE(begin + 4), 100)
  for (let n = 0; n < count; n++) {
    const id = set.readUInt32LE(begin + 8 + 8 * n)
    const at = begin + set.readUInt32LE(begin + 12 + 8 * n)
    const type = set.readUInt32LE(at)
    if (type !== NARROW && type !== WIDE) continue
    const bytes = set.subarray(at + 8, at + 8 + set.readUInt32LE(at + 4) * (type === WIDE ? 2 : 1))
    const text = (type === WIDE ? bytes.toString('utf16le') : readable(bytes)).replace(/\0.*$/s, '')
    if (which === 'first' && AUTHORS.has(id)) found.addAuthor(PLACE, text)
    else if (WRITTEN[which].has(id)) found.add(PLACE, text)
  }
}

const readable = (bytes: Buffer): string => {
  const text = bytes.toString()
  return text.includes('\ufffd') ? bytes.toString('latin1') : text
}
