import { type DrawnFont, shapeAt } from './drawn-font'
import { difference } from './letter-shapes'
import { UNREADABLE } from './unreadable'

/** Of two forms of one mark. */
const SAME = 0.2
/** As browsers write of a letter that has none. */
const NONE = ['\0', UNREADABLE]

/** Above a vowel, a Thai tone has another form, and no letter: it looks like the one that stands lower. */
export function findHigherMarks(font: DrawnFont): void {
  const map = font.toUnicode._map
  if (!map || !NONE.some((none) => map.includes(none))) return
  const shapesOf = (isMeant: (told: string) => boolean) =>
    [...map.entries()].flatMap(([code, told]) => {
      const shape = told && isMeant(told) && shapeAt(font, code)
      return shape ? { code, told, shape } : []
    })
  const marks = shapesOf((told) => /^\p{M}$/u.test(told))
  if (marks.length === 0) return
  for (const { code, shape } of shapesOf((told) => NONE.includes(told))) {
    const { bottom, top } = shape
    const same = marks.find((mark) => difference(shape, { ...mark.shape, bottom, top }) < SAME)
    if (same) map[code] = same.told
  }
}
