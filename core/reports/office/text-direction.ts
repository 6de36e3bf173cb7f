const LETTER = /\p{L}/u
const FROM_RIGHT =
  '\\p{Script=Arabic}\\p{Script=Hebrew}\\p{Script=Syriac}\\p{Script=Thaana}\\p{Script=Nko}'
const RIGHT_TO_LEFT = new RegExp(`[${FROM_RIGHT}]`, 'u')
/** From the first such letter to the last, with what stands between them. */
const stretches = (letter: string) => new RegExp(`(${letter}(?:\\P{L}*${letter})*)`, 'u')
const RIGHT_TO_LEFT_STRETCH = stretches(`[${FROM_RIGHT}]`)
const LEFT_TO_RIGHT_STRETCH = stretches(`(?:(?![${FROM_RIGHT}])\\p{L})`)

/** Whether a text's first letter is of a script read from the right; null without letters. */
export function runsToLeft(text: string): boolean | null {
  const letter = LETTER.exec(text)?.[0]
  return letter === undefined ? null : RIGHT_TO_LEFT.test(letter)
}

/** A paragraph's text cut where the direction turns; what has none goes with the paragraph. */
export const byDirection = (
  text: string,
  paragraphRunsToLeft: boolean,
): { text: string; runsToLeft: boolean }[] =>
  text
    .split(paragraphRunsToLeft ? LEFT_TO_RIGHT_STRETCH : RIGHT_TO_LEFT_STRETCH)
    .map((piece, index) => ({
      text: piece,
      runsToLeft: index % 2 === 1 ? !paragraphRunsToLeft : paragraphRunsToLeft,
    }))
    .filter((piece) => piece.text)
