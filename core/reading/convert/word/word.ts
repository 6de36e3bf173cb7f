/*
 * Turns the bytes of a Word document into Markdown in two passes. The first walks the XML once and
 * keeps open paragraphs and tables on stacks, so that whatever ends goes into the cell around it
 * or into the list of items. The second decides for each paragraph whether it is a title, a
 * heading, a list item or text; it has to wait, because the usual text size and the presence of a
 * title are known only at the end. Cells are flattened to one line as they close, and their
 * paragraphs reach the second pass only if the table was a mere frame.
 */
import { BULLET_SIGNS } from '../../../base/bullet-signs'
import { decode } from '../../../base/character-references'
import { xmlPieces } from '../../../base/xml'
import type { Rows } from '../../tables/csv'
import { cellOnOneLine, MOST_IN_CELL, markdownTable } from '../../tables/markdown-table'
import { TableGrid } from '../../tables/table-grid'
import { HEADING_STYLE, NO_OUTLINE, type WordStyles, wordStyles } from '../../word-styles'
import { propertyValue, signOf, wordSkipper, wordText, wordXml } from '../../word-xml'
import { Formula } from '../formula'
import {
  asParagraph,
  emphasised,
  escapeMarkdown,
  LONGEST_HEADING,
  listItem,
  raised,
  SourceFormatError,
  strong,
  withEmphasis,
} from '../markdown-text'
import { emptyFields, formAnswers } from './word-forms'
import {
  formatWith,
  PLAIN_FORMAT,
  readParagraphProperty,
  type WordParagraph,
  type WordRun,
} from './word-properties'

type Item = WordParagraph | { table: Rows }

/** Properties that say what is drawn: brackets, sums, and fractions without their line. */
const FORMULA_SIGN = /chr$|^type$/i

/** Of its size: what stands this much higher is an exponent, or a footnote's mark. */
const RAISED = 0.25

/** As `HEADING_STYLE` */
const TITLE_STYLE = /^(?:title|titel|titre|titolo)$/i
/**
 * The space behind the sign is required: without it, the sign belongs to the word. `BULLET_SIGNS`
 * lands in a character class and must be valid there.
 */
const BULLET = new RegExp(`^\\s*[${BULLET_SIGNS}]\\s+`)

/** A line to write on. */
const TO_FILL = '________'

/**
 * Both are multiples of the body size: with 22, headings begin at 25.3 and top ones at 35.2.
 */
const HEADING_SIZE = 1.15
const TOP_HEADING_SIZE = 1.6

export function docxMarkdown(bytes: Uint8Array): string {
  const xml = wordXml(bytes, (message) => new SourceFormatError(message))
  const items = readItems(xml, wordStyles(bytes))
  // Paragraphs in the cells of real tables are only text by now, so they count neither for the
  // body size nor as a title.
  const paragraphs = items.filter((item) => 'runs' in item)
  const bodySize = mostCommonSize(paragraphs)
  const isTitled = paragraphs.some(isTitle)
  let markdown = ''
  let afterListItem = false
  for (const item of items) {
    const block: Block =
      'table' in item ? { text: markdownTable(item.table) } : blockOf(item, bodySize, isTitled)
    // Leaves `afterListItem` as it was, so an empty paragraph between two items doesn't split
    // their list.
    if (!block.text) continue
    const isListItem = block.isListItem ?? false
    if (markdown) markdown += afterListItem && isListItem ? '\n' : '\n\n'
    markdown += block.text
    afterListItem = isListItem
  }
  return markdown
}

/**
 * Paragraphs and tables in the order they end. Both can stand inside another
 * of their kind: a text box lies within the paragraph that holds its place.
 */
