import { MOST_IN_CELL } from '../../tables/markdown-table'
import { type HtmlToken, htmlAttribute } from './html-tokens'

type Tag = Exclude<HtmlToken, { kind: 'text' }>

interface Table {
  /** Its own tags: those of the tables within aren't among them. */
  tags: Tag[]
  around: Table | undefined
  hasInner: boolean
  /** The cell being read has its row for itself, as wide as several. */
  isAcross: boolean
  /** Another table stands in such a cell: below its sender and date, a mail's text. */
  hasInnerAcross: boolean
  rows: number
  columns: number
  /** Of the row being read. */
  cells: number
  /** Paragraphs, lists and lines in the cell being read, and in the fullest one. */
  blocks: number
  mostBlocks: number
  hasHeading: boolean
  /** In the cell being read, and in the cell with most. */
  headings: number
  mostHeadings: number
  /** The page's own heading. */
  hasTitle: boolean
  isData: boolean
  isLayout: boolean
}

const PART = /^(?:table|thead|tbody|tfoot|tr|td|th|caption)$/
const BLOCK = /^(?:p|div|ul|ol|dl|h[1-6]|blockquote|pre|hr|br)$/

/** No page is laid out by a table of so many tags; it would fill the memory. */
const MOST_TAGS = 500_000

/**
 * Letters and older pages put all their text into tables, to give it a place on the screen. Such a table's tags
 * become plain blocks here: in one cell, headings and lists would be a single line.
 */
export class LayoutTables {
  /** From a table's start up to its end, with the tables within: only then it is known what it is. */
  private waiting: HtmlToken[] = []
  private tables: Table[] = []
  private inner: Table | undefined

  /** Whether it keeps this piece of a page for later; `read` then gets all of the table. */
  keeps(token: HtmlToken, read: (token: HtmlToken) => void): boolean {
    const isTable = token.kind !== 'text' && token.name === 'table'
    if (!this.inner && !(isTable && token.kind === 'start')) return false
    this.waiting.push(token)
    if (isTable && token.kind === 'start') {
      this.inner = begun(token, this.inner)
      this.tables.push(this.inner)
    }
    if (token.kind !== 'text') {
      if (PART.test(token.name)) this.inner!.tags.push(token)
      if (token.kind === 'start') count(this.inner!, token)
      else if (isTable) this.inner = this.inner!.around
    }
    if (this.waiting.length === MOST_TAGS) this.tables = []
    if (!this.inner || this.waiting.length === MOST_TAGS) this.release(read)
    return true
  }

  /** At the page's end, a table may still be open. */
  release(read: (token: HtmlToken) => void): void {
    dissolve(this.tables)
    for (const token of this.waiting) read(token)
    this.inner = undefined
    this.waiting = []
    this.tables = []
  }
}

function begun({ attributes }: Tag, around: Table | undefined): Table {
  if (around) around.hasInner = true
  if (around?.isAcross) around.hasInnerAcross = true
  return {
    tags: [],
    around,
    hasInner: false,
    isAcross: false,
    hasInnerAcross: false,
    rows: 0,
    columns: 0,
    cells: 0,
    blocks: 0,
    mostBlocks: 0,
    hasHeading: false,
    headings: 0,
    mostHeadings: 0,
    hasTitle: false,
    isData: false,
    isLayout: /^(?:presentation|none)$/i.test(htmlAttribute(attributes, 'role')),
  }
}

function count(table: Table, { name, attributes }: Tag): void {
  if (name === 'tr') {
    table.rows++
    table.cells = 0
  } else if (name === 'td' || name === 'th') {
    table.columns = Math.max(table.columns, ++table.cells)
    table.blocks = 0
    table.headings = 0
    table.isAcross = table.cells === 1 && Number(htmlAttribute(attributes, 'colspan')) > 1
    table.isData ||= name === 'th'
  } else if (name === 'thead' || name === 'caption') table.isData = true
  else if (BLOCK.test(name)) {
    table.mostBlocks = Math.max(table.mostBlocks, ++table.blocks)
    if (/^h\d/.test(name)) {
      table.hasHeading = true
      table.mostHeadings = Math.max(table.mostHeadings, ++table.headings)
    }
    table.hasTitle ||= name === 'h1'
  }
}

/** `tables` in the order in which they begin. */
function dissolve(tables: readonly Table[]): void {
  for (const table of tables.toReversed()) {
    const { around } = table
    table.isLayout ||= !table.isData && givesPlaces(table)
    if (!table.isLayout || !around) continue
    around.hasHeading ||= table.hasHeading
    around.hasTitle ||= table.hasTitle
    around.mostHeadings = Math.max(around.mostHeadings, table.mostHeadings)
  }
  for (const table of tables) {
    // What it is in one place, it is in the next.
    table.isLayout ||= !table.isData && table.columns < 2 && table.around?.isLayout === true
    if (table.isLayout) for (const tag of table.tags) tag.name = 'div'
  }
}

/**
 * Cells that stand both beside and below each other belong together, headings or not. But in none of them is a
 * page's own heading, or a text of several sections.
 */
function givesPlaces({
  rows,
  columns,
  hasInner,
  hasInnerAcross,
  hasHeading,
  hasTitle,
  mostHeadings,
  mostBlocks,
}: Table): boolean {
  if (rows > 1 && columns > 1) return hasTitle || mostHeadings > 1 || hasInnerAcross
  return hasHeading || hasInner || (columns === 1 && mostBlocks > MOST_IN_CELL)
}
