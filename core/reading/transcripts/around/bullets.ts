import { withoutMarks } from '../lines/marks'
import { takingTurns } from '../lines/named-line'
import { withSaidColons } from '../lines/said-colons'
import { mayBeName } from '../lines/turn'
import { asAside } from './asides'

/** `- Ana: words`, `• Ana – words`; the mark of what is bold may stand behind it. */
const BULLET = /^\s*[-–—⁃•‣◦▪●*]\s+(?=\S)/
/** Behind it, maybe a time, a name and its sign, even if a finger slipped. */
const NAMED = /^(?:[[(]?\d[\d:.]*[\])]?\s+)?([^:：;?!]{1,60}?)\s*(?:[:：;]|\s[-–—]\s|\t)/u

const FEWEST = 4
const MOST = 0.6

/**
 * Lines without the bullets before each turn, where those who speak have one. What has none stands above the talk, or
 * goes on with an answer.
 */
export function withoutBullets(lines: readonly string[]): readonly string[] {
  const found = lines.flatMap((line, index) => {
    const [bullet = ''] = BULLET.exec(line) ?? []
    const name = bullet && NAMED.exec(withoutMarks(line.slice(bullet.length)))?.[1]
    return bullet ? [{ index, name: name && mayBeName(name) ? name : null }] : []
  })
  const named = found.filter(({ name }) => name)
  const again = takingTurns(named.map(({ name }) => name))
  if (named.length < FEWEST || again.size < 2 || named.length < MOST * found.length) return lines
  const turns = new Set(named.map(({ index }) => index))
  const [first = 0] = turns
  return lines.map((line, index) => {
    if (turns.has(index)) return line.replace(BULLET, '')
    return index < first ? asAside(withoutMarks(line)) : withSaidColons(line)
  })
}