function readItems(xml: string, styles: WordStyles): Item[] {
  const items: Item[] = []
  const paragraphs: WordParagraph[] = []
  const tables: { grid: TableGrid; cells: Item[][]; cell: Item[] | null; columns: number }[] = []
  const usualSize = styles.get('')?.size ?? 0
  // Starts afresh with each `r`. That also drops what the `rPr` of a paragraph's mark has set,
  // which would otherwise reach the first run.
  let format = PLAIN_FORMAT
  let inFormat = false
  let inText = false
  let readingAt = 0
  let reading: WordRun[] = []
  const formula = new Formula()

  // At size 18, a position of 7 is above 18 × 0.25 = 4.5 and is raised. A run that names no size
  // can't be raised by its position. Text outside paragraphs is dropped.
  const addText = (text: string) => {
    if (formula.isOpen) return formula.text(text)
    const { bold, italic, size, above } = format
    const isRaised = format.isRaised || (size > 0 && above > RAISED * size)
    paragraphs.at(-1)?.runs.push({ text: isRaised ? raised(text) : text, bold, italic, size })
  }
  const endParagraph = () => {
    const paragraph = paragraphs.pop()
    if (!paragraph) return
    const around = tables.at(-1)?.cell ?? items
    const before = around.at(-1)
    // By the size of that letter, the paragraph would be a heading.
    if (paragraph.goesOn === 'letter') for (const run of paragraph.runs) run.size = 0
    // The joined paragraph takes everything but its first runs from the later one, its `goesOn`
    // too, so a chain of three or more becomes one.
    if (before && 'runs' in before && before.goesOn)
      around[around.length - 1] = { ...paragraph, runs: [...before.runs, ...paragraph.runs] }
    else around.push(paragraph)
  }
  const endTable = () => {
    // Has to be taken off first: `tables.at(-1)` below then means the table around it.
    const table = tables.pop()
    const rows = table?.grid.rows.filter((row) => row.length > 0)
    if (!table || !rows?.length) return
    const outerCell = tables.at(-1)?.cell
    // A table within a cell stays a table there, to be flattened with it. Elsewhere, a table of
    // one cell that holds real text is dissolved into its items.
    if (outerCell) outerCell.push({ table: rows })
    else if (table.cells.length > 1 || !isText(table.cells[0]!)) items.push({ table: rows })
    else for (const item of table.cells[0]!) items.push(item)
  }

  // These three remember what they have seen, so they are made anew for each document and need its
  // tags in order. What `isSkipped` holds back reaches neither of the others.
  const isSkipped = wordSkipper(styles)
  const answerOf = formAnswers()
  const isInEmptyField = emptyFields()
  let isToFill = false
  for (const piece of xmlPieces(xml)) {
    if (isSkipped(piece)) continue
    if (piece.kind === 'text') {
      // Word shows the lines of the file as one: only a sign of its own ends a line.
      if (inText) addText(isToFill ? TO_FILL : cellOnOneLine(wordText(piece.text, format.signFont)))
      continue
    }
    isToFill = isInEmptyField(piece)
    const answer = answerOf(piece)
    if (answer) addText(answer)
    const { kind, name } = piece
    // The tags of a formula also go on to the code below, since its `t` has to switch `inText` on.
    if (name === 'oMath' || formula.isOpen) {
      if (FORMULA_SIGN.test(name)) formula.property(name, decode(propertyValue(piece)))
      const text = formula.tag(kind, name)
      if (text) paragraphs.at(-1)?.runs.push({ ...PLAIN_FORMAT, text })
    }
    // An empty element such as `<w:p/>` does both: it is put on the stack and taken off at once.
    const starts = kind !== 'close'
    const ends = kind !== 'open'
    const paragraph = paragraphs.at(-1)
    const table = tables.at(-1)
    if (name === 'p') {
      if (starts)
        paragraphs.push({ style: [], level: null, outline: NO_OUTLINE, size: usualSize, runs: [] })
      if (ends) endParagraph()
    } else if (name === 't') inText = kind === 'open'
    else if (name === 'rPr') inFormat = kind === 'open'
    else if (name === 'tbl') {
      if (starts) tables.push({ grid: new TableGrid(), cells: [], cell: null, columns: 1 })
      if (ends) endTable()
    } else if (name === 'tr' && table) {
      if (ends) table.grid.endRow()
    } else if (name === 'tc' && table) {
      // A `gridSpan` comes within the cell, so the count must be back at 1 before it.
      if (starts) Object.assign(table, { cell: [], columns: 1 })
      if (ends && table.cell) {
        table.grid.add(cellText(table.cell), table.columns)
        table.cells.push(table.cell)
        table.cell = null
      }
    } else if (name === 'rt') {
      // How Japanese names are read stands before them in the file, and behind them in a line.
      if (kind === 'open') readingAt = paragraph?.runs.length ?? 0
      else reading = paragraph?.runs.splice(readingAt) ?? []
    } else if (name === 'rubyBase') {
      // The reading was cut out of the paragraph at the end of `rt`; here it returns behind its
      // base: `田中(たなか)`.
      if (kind !== 'close' || reading.length === 0) continue
      addText('(')
      paragraph?.runs.push(...reading)
      addText(')')
    } else if (!starts) continue
    else if (name === 'r') format = PLAIN_FORMAT
    else if (signOf(piece)) addText(signOf(piece))
    else if (name === 'gridBefore') table?.grid.skip(Number(propertyValue(piece)))
    else if (name === 'gridSpan' && table) table.columns = Number(propertyValue(piece))
    else if (name === 'del' && inFormat && paragraph) paragraph.goesOn = 'text'
    else {
      // Outside `rPr`, or where `formatWith` knows nothing of the property, the tag is offered to
      // the paragraph, which ignores names it doesn't know.
      const changed = inFormat ? formatWith(format, piece, styles) : null
      if (changed) format = changed
      else if (paragraph) readParagraphProperty(paragraph, piece, styles)
    }
  }
  return items
}

function cellText(cell: Item[]): string {
  const texts: string[] = []
  for (const item of cell)
    if ('table' in item) for (const text of item.table.flat()) texts.push(text)
    else texts.push(cellOnOneLine(formatRuns(item.runs)).trim())
  return texts.length === 1 ? texts[0]! : texts.filter((text) => text).join(' ')
}

