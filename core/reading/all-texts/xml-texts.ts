import { xmlPieces } from '../../base/xml'
import { decodeHtml } from '../convert/web/html-references'
import { addAttributeTexts, fieldWords, LINKS, type Tag } from './attribute-texts'
import type { FoundTexts } from './found-texts'

// Word, Excel, PowerPoint, OpenDocument and web pages, by the names of their elements: no two of
// them mean different things by one that stands here.

const each = <T>(names: string, value: T): [string, T][] =>
  names.split(' ').map((name) => [name, value])

type Way =
  /** Its texts are one line, however many pieces they are in. */
  | 'line'
  | 'author'
  | 'deleted'
  | 'inserted'
  /** What a field is made from, as in `HYPERLINK "mailto:…"`. */
  | 'field'
  /** Not written by anybody. */
  | 'none'

const WAYS = new Map<string, Way>([
  ...each(
    'p h h1 h2 h3 h4 h5 h6 li td th dt dd div blockquote caption title desc',
    'line' as const,
  ),
  ...each('si is text rPh', 'line' as const),
  ...each('author creator lastModifiedBy initial-creator printed-by', 'author' as const),
  ...each('del moveFrom', 'deleted' as const),
  ...each('ins moveTo', 'inserted' as const),
  ...each('instrText delInstrText', 'field' as const),
  ...each('align posOffset formatCode config-item ClientData style script', 'none' as const),
  ...each('Application AppVersion Template TitlesOfParts HeadingPairs generator', 'none' as const),
])

/** Elements whose texts stand in a place of their own. */
const PLACES = new Map([
  ...each('annotation', 'in the comments'),
  ...each('note', 'in the footnotes'),
  ...each('notes', 'in the speaker notes'),
  ...each('header header-left header-first oddHeader evenHeader firstHeader', 'in the header'),
  ...each('footer footer-left footer-first oddFooter evenFooter firstFooter', 'in the footer'),
  ...each('tracked-changes', 'in the deleted text'),
])

/** Elements that stand for a sign, or end a line. */
const SIGNS = new Map([...each('tab br cr s sup line-break', ' '), ...each('noBreakHyphen', '-')])

type Piece = { text: string; way: 'deleted' | 'inserted' | null }

/** What holds for the text within an element. */
interface Within {
  name: string
  place: string
  way: Way | null
  /** The line that it belongs to. */
  line: Piece[] | null
}

/**
 * Everything that somebody wrote in a piece of XML: its text, and words in attributes.
 * `placeOf` tells the elements that begin a place, such as a slide.
 */
export function addXmlTexts(
  found: FoundTexts,
  xml: string,
  place: string,
  placeOf: (tag: Tag) => string | undefined = () => undefined,
): void {
  const open: Within[] = [{ name: '', place, way: null, line: null }]
  /** How many of each name: looking for one that isn't open could take as long as the file is deep. */
  const names = new Map<string, number>()
  const count = (name: string, more: number) => names.set(name, (names.get(name) ?? 0) + more)
  for (const piece of xmlPieces(xml)) {
    const within = open.at(-1)!
    if (piece.kind === 'text') addText(found, within, decodeHtml(piece.text))
    else if (piece.kind === 'close') {
      while (names.get(piece.name)) {
        const ended = open.pop()!
        count(ended.name, -1)
        endLine(found, ended)
        if (ended.name === piece.name) break
      }
    } else {
      if (within.way !== 'none') addAttributeTexts(found, piece, within.place)
      const sign = SIGNS.get(piece.name)
      if (sign && within.line) within.line.push({ text: sign, way: null })
      const next = piece.kind === 'open' && within.way !== 'none' && entered(within, piece, placeOf)
      if (!next) continue
      open.push(next)
      count(next.name, 1)
    }
  }
  for (const ended of open.reverse()) endLine(found, ended)
}

/** The others are parts of a line. */
const isLine = (way: Way | null) => way === 'line' || way === 'author' || way === 'field'

/** Null for an element that changes nothing for its text. */
function entered(
  within: Within,
  tag: Tag,
  placeOf: (tag: Tag) => string | undefined,
): Within | null {
  const { name } = tag
  const place = PLACES.get(name) ?? placeOf(tag)
  const way = WAYS.get(name)
  // A comment stands in the middle of the sentence that it is about.
  if (place) return { name, place, way: null, line: null }
  if (!way) return null
  return { ...within, name, way, line: isLine(way) ? [] : within.line }
}

function addText(found: FoundTexts, { place, way, line }: Within, text: string): void {
  if (way === 'none') return
  if (line) line.push({ text, way: way === 'deleted' || way === 'inserted' ? way : null })
  else found.add(place, text)
}

function endLine(found: FoundTexts, { place, way, line }: Within): void {
  if (!line || !isLine(way)) return
  const textOf = (pieces: Piece[]) => pieces.map(({ text }) => text).join('')
  const text = textOf(line.filter((piece) => piece.way !== 'deleted'))
  if (way === 'author') found.addAuthor(place, text)
  else if (way === 'field') found.add(LINKS, fieldWords(text))
  else found.add(place, text)
  for (const word of deletedWords(line)) found.add('in the deleted text', word)
}

/** Whole, also where somebody deleted half of one: of `Rose`, `Ro` may have become `Ma`. */
function deletedWords(line: readonly Piece[]): string[] {
  if (!line.some(({ way }) => way === 'deleted')) return []
  const words: string[] = []
  let text = ''
  let isDeleted = false
  const end = () => {
    if (isDeleted) words.push(text)
    text = ''
    isDeleted = false
  }
  for (const piece of line) {
    if (piece.way === 'inserted') continue
    for (const part of piece.way === 'deleted'
      ? [piece.text]
      : piece.text.split(/(?<=\s)|(?=\s)/)) {
      if (piece.way !== 'deleted' && /^\s/.test(part)) end()
      else text += part
      isDeleted ||= piece.way === 'deleted'
    }
  }
  end()
  return words
}
