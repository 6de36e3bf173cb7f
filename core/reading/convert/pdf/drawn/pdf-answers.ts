import type { PieceOfText } from '../told/told-parts'
import type { PdfItem } from './pdf-item'

/** What the library tells of a field, or of words typed onto the page. */
export interface PdfNote {
  subtype: string
  /** Left, bottom, right and top. */
  rect: [number, number, number, number]
  hidden?: boolean
  contentsObj?: { str: string }
  fieldValue?: unknown
  options?: { exportValue: string; displayValue: string }[]
  checkBox?: boolean
  exportValue?: string
  radioButton?: boolean
  buttonValue?: string
  /** What it belongs to, if the file tells. */
  piece?: PieceOfText | undefined
}

interface Answer {
  text: string
  rect: PdfNote['rect']
  piece: PieceOfText | undefined
}

interface Line {
  items: PdfItem[]
  left: number
  right: number
  isFromRight: boolean
  /** Where the middle of its small letters lies. */
  height: number
  size: number
}

/** Of the text's size: as far from a box stands what it is for. */
const BESIDE = 2

/**
 * The page with all that was filled in. An answer stands in the printed line at its height, between what is
 * left and right of it; where there is none, below the last line above it.
 */
export function withFormAnswers(items: PdfItem[], notes: readonly PdfNote[]): PdfItem[] {
  const answers = answersIn(notes)
  if (answers.length === 0) return items
  const lines = linesOf(items)
  const sizes = lines.map((line) => line.size).sort((a, b) => a - b)
  const size = sizes[Math.floor(sizes.length / 2)] ?? 10
  const below = new Map<Line | undefined, PdfItem[][]>()
  for (const answer of answers) {
    const line = lowest(lines.filter((each) => isBeside(each, answer)))
    if (line) putInto(line, answer)
    else {
      const above = lowest(lines.filter((each) => isAbove(each, answer)))
      below.set(above, [...(below.get(above) ?? []), ...ownLines(answer, size)])
    }
  }
  return [undefined, ...lines].flatMap((line) =>
    [line?.items ?? [], ...(below.get(line) ?? [])].flatMap((each) =>
      each.map((item, at) => ({ ...item, endsLine: at === each.length - 1 })),
    ),
  )
}

/** From top to bottom. Boxes that nobody ticked are part of the form, as it was printed. */
function answersIn(notes: readonly PdfNote[]): Answer[] {
  const shown = notes.filter(({ hidden }) => !hidden)
  const isBox = ({ checkBox, radioButton }: PdfNote) => checkBox || radioButton
  const isTicked = ({ fieldValue, checkBox, exportValue, buttonValue }: PdfNote) =>
    typeof fieldValue === 'string' && fieldValue === (checkBox ? exportValue : buttonValue)
  const hasTicks = shown.some((note) => isBox(note) && isTicked(note))
  const textOf = (note: PdfNote): string => {
    if (isBox(note)) return hasTicks ? (isTicked(note) ? '☒' : '☐') : ''
    if (note.subtype === 'FreeText') return note.contentsObj?.str ?? ''
    if (note.subtype !== 'Widget') return ''
    const shownAs = (value: unknown) =>
      note.options?.find(({ exportValue }) => exportValue === value)?.displayValue ?? value
    return [note.fieldValue]
      .flat()
      .map(shownAs)
      .filter((value) => typeof value === 'string')
      .join(', ')
  }
  return shown
    .map((note) => ({ text: textOf(note).trim(), rect: note.rect, piece: note.piece }))
    .filter(({ text }) => text)
    .sort((a, b) => b.rect[3] - a.rect[3] || a.rect[0] - b.rect[0])
}

const isWritten = ({ text }: PdfItem): boolean => text.trim() !== ''

/** The printed ones. */
function linesOf(items: readonly PdfItem[]): Line[] {
  const lines: PdfItem[][] = [[]]
  for (const item of items) {
    lines.at(-1)!.push(item)
    if (item.endsLine) lines.push([])
  }
  return lines.flatMap((line) => {
    const written = line.filter(isWritten)
    if (!written[0]) return []
    const left = written.reduce((least, { x }) => Math.min(least, x), Number.POSITIVE_INFINITY)
    const right = written.reduce((most, { x, width }) => Math.max(most, x + width), left)
    const size = written.reduce((most, item) => Math.max(most, item.size), 0)
    const { y, isFromRight = false } = written[0]
    return { items: line, left, right, isFromRight, height: y + size / 4, size }
  })
}

/** Whether a line begins before the other end of an answer, or hardly behind it. */
const beginsBefore = (line: Line, { rect: [left, , right] }: Answer, most = 0): boolean =>
  line.isFromRight ? line.right > left - most : line.left < right + most

const isBeside = (line: Line, answer: Answer): boolean => {
  const [, bottom, , top] = answer.rect
  return line.height > bottom && line.height < top && beginsBefore(line, answer, BESIDE * line.size)
}

/** What begins behind it stands in another column. */
const isAbove = (line: Line, answer: Answer): boolean =>
  line.height >= answer.rect[3] && beginsBefore(line, answer)

const lowest = (lines: readonly Line[]): Line | undefined =>
  lines.toSorted((a, b) => a.height - b.height)[0]

/** Some programs print "Yes      No" as one text, with room for a box between. */
function putInto(
  { items: line, size }: Line,
  { text, rect: [left, , right], piece }: Answer,
): void {
  const middle = (left + right) / 2
  const { y, isFromRight = false } = line[0]!
  const answer = { text: ` ${text} `, x: left, y, width: right - left, size }
  const over = line.findIndex(({ x, width }) => x < middle && middle < x + width)
  const parts = over < 0 ? [] : partsOf(line[over]!, middle)
  if (parts.length > 0) line.splice(over, 1, ...parts)
  const next = line.findIndex(({ x, width }) => (isFromRight ? x + width < middle : x > middle))
  const behind = next < 0 ? undefined : line.slice(next).find(isWritten)
  const { part, told } = piece?.told ? piece : (behind ?? line.findLast(isWritten)!)
  const whole = { ...answer, isFromRight, endsLine: false, part, told }
  line.splice(next < 0 ? line.length : next, 0, whole)
}

/** The text's two parts, parted at the blanks nearest to a place. */
function partsOf(item: PdfItem, place: number): PdfItem[] {
  const { text, x, width, isFromRight } = item
  const sign = width / text.length
  const before = isFromRight ? x + width - place : place - x
  const blanks = [...text.matchAll(/\s+/g)].map(({ index: start, 0: { length } }) => {
    const away = Math.abs((start + length / 2) * sign - before) - (length / 2) * sign
    return { start, end: start + length, away }
  })
  const nearest = blanks.sort((a, b) => a.away - b.away)[0]
  if (!nearest) return []
  const { start, end } = nearest
  const [first, second] = [start * sign, (text.length - end) * sign]
  // The second one stands beside the place, however narrow its letters are.
  const [from, behind] = isFromRight
    ? [x + width - first, Math.min(x, place - 1 - second)]
    : [x, Math.max(x + end * sign, place + 1)]
  return [
    { ...item, text: text.slice(0, start), x: from, width: first },
    { ...item, text: text.slice(end), x: behind, width: second },
  ]
}

const ownLines = ({ text, rect: [left, , right, top], piece }: Answer, size: number): PdfItem[][] =>
  text.split(/[\r\n]+/).map((line, at) => [
    {
      text: line,
      x: left,
      y: top - size * (at + 1),
      width: right - left,
      size,
      endsLine: true,
      ...piece,
    },
  ])
