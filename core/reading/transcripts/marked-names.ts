import { speaking } from './loose-turns'
import { withSaidColons } from './plain-signs'
import { AHEAD, ANYBODY, mayBeName, usualTurns } from './turn'

/** Stands around what is bold where a paragraph begins, and around a heading. Nobody writes that. */
export const MARKS = { bold: '\ue002', heading: '\ue003' }

const ANY_MARK = new RegExp(`[${MARKS.bold}${MARKS.heading}]`, 'g')
const MARKED = new RegExp(
  `^(${AHEAD}?)${ANY_MARK.source}(${ANYBODY})${ANY_MARK.source}(?:\\s*[-–—]\\s)?\\s*(.*)$`,
  'su',
)
/** Of all lines: answers have several paragraphs. */
const SHARE = 1 / 5

/** Lines in which names in bold, or as headings, have a colon where they tell who speaks. */
export function withMarkedNames(
  lines: readonly string[],
  speakers: Set<string>,
): readonly string[] {
  const found = lines.flatMap((line, index) => {
    const [, time = '', name = '', words = ''] = MARKED.exec(line) ?? []
    return mayBeName(name) && !/[:：]$/.test(name) ? [{ index, time, name, words }] : []
  })
  const plain = lines.map((line) =>
    line.startsWith(MARKS.heading) ? '' : line.replace(ANY_MARK, ''),
  )
  const turns = speaking(found, plain)
  const filled = lines.filter(Boolean).length
  if (turns.length < SHARE * filled || turns.length <= usualTurns(plain).size) return plain
  const changed = plain.map(withSaidColons)
  for (const { index, time, name, words } of turns) {
    speakers.add(name)
    changed[index] = `${time}${name}: ${words}`.trim()
  }
  return changed
}
