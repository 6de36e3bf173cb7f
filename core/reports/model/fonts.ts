type Generic = 'serif' | 'sans-serif' | 'monospace'

interface Font {
  /** The font itself, then what stands in where it isn't installed. */
  stack: string[]
  generic: Generic
}

const font = (generic: Generic, ...stack: string[]): Font => ({ stack, generic })

/** The fonts a brand may name without a warning, in the order of menus. */
export const FONTS: Readonly<Record<string, Font>> = {
  Newsreader: font('serif', 'Newsreader', 'Georgia', 'Times New Roman'),
  'IBM Plex Sans': font(
    'sans-serif',
    'IBM Plex Sans',
    '-apple-system',
    'Segoe UI',
    'Helvetica Neue',
    'Arial',
  ),
  'System UI': font('sans-serif', '-apple-system', 'Segoe UI', 'Helvetica Neue', 'Arial'),
  'Iowan Old Style': font('serif', 'Iowan Old Style', 'Georgia', 'Times New Roman'),
  Georgia: font('serif', 'Georgia', 'Times New Roman'),
  'Times New Roman': font('serif', 'Times New Roman', 'Times'),
  Palatino: font('serif', 'Palatino', 'Palatino Linotype', 'Book Antiqua', 'Georgia'),
  Baskerville: font('serif', 'Baskerville', 'Baskerville Old Face', 'Georgia'),
  Garamond: font('serif', 'Garamond', 'EB Garamond', 'Georgia'),
  Cambria: font('serif', 'Cambria', 'Georgia'),
  'Helvetica Neue': font('sans-serif', 'Helvetica Neue', 'Helvetica', 'Arial'),
  Helvetica: font('sans-serif', 'Helvetica', 'Helvetica Neue', 'Arial'),
  Arial: font('sans-serif', 'Arial', 'Helvetica'),
  'Avenir Next': font('sans-serif', 'Avenir Next', 'Avenir', 'Segoe UI', 'Arial'),
  Avenir: font('sans-serif', 'Avenir', 'Avenir Next', 'Segoe UI', 'Arial'),
  Futura: font('sans-serif', 'Futura', 'Century Gothic', 'Arial'),
  'Gill Sans': font('sans-serif', 'Gill Sans', 'Gill Sans MT', 'Calibri', 'Arial'),
  Optima: font('sans-serif', 'Optima', 'Candara', 'Arial'),
  'Segoe UI': font('sans-serif', 'Segoe UI', '-apple-system', 'Arial'),
  Calibri: font('sans-serif', 'Calibri', 'Carlito', 'Arial'),
  Verdana: font('sans-serif', 'Verdana', 'Geneva'),
  'Trebuchet MS': font('sans-serif', 'Trebuchet MS', 'Arial'),
  Menlo: font('monospace', 'Menlo', 'Consolas', 'Courier New'),
  'Courier New': font('monospace', 'Courier New', 'Courier'),
}

const spellings = new Map(Object.keys(FONTS).map((name) => [name.toLowerCase(), name]))

/** The name as `FONTS` spells it, whatever the letter case. */
export const knownName = (name: string): string | undefined => spellings.get(name.toLowerCase())

export const fontNamed = (name: string): Font | undefined => FONTS[knownName(name) ?? '']

export const knownFont = (name: string): boolean => knownName(name) !== undefined

/** What a style sheet names: the font, its stand-ins and a family that every machine has. */
export function fontStack(name: string, fallback: Generic): string {
  const { stack, generic } = fontNamed(name) ?? font(fallback, name)
  // A name is the researcher's text: a quote or a line break in it would let style rules in.
  const quoted = stack.map((each) =>
    each === '-apple-system' ? each : `"${each.replace(/["\\<>\p{Cc}]/gu, '')}"`,
  )
  return [...quoted, generic].join(', ')
}

/** Office programs know the system's own font by no name. */
export const officeFont = (name: string): string =>
  name.toLowerCase() === 'system ui' ? 'Helvetica Neue' : name
