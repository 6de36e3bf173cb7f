import { BEGINS_WITH_BULLET } from '../blocks/pdf-block'
import type { PrintedLine } from '../printed-lines'

const CIRCLE = /^o (?=\S)/
const NUMBER = /^\(?[\p{L}\p{N}]{1,4}[.)]/u

const isUnmarked = ({ text }: PrintedLine): boolean =>
  ![CIRCLE, BEGINS_WITH_BULLET, NUMBER].some((mark) => mark.test(text))

/**
 * Word draws the marks of lists within lists as the letter "o". Where all items of such a list begin with it, and those
 * around them have marks, too, it is no word.
 */
export function withCircles(lines: readonly PrintedLine[]): readonly PrintedLine[] {
  if (!lines.some(({ told, text }) => told && told.items.length > 1 && CIRCLE.test(text)))
    return lines
  const begun = new Set<string>()
  const first = lines.filter(({ told }) => {
    const [item] = told?.items ?? []
    if (item === undefined || begun.has(item)) return false
    begun.add(item)
    return true
  })
  if (!first.some(({ text }) => BEGINS_WITH_BULLET.test(text))) return lines
  const depthOf = ({ told }: PrintedLine) => told!.items.length
  const others = new Set(first.filter(isUnmarked).map(depthOf))
  const circled = new Set(first.filter((line) => depthOf(line) > 1 && !others.has(depthOf(line))))
  return lines.map((line) =>
    circled.has(line) ? { ...line, text: line.text.replace(CIRCLE, '• ') } : line,
  )
}
