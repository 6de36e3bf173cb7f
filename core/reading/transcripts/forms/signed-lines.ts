import { takingTurns } from '../lines/named-line'
import { withSaidColons } from '../lines/said-colons'
import { mayBeName } from '../lines/turn'
import { looksLikeName } from '../names/name-shapes'

/** `words (Ana)`, `words [Ana]`, `words – Ana`. In small letters stand sounds. */
const SIGNED = /^(.*\S)\s+(?:\(([^()]{1,40})\)|\[([^[\]]{1,40})\])$/su
const FEWEST = 4
/** Of all paragraphs: some answers have several, and the last is signed. */
const MOST = 0.6

/** Lines with their names before them, where everybody's stands behind what they say. */
export function withSignaturesFirst(
  lines: readonly string[],
  speakers: Set<string>,
): readonly string[] {
  const found = lines.flatMap((line, index) => {
    const [, words = '', inRound, inSquare] = SIGNED.exec(line) ?? []
    const name = inRound ?? inSquare ?? ''
    return name && mayBeName(name) && looksLikeName(name) && !/^\p{Ll}/u.test(name)
      ? [{ index, words, name }]
      : []
  })
  const again = takingTurns(found.map(({ name }) => name))
  const signed = found.filter(({ name }) => again.has(name))
  const areTurns = signed.filter(({ name }, at) => name !== signed[at - 1]?.name).length
  const areMost = signed.length >= MOST * lines.filter(Boolean).length
  if (again.size < 2 || signed.length < FEWEST || !areMost || areTurns * 2 < signed.length)
    return lines
  const changed = lines.map(withSaidColons)
  let begun = 0
  for (const { index, words, name } of signed) {
    speakers.add(name)
    changed[index] = withSaidColons(words)
    const first = lines.findIndex((line, at) => at >= begun && line)
    changed[first] = `${name}: ${changed[first]}`
    begun = index + 1
  }
  return changed
}
