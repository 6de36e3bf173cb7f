import { parseMarkdown } from '../../records/model/markdown-blocks'
import { headingText } from './headings'
import type { ImagePart, OutputPart, QuotePart, ReportPart } from './report-model'
import {
  BODY_GAP,
  BODY_PT,
  BODY_W,
  type Density,
  HEAD_GAP,
  READING_W,
  SLIDE,
  TABLE_PT,
  TABLE_SHARE,
} from './slide-geometry'
import { readableColumns, tableHeight } from './table-columns'
import { drawnLines, headHeight, lineHeight } from './text-estimates'
import { partsWords } from './word-count'

/** Which layout a slide gets. Page, fitting and PowerPoint file all ask here. */

/** Beside the quotes of a split slide. */
const SPLIT_WORDS = 80
/** In the panel of an evidence slide. */
const PANEL_WORDS = 120
const PANEL_QUOTES = 2
/** A longer panel is set smaller. */
export const PANEL_LONG = 60
/** What a part that is no plain text counts as, for its room in the panel. */
const BOX_WORDS = 12

/** Of the whole section, its heading included. */
export function slideDensity(parts: readonly ReportPart[]): Density {
  const words = partsWords(parts)
  if (words > 170) return 'packed'
  const quotes = parts.filter(({ kind }) => kind === 'quote').length
  return words > 90 || quotes > 2 ? 'dense' : 'normal'
}

/** The heading that a section opens with, and the rest. */
export function slideHead(parts: readonly ReportPart[]): {
  head: string | null
  body: ReportPart[]
} {
  const [first, ...others] = parts
  const [line = '', ...below] = first?.kind === 'text' ? first.markdown.split('\n') : []
  const head = headingText(line)
  if (head === null) return { head, body: [...parts] }
  const markdown = below.join('\n').trim()
  return { head, body: markdown ? [{ kind: 'text', markdown }, ...others] : others }
}

const isQuote = (part: ReportPart): part is QuotePart => part.kind === 'quote'
const isVisual = (part: ReportPart): part is OutputPart | ImagePart =>
  part.kind === 'output' || part.kind === 'image'
/** What stands in a narrow column; a clip needs its room. */
const isNarrow = (part: ReportPart): boolean =>
  part.kind === 'text' ||
  part.kind === 'action' ||
  part.kind === 'finding' ||
  (isQuote(part) && !part.clip)

/** Quotes beside what they are about. */
export function slideSplit(
  body: readonly ReportPart[],
): { main: ReportPart[]; quotes: QuotePart[] } | null {
  const quotes = body.filter(isQuote)
  const main = body.filter((part) => !isQuote(part))
  const splits =
    body.every(isNarrow) &&
    quotes.length > 0 &&
    main.some(({ kind }) => kind === 'finding') &&
    partsWords(main) <= SPLIT_WORDS
  return splits ? { main, quotes } : null
}

/** One picture or table beside a panel that reads it. A slide that splits is none. */
export function slideEvidence(
  body: readonly ReportPart[],
): { visual: OutputPart | ImagePart; panel: ReportPart[] } | null {
  const [visual, ...others] = body.filter(isVisual)
  const panel = body.filter((part) => !isVisual(part))
  const shows =
    visual !== undefined &&
    others.length === 0 &&
    panel.length > 0 &&
    panel.every(isNarrow) &&
    panel.filter(isQuote).length <= PANEL_QUOTES &&
    partsWords(panel) <= PANEL_WORDS
  return shows ? { visual, panel } : null
}

export const panelLength = (panel: readonly ReportPart[]): number =>
  partsWords(panel) + BOX_WORDS * panel.filter(({ kind }) => kind !== 'text').length

const isReading = ({ kind }: ReportPart): boolean =>
  kind === 'text' || kind === 'questions' || kind === 'sample'

/** Only text, lists of questions and samples: it starts at the top. */
export const textSlide = (body: readonly ReportPart[]): boolean =>
  body.length > 0 && body.every(isReading)

/** Of the room under the heading: fonts differ. */
const FILLED = 0.85
const LIST_ITEM = /^\s*(?:[-*+]|\d+[.)])\s/
/** Between the items of a list, in inches. */
const ITEM_GAP = 0.08

/** The cells of each Markdown table, as they are shown. */
const tablesIn = (markdown: string): string[][][] =>
  parseMarkdown(markdown).flatMap((block) =>
    block.kind === 'table'
      ? [block.rows.map((row) => row.map((runs) => runs.map(({ text }) => text).join('')))]
      : [],
  )

function heightOfTable(rows: readonly string[][], size: number): number {
  const { pt, shares } = readableColumns(rows, BODY_W, [size])
  return tableHeight(
    rows,
    pt,
    shares.map((share) => share * BODY_W),
  )
}

const tableType = (type: Density): number => TABLE_SHARE * BODY_PT[type]

/** How much of its room a slide's body fills in a type; null where it isn't text alone. */
function fillingOf(
  parts: readonly ReportPart[],
): ((type: Density, tablePt?: number) => number) | null {
  const { head, body } = slideHead(parts)
  if (body.some(({ kind }) => kind !== 'text')) return null
  const texts = body.flatMap((part) => (part.kind === 'text' ? part.markdown : []))
  const lines = texts.flatMap((text) => text.split('\n'))
  const written = lines.filter((line) => line.trim() && !line.startsWith('|'))
  const text = written.map((line) => line.replace(/\]\([^)]*\)|[*_`[]/g, '')).join('\n')
  const tables = texts.flatMap(tablesIn)
  const items = written.filter((line) => LIST_ITEM.test(line)).length
  const room = SLIDE.bottom - SLIDE.top - headHeight(head ?? '') - HEAD_GAP
  return (type, tablePt = tableType(type)) => {
    const pt = BODY_PT[type]
    const gaps = items * ITEM_GAP + (written.length - items) * BODY_GAP[type]
    const textHeight = text ? drawnLines(text, pt, READING_W) * lineHeight(pt) : 0
    const tableRoom = tables.reduce(
      (sum, rows, at) => sum + heightOfTable(rows, tablePt) + (text || at > 0 ? BODY_GAP[type] : 0),
      0,
    )
    return (textHeight + gaps + tableRoom) / room
  }
}

/** What a slide's type goes by: words and tables that stand alone take the room they have. */
export function slideType(parts: readonly ReportPart[]): Density {
  const density = slideDensity(parts)
  const filling = fillingOf(parts)
  const types = ['normal', 'dense'] as const
  return types.find((type) => type === density || (filling && filling(type) <= FILLED)) ?? density
}

/** The size of a slide's Markdown tables, which take what room is left: cells have some to spare. */
export function slideTablePt(parts: readonly ReportPart[]): number {
  const type = slideType(parts)
  const filling = fillingOf(parts)
  const larger = [tableType('normal'), ...TABLE_PT].filter((pt) => pt > tableType(type))
  return larger.find((pt) => filling && filling(type, pt) <= 1) ?? tableType(type)
}

export const opensChapter = (parts: readonly ReportPart[]): boolean =>
  parts.some(({ kind }) => kind === 'question')

/** A page shows the picture first, then what is read from it. */
export function documentOrder(parts: readonly ReportPart[]): ReportPart[] {
  const { head, body } = slideHead(parts)
  const evidence = slideSplit(body) ? null : slideEvidence(body)
  if (!evidence) return [...parts]
  const heading: ReportPart[] = head === null ? [] : [{ kind: 'text', markdown: `## ${head}` }]
  return [...heading, evidence.visual, ...evidence.panel]
}