/** A frame around a part of the text is a table, too: on one line, its headings and lists would be lost. */
const isText = (cell: Item[]): boolean =>
  cell.filter((item) => 'table' in item || textOf(item).trim()).length > MOST_IN_CELL ||
  cell.some((item) => 'table' in item || item.level !== null || item.outline < NO_OUTLINE)

const isTitle = ({ style }: WordParagraph) => style.some((name) => TITLE_STYLE.test(name))

const textOf = (paragraph: WordParagraph) => paragraph.runs.map((run) => run.text).join('')

/**
 * Only sizes that runs name themselves: one that comes from the style counts towards the body size
 * but makes no heading.
 */
const sizesOf = (paragraph: WordParagraph) =>
  paragraph.runs.filter((run) => run.size > 0 && run.text.trim()).map((run) => run.size)

/** Of the body text, most of whose runs say none themselves; 0 when nothing has a size. */
function mostCommonSize(paragraphs: WordParagraph[]): number {
  const counts = new Map<number, number>()
  for (const paragraph of paragraphs)
    for (const { text, size: own } of paragraph.runs) {
      const size = own || paragraph.size
      if (size > 0 && text.trim()) counts.set(size, (counts.get(size) ?? 0) + 1)
    }
  let common = 0
  // On a tie, the size met first stays.
  for (const [size, count] of counts) if (count > (counts.get(common) ?? 0)) common = size
  return common
}

interface Block {
  text: string
  isListItem?: boolean
}

/** A sign that comes again is a box to tick: `○ Yes ○ No`. */
function bulletOf(text: string): string {
  // Keeps the spaces around the sign, because `blockOf` cuts off as many letters as this is long.
  const bullet = BULLET.exec(text)?.[0] ?? ''
  return /[●○■]/.test(bullet) && text.slice(bullet.length).includes(bullet.trim()) ? '' : bullet
}

/**
 * The order decides: a title goes before a heading, a heading before a list item, and size is
 * asked last, so a large list item remains one.
 */
function blockOf(paragraph: WordParagraph, bodySize: number, isTitled: boolean): Block {
  const { style, level, isUnlisted, outline } = paragraph
  const bullet = bulletOf(textOf(paragraph))
  const runs = dropStart(paragraph.runs, bullet.length)
  const text = formatRuns(runs).trim()
  const plain = textOf({ ...paragraph, runs }).trim()
  if (!text) return { text }
  const heading = (depth: number) => ({
    text: `${'#'.repeat(depth)} ${cellOnOneLine(escapeMarkdown(plain))}`,
  })
  if (isTitle(paragraph)) return heading(1)
  const isInOutline = outline < NO_OUTLINE && plain.length < LONGEST_HEADING
  // A number in the style's id or name goes before the outline. Outline 1 gives 2; with neither,
  // `false` becomes 0, which is no heading.
  const digit = Number(
    style.flatMap((name) => HEADING_STYLE.exec(name)?.[1] ?? [])[0] ?? (isInOutline && outline + 1),
  )
  if (digit > 0) return heading(Math.min(6, digit + (isTitled ? 1 : 0)))
  const isListed = level !== null || style.some((name) => /^list/i.test(name))
  if (bullet || (isListed && !isUnlisted))
    return { text: listItem(`${'  '.repeat(level ?? 0)}- `, text), isListItem: true }
  const size = sizesOf(paragraph).reduce((largest, each) => Math.max(largest, each), 0)
  const looksLikeHeading =
    bodySize > 0 &&
    size >= HEADING_SIZE * bodySize &&
    plain.length < LONGEST_HEADING &&
    !plain.includes('\n')
  if (looksLikeHeading) return heading(size >= TOP_HEADING_SIZE * bodySize ? 1 : 2)
  return { text: asParagraph(text) }
}

/**
 * The bullet may spread over runs: of `•` and ` One`, a length of 2 takes one letter from each.
 * Changed runs are copies.
 */
function dropStart(runs: WordRun[], length: number): WordRun[] {
  let left = length
  return runs.map((run) => {
    const dropped = Math.min(left, run.text.length)
    left -= dropped
    return dropped > 0 ? { ...run, text: run.text.slice(dropped) } : run
  })
}

/**
 * Neighbours that look alike are merged, or their marks would collide as in `**a****b**`. They are
 * merged into copies because the paragraphs of a frame come here twice, first through `cellText`,
 * and their text would double.
 */
function formatRuns(runs: WordRun[]): string {
  const merged: WordRun[] = []
  for (const run of runs) {
    const last = merged.at(-1)
    if (last && last.bold === run.bold && last.italic === run.italic) last.text += run.text
    else merged.push({ ...run })
  }
  const marked = merged.map(({ text, bold, italic }) => {
    const words = italic ? emphasised(escapeMarkdown(text)) : escapeMarkdown(text)
    return bold ? strong(words) : words
  })
  return withEmphasis(marked.join(''))
}
