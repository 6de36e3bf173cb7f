import type { PdfItem } from './drawn/pdf-item'

/** Of the text's size: where this much is left free, a blank was meant. */
const BLANK = 0.15

/** Marks of footnotes and exponents, which stand above the line that they belong to. */
const RAISED = /^[⁰¹²³⁴-⁹⁺⁻]/

/** Some fonts draw a letter higher for its accent. */
const ACCENTED = /^\p{L}\p{M}+$/u

/**
 * The text of one printed line. Files hold its pieces as they were drawn: signs of a second font often last. Hebrew
 * and its like come as whole lines, with what was filled in there.
 */
export function lineText(items: readonly PdfItem[]): string {
  const all = items.filter(({ text }) => text.trim())
  const written = all.length < MOST_ITEMS ? withSecondFont(all) : all
  const largest = written.reduce((most, { size }) => Math.max(most, size), 0)
  const onLine = written.filter(
    ({ text, size }) => !RAISED.test(text) && !ACCENTED.test(text) && size > 0.9 * largest,
  )
  const isOneLine = onLine.every(({ y, size }) => Math.abs(y - onLine[0]!.y) < size / 4)
  const isAsRead =
    all.some(({ isFromRight }) => isFromRight) ||
    (written.length === all.length &&
      written.every((item, at) => !stepsBack(item, written[at - 1])))
  return isOneLine && !isAsRead
    ? fromLeft(written)
    : // The end of a line isn't always seen.
      items
        .map((item, at) => {
          const before = items[at - 1]
          const isNew = stepsBack(item, before) || isApart(item, before, items[at - 2])
          return (isNew ? ' ' : '') + item.text
        })
        .join('')
}

/** Comparing each with all others is for lines that somebody wrote. */
const MOST_ITEMS = 1000

/** By more than an accent does, or to a place that lies wholly before. */
const stepsBack = ({ text, x, width, size }: PdfItem, before: PdfItem | undefined): boolean =>
  before !== undefined &&
  (x < before.x - size / 2 ||
    (x < before.x - size / 20 &&
      width > 0 &&
      x + width < before.x + size / 10 &&
      !/^\p{M}/u.test(text)))

/** Of the text's size: what a tab may leave free behind a label. */
const TAB = 0.002
/** The halves of 17:30 may be drawn as far apart. */
const TIME = 0.02

/** Of the text's size: LibreOffice may draw Thai words so far over the address before them, and no blank between both. */
const OVER = 2

/**
 * Office programs draw what stands behind a tab as a text of its own, however little that leaves free, and browsers tell
 * that two texts which touch belong to different blocks.
 */
const isApart = (item: PdfItem, before?: PdfItem, start?: PdfItem): boolean => {
  if (!before || !/^[\p{L}\p{N}]/u.test(item.text)) return false
  const isOther = item.part !== undefined && before.part !== undefined && item.part !== before.part
  if (isOther && /[\p{L}\p{N}]$/u.test(before.text)) return true
  const free = item.x - before.x - before.width
  if (
    free < -OVER * item.size &&
    /[\da-z]$/i.test(before.text) &&
    /^\p{Script=Thai}/u.test(item.text)
  )
    return true
  const isTime = /\d:$/.test((start?.text ?? '') + before.text) && /^\d/.test(item.text)
  const least = (isTime ? TIME : TAB) * item.size
  return before.told !== undefined && before.text.endsWith(':') && free > least
}

export const isAccent = ({ text }: PdfItem): boolean => /^\p{M}+$/u.test(text)

/** In letters: some take half as much as others. */
const roomOf = (text: string): number =>
  text.length - (text.match(/[ijltfr .,:;'|!()I]/g)?.length ?? 0) / 2

/**
 * Signs of a second font are drawn into the places left free for them, which look like blanks: a full stop
 * belongs before one, but `54 162` and a stroke are 54/162, and letters that the first font lacks are in a word.
 */
function withSecondFont(items: readonly PdfItem[]): PdfItem[] {
  const hosts = items.map((item) => ({ ...item }))
  return hosts.filter((item) => {
    // The first half of ำ is an accent, too, though some fonts call it the whole letter.
    if (isAccent(item) || item.text === '\u0e33') return true
    const host = hosts.find(
      (each) => each !== item && each.x < item.x && each.x + each.width > item.x + item.width,
    )
    // Whole words have blanks around them.
    if (!host || !/ /.test(host.text) || /[\p{L}\p{N}]{3}/u.test(item.text)) return true
    const place = ((item.x - host.x) / host.width) * roomOf(host.text)
    const distance = (blank: number) => Math.abs(roomOf(host.text.slice(0, blank)) - place)
    const blank = Array.from(host.text.matchAll(/ /g), ({ index }) => index).reduce((best, each) =>
      distance(each) < distance(best) ? each : best,
    )
    const [start, end] = [host.text.slice(0, blank), host.text.slice(blank + 1)]
    const isWithin =
      /\p{L}|_/u.test(item.text) ||
      (/\d$/.test(start) && /^\d/.test(end)) ||
      (item.text === '-' && /\p{L}$/u.test(start) && /^\p{L}/u.test(end)) ||
      (item.text === '.' && (/@\S*$/.test(start) || /^\S*@/.test(end)))
    const opens = /^\p{Ps}|^\p{Pi}/u.test(item.text)
    host.text = start + (opens ? ' ' : '') + item.text + (opens || isWithin ? '' : ' ') + end
    return false
  })
}

/** An accent that is drawn behind its letter stays there, though the next letter may begin a little before it. */
function withAccents(items: readonly PdfItem[]): PdfItem[] {
  const whole: PdfItem[] = []
  for (const item of items) {
    const before = whole.at(-1)
    const touches = before && Math.abs(item.x - before.x - before.width) < item.size / 10
    if (touches && isAccent(item))
      whole[whole.length - 1] = { ...before, text: before.text + item.text }
    else whole.push(item)
  }
  return whole
}

/** With the blanks between them. */
function fromLeft(items: readonly PdfItem[]): string {
  let end = Number.POSITIVE_INFINITY
  let last = 0
  return withAccents(items)
    .toSorted((a, b) => a.x - b.x)
    .map(({ text, x, width, size }) => {
      // A small mark leaves no more free than its text.
      const isApart = x - end > BLANK * (RAISED.test(text) ? Math.max(size, last) : size)
      end = x + width
      last = size
      return isApart ? ` ${text}` : text
    })
    .join('')
}
