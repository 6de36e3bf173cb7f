import type { PdfItem } from './pdf-item'

/** A quote may begin with it. */
const LETTER = /^[“"„«‘]?[\p{Lu}\p{Lo}]\p{M}*$/u
/** Of the text's size. */
const LARGER = 1.8
/** These are words of their own, too. */
const WORD = /^[AIOYÀÉ]$/

/**
 * A large first letter is drawn before the lines beside it, and belongs to the first of them: "O" and "ne nurse said" are
 * no heading and its text.
 */
export function withFirstLetters(items: PdfItem[]): PdfItem[] {
  const isLarger = ({ endsLine, size }: PdfItem, next: PdfItem | undefined) =>
    endsLine || !next?.text.trim() || size > LARGER * next.size
  const letters = items.filter(
    (item, at) =>
      LETTER.test(item.text.trim()) &&
      (items[at - 1]?.endsLine ?? true) &&
      isLarger(item, items[at + 1]),
  )
  if (letters.length === 0) return items
  const changed = new Map<PdfItem, PdfItem>()
  for (const letter of letters) {
    const end = letter.x + letter.width
    const beside = items.filter(
      ({ text, x, y, size }) =>
        text.trim() &&
        size * LARGER < letter.size &&
        Math.abs(x - end - size / 4) < size &&
        y > letter.y - size / 4 &&
        y < letter.y + letter.size,
    )
    const [first] = beside.toSorted((a, b) => b.y - a.y)
    // That one stands at the letter's upper end.
    if (
      !first ||
      !/^[\p{Ll}\p{Lo}\p{M}’']/u.test(first.text) ||
      first.y < letter.y + letter.size / 4
    )
      continue
    const word = /^\p{L}+/u.exec(first.text)?.[0] ?? ''
    const isWord =
      WORD.test(letter.text) &&
      items.some((item) => item !== first && item.text.split(/[^\p{L}]+/u).includes(word))
    for (const item of beside)
      changed.set(item, { ...item, x: letter.x, width: item.x + item.width - letter.x })
    const text = letter.text.trim() + (isWord ? ' ' : '') + first.text
    changed.set(first, { ...changed.get(first)!, text })
    changed.set(letter, { ...letter, text: '', width: 0 })
  }
  return items.map((item) => changed.get(item) ?? item)
}
