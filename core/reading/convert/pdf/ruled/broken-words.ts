import type { PdfItem } from '../drawn/pdf-item'
import { isUnspaced } from '../words/asian-words'
import { beginsWithEnding } from '../words/korean-words'
import { roomsOf } from './column-room'
import {
  isPageText,
  isRuledTable,
  type PagePart,
  type RuledCell,
  type RuledTable,
} from './ruled-table'

const WORD = /[\p{L}\p{M}\p{N}'’-]+/gu
const ENDS_IN_LETTERS = /^\S*\p{L}{2}$/u
/** But not "l’école", nor "t-shirt". */
const REST = /^\s*([\p{Ll}\p{M}]+)(?![\p{L}\p{M}\p{N}'’‐-])/u
/** No line begins with them by itself. */
const SIGNS = /^\s*[,.;](?=\s|$)/
const SIGNS_BEHIND = /^\p{P}+(?=\s|$)/u
/** Other letters are a word in some language, as Polish "w", and longer rests may as well be one. */
const NO_WORD = /^[bcdfghjlmnpqrtx]$/

/** The texts of one line, as they follow each other. */
interface CellLine {
  items: PdfItem[]
  text: string
  size: number
  /** How much room it leaves in its cell. */
  free: number
  endsInBlank: boolean
}

/** No cell's text ends in a line of so few letters of its own, below one that is full. */
const SHORT_REST = /^\p{Ll}{1,2}$/u

/** Of the text's size. */
const WIDEST_BLANK = 1
const NO_BLANK = 0.1
/** In points: where it has room, few lines leave just as much. */
const ABOUT = 1
/** Of a word's letters: some are wider than most, or narrower. */
const WIDE_LETTER = 1.4
const NARROW_LETTER = 0.7
const NARROW = /^[fijlrtI]/
const LETTER = /[\p{L}\p{M}]/u
const FIRST_WORD = /^[\p{L}\p{M}]+/u
/** Those of Indian scripts take no more room where a sign joins them. */
const WIDE_LETTERS = /(?<![\u094d\u09cd\u0a4d\u0acd\u0b4d\u0bcd\u0c4d\u0ccd\u0d4d])\p{L}/gu

/** Names that people write as one word, though a capital stands within. */
const INNER_CAPITAL =
  /^(?:WhatsApp|YouTube|PayPal|LinkedIn|FaceTime|TikTok|PowerPoint|OneDrive|SharePoint|ChatGPT|GitHub)/
const LATIN_NAME = /^\p{Script=Latin}{3,}$/u

const HANGUL = /\p{Script=Hangul}$/u
/** A Korean name has three syllables, the first of which is one of few. */
const KOREAN_NAME =
  /^[김이박최정강조윤장임한오서신권황안송류전홍고문양손배백허유남심노하곽성차주우구민진지엄채원천방공현]\p{Script=Hangul}{2}$/u
/** The single syllables that are words. */
const KOREAN_WORD =
  /^[함됨임중등수것때번명달점년월일시분초원앱웹뒤앞전후외안밖간개집말길힘손눈이그저두세네한첫새더잘못꼭다또왜제내약총각본매및큰할된될본온간](?![\p{L}\p{N}])/u
const ONE_SYLLABLE = /^\p{Script=Hangul}(?![\p{L}\p{N}])/u

/**
 * Where a word is wider than its cell, some programs part it anywhere, without a hyphen: "Statemen" fills a line, and
 * "t" begins the next one. What the document has with other words around it is one by itself.
 */
export function withUnbrokenWords(parts: readonly PagePart[]): void {
  const words = new Set<string>()
  const see = (text: string) => {
    for (const [word] of text.matchAll(WORD)) words.add(word)
  }
  for (const { text } of parts.filter(isPageText)) see(text)
  const cells = linesOfCells(parts.filter(isRuledTable))
  for (const { text, endsInBlank } of cells.flat()) if (endsInBlank || /\s/.test(text)) see(text)
  const blankOf = drawnBlanks(cells)
  const latin = [...words].filter((word) => /^\p{Script=Latin}/u.test(word)).length
  const isForeign = (text: string) => latin < words.size / 2 && LATIN_NAME.test(text)
  for (const lines of cells) {
    const isName = KOREAN_NAME.test(lines.map(({ text }) => text).join(''))
    for (let at = lines.length - 1; at > 0; at--) {
      const [above, line] = [lines[at - 1]!, lines[at]!]
      const [word = ''] = FIRST_WORD.exec(line.text) ?? []
      const goesOn =
        isFull(above, line, word) &&
        ((!words.has(above.text) &&
          (above.free > blankOf(above) ||
            (at === lines.length - 1 && line.text === word && SHORT_REST.test(word)))) ||
          INNER_CAPITAL.test(above.text + word) ||
          (isForeign(above.text) && /^[a-z]/.test(word)))
      const rest =
        goesOn || isName || isKoreanRest(above, line) ? word : partedRest(above, line, words)
      if (rest) moveUp(above, line, rest)
    }
  }
}

function partedRest(
  above: CellLine,
  line: CellLine,
  words: ReadonlySet<string>,
): string | undefined {
  const signs = SIGNS.exec(line.text)?.[0]
  if (signs && !/\s$/.test(above.text)) return signs.trim()
  const rest = REST.exec(line.text)?.[1]
  if (!rest || !ENDS_IN_LETTERS.test(above.text)) return
  const isParted = words.has(above.text + rest) || (NO_WORD.test(rest) && !words.has(above.text))
  return isParted ? rest : undefined
}

/** Whether a line holds one word, or its beginning, and had no room for another letter. */
function isFull(above: CellLine, { text, items: [first] }: CellLine, word: string): boolean {
  if (!word || above.endsInBlank || /\s/.test(above.text) || !LETTER.test(above.text.slice(-1)))
    return false
  if (isUnspaced(above.text, text)) return false
  const letters = first!.text.match(WIDE_LETTERS)?.length ?? 1
  const share = NARROW.test(word) ? NARROW_LETTER : WIDE_LETTER
  return above.free < (share * first!.width) / letters
}

const isLatin = ({ text }: CellLine): boolean => /\p{Script=Latin}$/u.test(text)

/**
 * How much room the blank behind a line takes, if the program draws it: some do so only where it has room. Each font has
 * its own.
 */
function drawnBlanks(cells: readonly (readonly CellLine[])[]): (line: CellLine) => number {
  const ends = cells.flatMap((lines) => lines.slice(0, -1)).filter((line) => line.endsInBlank)
  const [latin, others] = [true, false].map((own) =>
    ends
      .filter((line) => isLatin(line) === own)
      .reduce((least, { free }) => Math.min(least, free), Number.POSITIVE_INFINITY),
  )
  return (line) => {
    if (ends.length === 0) return Number.POSITIVE_INFINITY
    // Without lines, the widest text of a column leaves nothing: that tells of no blank.
    const least = Math.max(0, (isLatin(line) ? latin! : others!) - ABOUT)
    return Math.min(least, WIDEST_BLANK * line.size)
  }
}

/** Korean may end a line within any word: a particle or another syllable alone is none. */
function isKoreanRest(above: CellLine, { text }: CellLine): boolean {
  if (above.endsInBlank || !HANGUL.test(above.text)) return false
  return beginsWithEnding(text) || (ONE_SYLLABLE.test(text) && !KOREAN_WORD.test(text))
}

/** The lines of each cell, also where a page's end has cut it, with the room that those of its column leave. */
function linesOfCells(tables: readonly RuledTable[]): CellLine[][] {
  const whole = new Map<string, CellLine[]>()
  for (const { grid, rows } of tables) {
    const cells = rows.flatMap((row) => row.cells)
    const roomIn = roomsOf(grid, cells)
    for (const { id, place, items } of cells) {
      const lines = linesOf(items).map((line) => lineIn(line, roomIn(place)))
      whole.set(id, [...(whole.get(id) ?? []), ...lines])
    }
  }
  return [...whole.values()]
}

function linesOf(items: RuledCell['items']): PdfItem[][] {
  const lines: PdfItem[][] = []
  for (const item of items) {
    if (!item.text.trim()) continue
    const line = lines.at(-1)
    if (line && Math.abs(line[0]!.y - item.y) < item.size / 2) line.push(item)
    else lines.push([item])
  }
  return lines
}

/** Where a program draws a word in several parts, nothing stands between them. */
function blankBetween(before: PdfItem | undefined, item: PdfItem): string {
  if (!before) return ''
  const gap = Math.max(item.x - before.x - before.width, before.x - item.x - item.width)
  return gap > NO_BLANK * item.size || /\s$/.test(before.text) || /^\s/.test(item.text) ? ' ' : ''
}

function lineIn(items: PdfItem[], room: number): CellLine {
  const x = Math.min(...items.map((item) => item.x))
  const end = Math.max(...items.map((item) => item.x + item.width))
  return {
    items,
    text: items.map((item, at) => blankBetween(items[at - 1], item) + item.text.trim()).join(''),
    size: items[0]!.size,
    free: room - end + x,
    endsInBlank: Boolean(items.at(-1)!.endsInBlank),
  }
}

function moveUp(above: CellLine, line: CellLine, word: string): void {
  const rest = word + (SIGNS_BEHIND.exec(line.text.slice(word.length))?.[0] ?? '')
  const last = above.items.at(-1)!
  last.text = last.text.trimEnd() + rest
  let length = rest.length
  for (const item of line.items) {
    const text = item.text.trimStart()
    if (length > 0) item.text = text.slice(length)
    length -= text.length
  }
  above.text += rest
  line.text = line.text.slice(rest.length).trimStart()
}
