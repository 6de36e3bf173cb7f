import type { PrintedLine } from './printed-lines'
import { goesOnWithWord, type TextWords, withPartedWords } from './whole-words'

/** A header or footer stands in the same place on other pages, too; maybe with another number. */
const placeOf = ({ text, y }: PrintedLine): string =>
  `${Math.round(y)} ${text.replace(/\d+/g, '0')}`

/** The lines of all pages, with the words whole that a page's end parts, header and footer between them. */
export function withWordsAcrossPages(
  lines: readonly PrintedLine[],
  words: TextWords,
): PrintedLine[] {
  const pages = new Map<string, Set<number>>()
  for (const line of lines) {
    const place = placeOf(line)
    pages.set(place, (pages.get(place) ?? new Set()).add(line.page))
  }
  const whole = [...lines]
  let last = -1
  for (const [at, line] of lines.entries()) {
    if (pages.get(placeOf(line))!.size > 1) continue
    const above = whole[last]
    const isApart = above && above.page !== line.page && last < at - 1
    if (isApart && goesOnWithWord(above.text, line.text)) {
      const [start = '', rest = ''] = withPartedWords([above.text, line.text], words)
      whole[last] = { ...above, text: start }
      whole[at] = { ...line, text: rest }
    }
    last = at
  }
  return whole.filter(({ text }) => text)
}
