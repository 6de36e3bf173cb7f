/*
 * Moves a bracketed remark from the end of a name to the start of what is said, so that one person
 * keeps one name. Counts over all turns decide which remarks move.
 */
import { indexBelow } from '../lines/neighbours'
import { turnsOn } from '../lines/turn'
import { countNames } from '../names/name-shapes'

const REMARK = /\s*[(（][^()（）]+[)）]$/

/** Lines in which `B (laughs): words` is `B: (laughs) words`, where she is called `B` more often. */
export function withRemarksSaid(lines: readonly string[]): readonly string[] {
  const turns = turnsOn(lines).filter((turn) => turn !== null)
  const counts = countNames(turns)
  const remarked = turns.filter(({ name }) => {
    const own = name.replace(REMARK, '')
    // `Ana (Host)` five times beside `Ana` twice stays whole, as 2 > 5 fails; a tie stays too.
    return own !== name && (counts.get(own) ?? 0) > counts.get(name)!
  })
  if (remarked.length === 0) return lines
  const said = [...lines]
  for (const { index, name, at, signAt, hasWords } of remarked) {
    const [remark = ''] = REMARK.exec(name) ?? []
    const end = at + name.length
    const line = lines[index]!
    const [sign, words] = hasWords
      ? [line.slice(end, signAt + 1), line.slice(signAt + 1)]
      : [line.slice(end), '']
    const withRemark = words.replace(/^\s*/, (blanks) => `${blanks}${remark.trim()} `)
    // In `B (laughs): Yes`, `end` is 10 and the remark with its blank 9 long, so `B`, `:` and `
    // (laughs) Yes` are joined.
    said[index] = `${line.slice(0, end - remark.length)}${sign}${hasWords ? withRemark : ''}`
    // `B (laughs) 0:05`, above her words
    const below = indexBelow(index, lines)
    if (!hasWords && below >= 0) said[below] = `${remark.trim()} ${lines[below]}`
  }
  return said
}
