import { BULLET_SIGNS } from '../../../base/bullet-signs'
import { raised } from '../markdown-text'
import type { PdfItem } from './drawn/pdf-item'
import type { PrintedLine } from './printed-lines'

const MARK = new RegExp(`^(?:[·${BULLET_SIGNS}]|(?:\\d{1,3}|\\p{L})[.)]|\\.\\d{1,3})$`, 'u')
/** Of the text's size: no mark stands further from its item. Web pages leave as much beside small letters, too. */
const BESIDE = 4
/** Beside Arabic or Hebrew, a number may touch it. */
const TOUCHING = 0.1
const SAME_HEIGHT = 0.3

/** Whether the mark of an item that stands elsewhere was drawn behind a line, as the first one is behind a page's last. */
export const isMarkBefore = (item: PdfItem, line: readonly PdfItem[]): boolean =>
  MARK.test(item.text.trim()) &&
  line.every(({ text, x }) => !text.trim() || x - item.x - item.width > BESIDE * item.size)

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
        x > mark.end - TOUCHING * mark.size &&
        x - mark.end < BESIDE * mark.size,
    )
    if (item) placed.set(item, mark).set(mark, mark)
  }
  return lines
    .filter((line) => placed.get(line) !== line)
    .map((line) => {
      const mark = placed.get(line)
      if (!mark) return line
      // Where the line is read from the right, the full stop stands on the left.
      const written = mark.text.replace(/^\.(\d+)/, '$1.')
      return { ...line, x: mark.x, text: `${written} ${line.text}` }
    })
}

/**
 * Of the text's size: a footnote's mark is smaller, and stands no further below the line that had no room for it, also
 * where lines are twice as high.
 */
const NOTE_MARK = 0.85
const BELOW = 1.7
/** In letters: the columns of a page may be as narrow. */
const FULL = 15

const isBelow = (line: PrintedLine, above: PrintedLine): boolean =>
  above.y > line.y &&
  above.y - line.y < BELOW * above.size &&
  Math.abs(above.x - line.x) < 3 * above.size

/** In a widely set text, or the next column, as far as the file tells. */
const isInSamePart = (line: PrintedLine, above: PrintedLine): boolean =>
  Boolean(line.told) && line.told!.id === above.told?.id

/** The mark of a footnote may stand alone where its sentence fills the line above: it belongs behind that. */
export function withNoteMarks(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  const isMark = (line: PrintedLine, above: PrintedLine | undefined, next?: PrintedLine) =>
    /^\d{1,2}$/.test(line.text) &&
    above !== undefined &&
    line.size < NOTE_MARK * above.size &&
    (isBelow(line, above) || isInSamePart(line, above)) &&
    above.end - above.x > FULL * above.size &&
    /[\p{L}.!?。！？」』”"।؟۔)»]$/u.test(above.text) &&
    (next === undefined || line.y - next.y > above.size / 2)
  const marks = new Set(lines.filter((line, at) => isMark(line, lines[at - 1], lines[at + 1])))
  const whole = lines.flatMap((line, at) => {
    const mark = lines[at + 1]
    if (marks.has(line)) return []
    return mark && marks.has(mark) ? { ...line, text: line.text + raised(mark.text) } : line
  })
  return withFirstMarks(whole)
}

const FIRST_MARK = /^([⁰¹²³⁴-⁹]+) (?=\S)/

/** Or the next line goes on behind it. */
function withFirstMarks(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  const markOf = (line: PrintedLine | undefined, above: PrintedLine | undefined): string =>
    line?.told && line.told.id === above?.told?.id ? (FIRST_MARK.exec(line.text)?.[1] ?? '') : ''
  return lines.map((line, at) => {
    const text = markOf(line, lines[at - 1]) ? line.text.replace(FIRST_MARK, '') : line.text
    const mark = markOf(lines[at + 1], line)
    return text === line.text && !mark ? line : { ...line, text: text + mark }
  })
}
