import { BULLET_SIGNS } from '../../../base/bullet-signs'
import type { PrintedLine } from './printed-lines'

const MARK = new RegExp(`^(?:[·${BULLET_SIGNS}]|(?:\\d{1,3}|\\p{L})[.)])$`, 'u')
/** Of the text's size: no mark stands further from its item. */
const BESIDE = 2.5
const SAME_HEIGHT = 0.3

/** Some programs draw the marks of lists behind all else on the page: each goes to the line that it stands before. */
export function withMarks(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  const marks = lines.filter(({ text }) => MARK.test(text))
  if (marks.length === 0) return lines
  const others = lines.filter(({ text }) => !MARK.test(text))
  const placed = new Map<PrintedLine, PrintedLine>()
  for (const mark of marks) {
    const item = others.find(
      ({ x, y, told }) =>
        told?.cell?.id === mark.told?.cell?.id &&
        Math.abs(y - mark.y) < SAME_HEIGHT * mark.size &&
        x >= mark.end &&
        x - mark.end < BESIDE * mark.size,
    )
    if (item) placed.set(item, mark).set(mark, mark)
  }
  return lines
    .filter((line) => placed.get(line) !== line)
    .map((line) => {
      const mark = placed.get(line)
      return mark ? { ...line, x: mark.x, text: `${mark.text} ${line.text}` } : line
    })
}
