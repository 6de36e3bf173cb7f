import type { BrandPreset } from './brand-preset'
import { BLACK, clamp, contrast, fromHsl, mixColour, onColour, toHsl, WHITE } from './colours'

type Coloured = Pick<BrandPreset, 'colours'>

/** The same in every brand. */
export const NEUTRALS = {
  ink: '#1d1c1a',
  muted: '#625e57',
  line: '#e0d9cc',
  paper: '#fbf9f5',
} as const

/** What an Analysis draws its charts in. */
export interface ChartColours {
  primary: string
  accent: string
  /** Six colours for groups, the accent first. */
  palette: string[]
  better: string
  worse: string
  neutral: string
  light: string
  muted: string
  grid: string
}

/** The turns from the accent's hue that give the palette's other colours. */
const PALETTE_TURNS = [180, 60, 240, 120, 300]
/** Better is green and worse is red in every brand. */
const GREEN = 145
const RED = 6

export function chartColours({ colours: { primary, accent } }: Coloured): ChartColours {
  const { hue, saturation, lightness } = toHsl(accent)
  const tone = (turned: number) =>
    fromHsl(turned, clamp(saturation, 0.4, 0.7), clamp(lightness, 0.35, 0.55))
  return {
    primary,
    accent,
    palette: [accent, ...PALETTE_TURNS.map((turn) => tone(hue + turn))],
    better: tone(GREEN),
    worse: tone(RED),
    neutral: mixColour(primary, WHITE, 0.62),
    light: mixColour(accent, WHITE, 0.82),
    muted: mixColour(primary, WHITE, 0.35),
    grid: mixColour(primary, WHITE, 0.88),
  }
}

/** What every form of a report marks its text with, beside the brand's own colours. */
export interface ReportTones {
  /** The accent for words on a light ground: darker where the accent itself is hard to read. */
  accentInk: string
  /** Behind boxes. */
  accentTint: string
  onAccent: string
  onAccentMuted: string
  better: string
  worse: string
  onWorse: string
  worseTint: string
  worseInk: string
  neutralTint: string
  panel: string
}

export function reportTones(brand: Coloured): ReportTones {
  const { accent } = brand.colours
  const onAccent = onColour(accent)
  const { better, grid: neutralTint, ...chart } = chartColours(brand)
  const worse = readable(chart.worse)
  return {
    accentInk: readable(accent),
    accentTint: mixColour(accent, WHITE, 0.92),
    onAccent,
    onAccentMuted: mixColour(onAccent, accent, 0.3),
    // A table writes in it, where a chart fills whole bars.
    better: readable(better),
    worse,
    onWorse: onColour(worse),
    worseTint: mixColour(worse, WHITE, 0.84),
    worseInk: mixColour(worse, BLACK, 0.3),
    neutralTint,
    panel: mixColour(brand.colours.primary, WHITE, 0.94),
  }
}

/** What WCAG asks of text. */
const READABLE = 4.5

function readable(colour: string): string {
  let ink = colour
  for (let share = 0.05; contrast(ink, WHITE) < READABLE; share += 0.05)
    ink = mixColour(colour, BLACK, share)
  return ink
}
