import { FONTS, fontNamed } from '../model/fonts'

/**
 * What stands in for a brand's font where it isn't installed: most who open the file
 * have never heard of it. PowerPoint and Word pick a font by these marks.
 */
interface FontMarks {
  standIn: string
  /** The stand-in's shape, as fonts tell it. */
  panose: string
  family: 'roman' | 'swiss' | 'modern'
  pitch: 'variable' | 'fixed'
  /** Family and pitch as PowerPoint writes them. */
  pitchFamily: number
}

const MARKS = {
  serif: { panose: '02040502050405020303', family: 'roman', pitch: 'variable', pitchFamily: 18 },
  'sans-serif': {
    panose: '020B0604020202020204',
    family: 'swiss',
    pitch: 'variable',
    pitchFamily: 34,
  },
  monospace: { panose: '02070309020205020404', family: 'modern', pitch: 'fixed', pitchFamily: 49 },
} as const

/** On every Mac and every PC with Office. */
const COMMON = { serif: 'Georgia', 'sans-serif': 'Arial', monospace: 'Courier New' } as const

export function fontMarks(name: string): FontMarks {
  const { generic } = fontNamed(name) ?? FONTS.Arial!
  return { standIn: COMMON[generic], ...MARKS[generic] }
}

/** Fonts of the list that have Arabic and Hebrew letters; none has Chinese, Japanese or Korean ones. */
const WITH_ARABIC = new Set(['Arial', 'Times New Roman', 'Courier New', 'Segoe UI'])

/** Which letters to leave to the program's own fonts; nobody knows what a font outside the list has. */
export const lacksLetters = (name: string): { asian: boolean; arabic: boolean } => {
  const isKnown = fontNamed(name) !== undefined
  return { asian: isKnown, arabic: isKnown && !WITH_ARABIC.has(name) }
}
