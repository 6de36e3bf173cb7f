import { TextDecoder } from 'node:util'

/** Trailing bytes of the pairs that Windows added, behind the earlier and the later leading ones. */
const TRAILS = { early: '41-5a 61-7a 81-fe', late: '41-5a 61-7a 81-a0' }
const LAST_EARLY = 0xa0

const bytesIn = (ranges: string): number[] =>
  ranges.split(' ').flatMap((range) => {
    const [first = 0, last = 0] = range.split('-').map((byte) => Number.parseInt(byte, 16))
    return Array.from({ length: last - first + 1 }, (_, at) => first + at)
  })

let added: Map<number, string> | null = null

/** By their two bytes: in the order of all syllables, without those that the runtime's decoder knows. */
function addedSyllables(decoder: TextDecoder): Map<number, string> {
  const known = new Set<string>()
  for (let lead = 0xb0; lead <= 0xc8; lead++)
    for (let trail = 0xa1; trail <= 0xfe; trail++)
      known.add(decoder.decode(Uint8Array.of(lead, trail)))
  const others: string[] = []
  for (let code = 0xac00; code <= 0xd7a3; code++)
    if (!known.has(String.fromCharCode(code))) others.push(String.fromCharCode(code))
  const [early, late] = [bytesIn(TRAILS.early), bytesIn(TRAILS.late)]
  const found = new Map<number, string>()
  for (let lead = 0x81; found.size < others.length; lead++)
    for (const trail of lead > LAST_EARLY ? late : early)
      if (found.size < others.length) found.set((lead << 8) | trail, others[found.size]!)
  return found
}

/** Windows writes all 11,172 syllables of Korean. The runtime's decoder has 2,350, and loses the first of "똠양꿍". */
export function koreanText(bytes: Uint8Array): string {
  const decoder = new TextDecoder('euc-kr')
  added ??= addedSyllables(decoder)
  let text = ''
  let begun = 0
  for (let at = 0; at < bytes.length; at++) {
    if (bytes[at]! < 0x80) continue
    const syllable = added.get((bytes[at]! << 8) | (bytes[at + 1] ?? 0))
    if (syllable) {
      text += decoder.decode(bytes.subarray(begun, at)) + syllable
      begun = at + 2
    }
    at++
  }
  return text + decoder.decode(bytes.subarray(begun))
}
