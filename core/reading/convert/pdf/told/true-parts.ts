import { gapBelow } from '../blocks/line-spacing'
import { BEGINS_WITH_BULLET } from '../blocks/pdf-block'
import type { PrintedLine } from '../printed-lines'

/** Of the text's size: a heading is larger than the text below it. */
const OTHER_SIZE = 0.15

/** Of all beginnings: some paragraphs do begin in small letters. */
const MOST = 0.2
const ENOUGH = 5

/**
 * The lines without what their file tells wrongly: some programs call each line a paragraph, or all of a page. Then
 * what is seen tells.
 */
export function withTrueParts(
  lines: readonly PrintedLine[],
  bodySize: number,
): readonly PrintedLine[] {
  if (!lines.some(({ told }) => told)) return lines
  const parts = new Map<string, PrintedLine[]>()
  let [beginnings, within] = [0, 0]
  for (const [at, line] of lines.entries()) {
    if (!line.told || line.told.cell) continue
    const part = parts.get(line.told.id)
    if (part) part.push(line)
    else {
      parts.set(line.told.id, [line])
      beginnings++
      if (goesOn(lines[at - 1], line)) within++
    }
  }
  const areLines = within >= ENOUGH && within > MOST * beginnings
  const isFalse = (part: readonly PrintedLine[]) => {
    // A sentence may go on with a dash, as a title may.
    const areItems = part.filter(({ text }) => DASH.test(text)).length > 1
    return (
      areLines ||
      part.some(({ text, size, told }, at) => {
        const isItem = BEGINS_WITH_BULLET.test(text) && (areItems || !DASH.test(text))
        const isOther = at > 0 && Math.abs(size - part[at - 1]!.size) > OTHER_SIZE * bodySize
        return isOther || (at > 0 && isItem && told!.level === 0)
      })
    )
  }
  const untrue = new Set([...parts].flatMap(([id, part]) => (isFalse(part) ? id : [])))
  return untrue.size === 0
    ? lines
    : lines.map((line) => (untrue.has(line.told?.id ?? '') ? { ...line, told: null } : line))
}

const DASH = /^[-–—] /

/** Whether a sentence seems to go on in another paragraph. "b) Phone" doesn't. */
const goesOn = (above: PrintedLine | undefined, line: PrintedLine): boolean =>
  above !== undefined &&
  above.told !== undefined &&
  // Short items of a list begin in small letters, too.
  above.told?.items[0] === line.told?.items[0] &&
  above.page === line.page &&
  above.size === line.size &&
  gapBelow(above, line) < 2 &&
  /[\p{L},]$/u.test(above.text) &&
  /^\p{Ll}(?![.)])/u.test(line.text)
