import type { TextMarkedContent } from 'pdfjs-dist/types/src/display/api'

/** Stands before and behind the texts that belong together. */
export type TextMark = TextMarkedContent & { tag?: string | null }

/** What a tagged file calls a part of its text, and the one that it stands in. */
interface ToldElement {
  role: string
  within: string | null
  /** How many a cell covers. */
  columns?: number
  rows?: number
  /** Of a table's row. */
  cells?: string[]
  /** Of what is filled in. */
  isBox?: boolean
  isTicked?: boolean
}

/** As the mended library tells them: the elements of a page, and the one that each piece of its text belongs to. */
export interface ToldElements {
  type: 'elements'
  owners: (string | null)[]
  elements: Record<string, ToldElement>
}

/** A table's row, with its empty cells, too. */
export interface ToldRow {
  table: string
  cells: readonly { id: string; columns: number; rows: number }[]
}

/** A heading, a paragraph, or an item of a list. What goes on across pages has the same `id` on each. */
export interface ToldPart {
  id: string
  /** Of a heading, else 0. */
  level: number
  /** The items of lists that it stands in, from the innermost one. */
  items: readonly string[]
  cell: { id: string; row: ToldRow } | null
}

/** What stands within a part: a link, words in another type, the mark and the text of a list's item. */
const WITHIN =
  /^(?:Link|Span|Strong|Em|Code|Quote|Reference|Annot|Ruby|R[BTP]|Warichu|W[TP]|Sub|Lbl|LBody|NonStruct|Div|Form)$/
/** These may as well stand alone, as in a menu. */
const WITHIN_TEXT = /^(?:Link|Span|Strong|Em|Code|Quote|Reference|Annot)$/
const CELL = /^T[DH]$/
const WHOLE = /^(?:P|H[1-6]?|Title|Caption|BlockQuote|TOCI|BibEntry|Note|FENote|LI|T[DH])$/

const HEADING = /^H([1-6]?)$/
/** Of one whose level isn't told. */
const USUAL_LEVEL = 2

/** Deeper ones stand in themselves. */
const DEEPEST = 100

/** What stands in one, if the file tells. */
interface ToldText {
  told?: ToldPart | null | undefined
}

/** What the file doesn't tell of may stand in any part: the dots before the numbers of a table of contents do. */
export const isInOther = (text: ToldText, { told }: ToldText): boolean =>
  Boolean(text.told && told) && text.told!.id !== told!.id

/** Ends the part of what stands in a picture's frame, as its caption. */
export const IN_FIGURE = ' in figure'

function isInFigure(owner: string, elements: ToldElements['elements']): boolean {
  for (let id: string | null = owner, at = 0; id && at < DEEPEST; id = elements[id]!.within, at++)
    if (elements[id]!.role === 'Figure') return true
  return false
}

export interface PieceOfText {
  /** Null for what only shows on the page: browsers have no role for many of its blocks. */
  told: ToldPart | null
  /** What all pieces of a paragraph have in common, also of one that isn't told. */
  part: string | undefined
}

/** Follows the marks between a page's texts, and knows what the text behind them belongs to. */
export class OpenPieces {
  private page: ToldElements | null = null
  private readonly pieces = new Map<string, PieceOfText>()
  private readonly holders = new Set<string | null>()
  /** What has whole parts in it: its own texts are none of one, as those beside each other in a row. */
  private readonly frames = new Set<string | null>()
  /** What has a text of its own, and no other parts only. */
  private readonly texts = new Set<string | null>()
  private readonly rows = new Map<string, ToldRow>()
  private readonly open: (PieceOfText | undefined)[] = []

  get innermost(): PieceOfText | undefined {
    return this.open.at(-1)
  }

  see(mark: ToldElements | TextMark): void {
    if ('owners' in mark) {
      this.page = mark
      for (const { within } of Object.values(mark.elements)) this.holders.add(within)
      for (const [id, { role, within }] of Object.entries(mark.elements)) {
        const isWhole = WHOLE.test(role)
        if (!isWhole && !WITHIN.test(role)) this.frames.add(id)
        if (isWhole || (this.holders.has(id) && !WITHIN_TEXT.test(role))) this.frames.add(within)
      }
      for (const owner of mark.owners) if (owner) this.texts.add(mark.elements[owner]!.within)
    } else if (!mark.type.startsWith('begin')) this.open.pop()
    else if (mark.id) this.open.push(this.pieceAt(Number(/_mc(\d+)$/.exec(mark.id)?.[1] ?? -1)))
    // Headers and footers are no part of the text around them.
    else this.open.push(mark.tag === 'Artifact' ? undefined : this.innermost)
  }

  /** The piece of the page with a number. */
  pieceAt(number: number): PieceOfText | undefined {
    const owner = this.page?.owners[number]
    if (!owner) return undefined
    let piece = this.pieces.get(owner)
    if (!piece) {
      const { elements } = this.page!
      const whole = partOf(owner, elements, this.rows)
      // A mail's quote has paragraphs of its own, and quotes between them.
      const isFrame =
        whole && elements[whole.id]!.role === 'BlockQuote' && this.frames.has(whole.id)
      const told = isFrame ? null : whole
      const block = told?.id ?? this.blockOf(owner, elements)
      piece = { told, part: !told && isInFigure(owner, elements) ? block + IN_FIGURE : block }
      this.pieces.set(owner, piece)
    }
    return piece
  }

  private blockOf(owner: string, elements: ToldElements['elements']): string {
    const { role, within } = elements[owner]!
    const isWithin = WITHIN.test(role) && !this.holders.has(owner) && !this.frames.has(within)
    let block = isWithin && within ? within : owner
    for (;;) {
      const { role, within } = elements[block]!
      const isWhole = !WITHIN_TEXT.test(role) || !this.texts.has(within) || this.frames.has(within)
      if (!within || isWhole) return block
      block = within
    }
  }
}

function partOf(
  owner: string,
  elements: ToldElements['elements'],
  rows: Map<string, ToldRow>,
): ToldPart | null {
  const around: (ToldElement & { id: string })[] = []
  for (let id: string | null = owner; id && around.length < DEEPEST; id = elements[id]!.within)
    around.push({ id, ...elements[id]! })
  const whole = around.find(({ role }) => !WITHIN.test(role))
  if (!whole || !WHOLE.test(whole.role)) return null
  const [, level] = HEADING.exec(whole.role) ?? []
  const [cell, row, table] = [CELL, /^TR$/, /^Table$/].map((kind) =>
    around.find(({ role }) => kind.test(role)),
  )
  const rowOf = (id: string, table: string): ToldRow => {
    const cells = elements[id]!.cells!.map((cell) => {
      const { columns = 1, rows = 1 } = elements[cell]!
      return { id: cell, columns, rows }
    })
    const row = rows.get(id) ?? { table, cells }
    rows.set(id, row)
    return row
  }
  return {
    id: whole.id,
    level: whole.role === 'Title' ? 1 : level === undefined ? 0 : Number(level) || USUAL_LEVEL,
    items: around.filter(({ role }) => role === 'LI').map(({ id }) => id),
    cell: cell && row && table ? { id: cell.id, row: rowOf(row.id, table.id) } : null,
  }
}
