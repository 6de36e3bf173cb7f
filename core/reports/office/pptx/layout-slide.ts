/*
 * Works out how the parts of one section fit on a slide. `layoutSlide` tries smaller and smaller
 * pictures; for each try `laidOut` builds the heading and the columns and shrinks everything until
 * it fits or the smallest scale is reached. Nothing is drawn here: the result holds the pieces
 * with the scale, the gap and the tops that they must be drawn with. `columnsOf` chooses between
 * two equal columns, a picture beside a panel, and a single column.
 */
import { sectionTop } from '../../model/headings'
import type { ReportPart } from '../../model/report-model'
import {
  BODY_GAP,
  BODY_PT,
  EVIDENCE_GAP,
  EVIDENCE_W,
  HEAD_GAP,
  PANEL_W,
  SLIDE,
  SPLIT_GAP,
  TABLE_SHARE,
} from '../../model/slide-geometry'
import {
  opensChapter,
  slideEvidence,
  slideHead,
  slideSplit,
  slideTablePt,
  slideType,
  textSlide,
} from '../../model/slide-layout'
import { PANEL_PAD, panelPiece } from './box-pieces'
import { clipSlidePiece } from './quote-pieces'
import type { SlidePiece } from './slide-canvas'
import { type DeckStyles, type SlideLook, slideLook } from './slide-look'
import { type SlideMedia, slidePieces } from './slide-pieces'
import { stackHeight } from './stack'
import { headingPiece } from './text-pieces'

/** How a section becomes a slide. */
export interface SlideLayout {
  chapter: boolean
  look: SlideLook
  headPiece: SlidePiece | null
  /** Left to right. */
  columns: SlidePiece[][]
  /** Between pieces, at scale 1. */
  gap: number
  /** How far all is shrunk. */
  scale: number
  /**
   * False if it is still too tall at the smallest scale; the layout is returned all the same.
   */
  fits: boolean
  columnTop(column: readonly SlidePiece[]): number
}

const ROOM = SLIDE.bottom - SLIDE.top
/** Shrinking goes on while the scale is above it, so the smallest one drawn is 0.6. */
const MIN_SCALE = 0.62
const STEP = 0.04
/** In a panel, type is no larger. */
const PANEL_PT = 15

/** Pictures give way before words get hard to read: by these shares, in this order. */
const PICTURES = [1, 0.8, 0.65, 0.5, 0.4]
/**
 * Below this scale, smaller pictures are tried first, even if all would fit.
 */
export const READABLE = 0.8

/**
 * The first try that fits at a readable scale wins. If full pictures need a scale of 0.72 and
 * pictures at 0.8 need 0.84, the second is taken. If no try is good enough, the last one stays,
 * with the smallest pictures.
 */
export function layoutSlide(
  parts: readonly ReportPart[],
  styles: DeckStyles,
  media: SlideMedia,
): SlideLayout {
  const hasPictures = parts.some(
    (part) => part.kind === 'image' || (part.kind === 'output' && part.output === 'chart'),
  )
  let layout: SlideLayout | undefined
  for (const pictures of hasPictures ? PICTURES : [1]) {
    layout = laidOut(parts, { styles, media, pictures })
    if (layout.fits && layout.scale >= READABLE) break
  }
  // Both lists have at least one entry, so the loop has set it.
  return layout!
}

function laidOut(
  parts: readonly ReportPart[],
  { styles, media, pictures }: { styles: DeckStyles; media: SlideMedia; pictures: number },
): SlideLayout {
  const density = slideType(parts)
  const chapter = opensChapter(parts)
  const look = {
    ...slideLook(styles, BODY_PT[density], chapter),
    tableSize: slideTablePt(parts),
    pictures,
  }
  const gap = BODY_GAP[density]
  const [first] = parts
  // A clip on its own has its own piece for the slide, without a heading and without shrinking.
  if (parts.length === 1 && first?.kind === 'clip')
    return {
      chapter,
      look,
      headPiece: null,
      columns: [[clipSlidePiece(first, media.clips, look)]],
      gap,
      scale: 1,
      fits: true,
      columnTop: () => SLIDE.top,
    }

  const { head, body } = slideHead(parts)
  const headPiece = head === null ? null : headingPiece(head, look)
  // `sectionTop` gets all the slide's parts, not just those shown in a column, so that every
  // column works from the same top.
  const pieces = (shown: readonly ReportPart[], narrowed: SlideLook) =>
    shown.flatMap((part) => slidePieces(part, narrowed, { ...media, top: sectionTop(parts) }))
  const columns = columnsOf(body, { look, gap, pieces })

  const headHeight = (scale: number) => (headPiece ? headPiece.height(scale) + HEAD_GAP * scale : 0)
  const columnHeight = (column: readonly SlidePiece[], scale: number) =>
    stackHeight(column, gap * scale, scale)
  // The columns stand side by side, so only the tallest counts.
  const height = (scale: number) =>
    headHeight(scale) + Math.max(...columns.map((column) => columnHeight(column, scale)))

  let scale = 1
  // Rounded at each step, as repeated subtraction would drift: five steps must give exactly 0.8 to
  // pass the check against `READABLE`.
  while (scale > MIN_SCALE && height(scale) > ROOM) scale = Number((scale - STEP).toFixed(2))

  const top = SLIDE.top + headHeight(scale)
  const startsAtTop = headPiece !== null || density === 'packed' || textSlide(body)
  return {
    chapter,
    look,
    headPiece,
    columns,
    gap,
    scale,
    fits: height(scale) <= ROOM + 0.01,
    // Otherwise a column is centred in what is left: one 3 high in a room of 5 starts 1 lower.
    // `Math.max` keeps one that is too tall from moving up into the heading's room.
    columnTop: (column) =>
      startsAtTop ? top : top + Math.max(0, (SLIDE.bottom - top - columnHeight(column, scale)) / 2),
  }
}

function columnsOf(
  body: readonly ReportPart[],
  {
    look,
    gap,
    pieces,
  }: {
    look: SlideLook
    gap: number
    pieces: (shown: readonly ReportPart[], look: SlideLook) => SlidePiece[]
  },
): SlidePiece[][] {
  const split = slideSplit(body)
  if (split) {
    const w = (look.w - SPLIT_GAP) / 2
    const column: SlideLook = { ...look, w, narrow: true }
    return [
      pieces(split.main, column),
      pieces(split.quotes, { ...column, x: look.x + w + SPLIT_GAP }),
    ]
  }
  const evidence = slideEvidence(body)
  if (!evidence) return [pieces(body, look)]
  const visual = pieces([evidence.visual], { ...look, w: EVIDENCE_W })
  const panel = { ...look, x: look.x + EVIDENCE_W + EVIDENCE_GAP, w: PANEL_W }
  // Also the base of the table size below, so that a table in the panel shrinks with its text.
  const size = Math.min(PANEL_PT, look.size)
  const inner = pieces(evidence.panel, {
    ...panel,
    size,
    tableSize: TABLE_SHARE * size,
    x: panel.x + PANEL_PAD,
    w: PANEL_W - 2 * PANEL_PAD,
    narrow: true,
  })
  // The picture's height at the same scale, so that the panel never ends above the picture's lower
  // edge.
  const least = (scale: number) => stackHeight(visual, gap * scale, scale)
  return [visual, [panelPiece(inner, { look: panel, gap, least })]]
}
