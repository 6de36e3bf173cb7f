const LETTER = /\p{L}/u
const RIGHT_TO_LEFT =
  /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u

/** Whether a text's first letter is of a script read from the right; null without letters. */
export function runsToLeft(text: string): boolean | null {
  const letter = LETTER.exec(text)?.[0]
  return letter === undefined ? null : RIGHT_TO_LEFT.test(letter)
}
