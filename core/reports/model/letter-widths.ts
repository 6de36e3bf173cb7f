/** Chinese, Japanese and Korean letters take the room of two. */
export const WIDE_LETTER =
  /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe6f\uff00-\uff60\uffe0-\uffe6]|\p{Extended_Pictographic}/u

/**
 * What letters take of a line, to the type's size: usually, as in Arial, Georgia, IBM
 * Plex Sans and Newsreader, and in the bold of the widest fonts, which may stand in.
 */
const LETTERS: readonly [letters: RegExp, usual: number, widest: number][] = [
  [/\p{M}/u, 0, 0],
  [WIDE_LETTER, 1, 1.05],
  [/[ijlI.,:;'’‘|!\s]/, 0.27, 0.38],
  [/[frt()\-“”"]/, 0.35, 0.49],
  // A number cut in two reads as another one.
  [/\d/, 0.57, 0.74],
  [/[W%]/, 0.85, 1.13],
  [/[mwM@]/, 0.85, 1.05],
  [/\p{Script=Arabic}/u, 0.48, 0.8],
  [/\p{Lu}/u, 0.68, 0.83],
]
const OTHERS = [0.54, 0.715] as const

type Widths = readonly [usual: number, widest: number]
const known = new Map<string, Widths>()

function widthsOf(letter: string): Widths {
  const kept = known.get(letter)
  if (kept) return kept
  const [, ...found] = LETTERS.find(([letters]) => letters.test(letter)) ?? ['', ...OTHERS]
  known.set(letter, found)
  return found
}

const widthIn =
  (font: 0 | 1) =>
  (text: string): number => {
    let width = 0
    for (const letter of text) width += widthsOf(letter)[font]
    return width
  }

export const usualWidth = widthIn(0)
export const widestWidth = widthIn(1)
