import { officeFont } from '../../model/fonts'
import type { ReportTones } from '../../model/report-colours'
import type { ReportModel } from '../../model/report-model'
import { BODY_W, CHAPTER_INSET, SLIDE, TABLE_SHARE } from '../../model/slide-geometry'
import { hex, INK, LINE, MUTED, officeTones, WHITE_HEX } from '../office-look'

/** The brand's fonts and colours. */
export interface DeckStyles {
  heading: string
  body: string
  primary: string
  accent: string
  tones: ReportTones
}

export function deckStyles(model: Pick<ReportModel, 'look'>): DeckStyles {
  const { colours, fonts } = model.look
  return {
    heading: fontName(fonts.heading),
    body: fontName(fonts.body),
    primary: hex(colours.primary),
    accent: hex(colours.accent),
    tones: officeTones(model),
  }
}

/** A name is the researcher's text, and is written into the file as it stands. */
const fontName = (name: string): string => officeFont(name).replace(/["&<>\p{Cc}]/gu, '')

interface Colours {
  primary: string
  accent: string
  /** For words in the accent colour. */
  accentInk: string
  onAccent: string
  ink: string
  muted: string
  line: string
}

/** What a slide's pieces are drawn with. */
export interface SlideLook extends Colours {
  heading: string
  body: string
  /** Behind tables and charts, where the slide itself is too dark for them. */
  ground: string | null
  /** For boxes and tables, whose ground is light on every slide. */
  onLight: Colours
  tones: ReportTones
  /** Body type, in points. */
  size: number
  /** That of Markdown tables. */
  tableSize: number
  x: number
  w: number
  /** In a narrow column, pieces stack what stands side by side elsewhere. */
  narrow: boolean
  /** How far pictures are shrunk beyond the slide's scale. */
  pictures: number
}

export function slideLook(styles: DeckStyles, size: number, chapter: boolean): SlideLook {
  const { heading, body, tones } = styles
  const inset = chapter ? CHAPTER_INSET : 0
  return {
    heading,
    body,
    tones,
    size,
    tableSize: TABLE_SHARE * size,
    ...(chapter ? onDark(styles) : onLight(styles)),
    onLight: onLight(styles),
    ground: chapter ? WHITE_HEX : null,
    x: SLIDE.padX + inset / 2,
    w: BODY_W - inset,
    narrow: false,
    pictures: 1,
  }
}

const onLight = ({ primary, accent, tones }: DeckStyles): Colours => ({
  primary,
  accent,
  accentInk: tones.accentInk,
  onAccent: tones.onAccent,
  ink: INK,
  muted: MUTED,
  line: LINE,
})

const onDark = ({ accent, tones: { onAccent, onAccentMuted } }: DeckStyles): Colours => ({
  primary: onAccent,
  accent: onAccent,
  accentInk: onAccent,
  onAccent: accent,
  ink: onAccent,
  muted: onAccentMuted,
  line: onAccentMuted,
})

export const lightGround = (look: SlideLook): SlideLook => ({ ...look, ...look.onLight })
