import { byOpposites } from './opposites'

/** Languages that part no words are compared letter by letter. */
const PARTS_NO_WORDS = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u

type Words = readonly string[]

/** Without the words that all have, wherever they stand: `gar nicht` of `Trifft gar nicht auf mich zu`. */
function withoutShared(answers: readonly Words[]): Words[] {
  const isShared = (word: string) => answers.every((answer) => answer.includes(word))
  return answers.map((answer) => answer.filter((word) => !isShared(word)))
}

/** How many words all begin with. */
function sharedStart(answers: readonly Words[]): number {
  const [first = []] = answers
  const end = first.findIndex((word, at) => answers.some((answer) => answer[at] !== word))
  return end < 0 ? first.length : end
}

/** Without what all begin and end with: `much worse` of `Much worse than expected`. */
function withoutFrame(answers: readonly Words[]): Words[] {
  const start = sharedStart(answers)
  const inner = answers.map((answer) => answer.slice(start))
  const end = sharedStart(inner.map((answer) => [...answer].reverse()))
  return inner.map((answer) => answer.slice(0, answer.length - end))
}

/** `ne … jamais` and `никогда не` say "not" twice. */
const NEVER =
  'jamais|pas|rien|nunca|nada|mai|niente|per niente|per nulla|affatto|никогда|ніколи|никога|nigdy|nikdy|nikad|soha|niciodata|deloc|ποτε|καθολου'
const SAID_TWICE = new RegExp(
  `^(?:ne|n|no|non|nao|nu|δεν|не|nie|nem) (?=(?:${NEVER})(?!\\p{L}))|(?<=^(?:${NEVER})) (?:не|nie|ne|nem)$`,
  'u',
)

/** With fewer, what they share tells nothing. */
const FEWEST = 3

type Order = (points: readonly string[]) => readonly string[] | undefined | null

/**
 * The answers from low to high where they say the same but for how much, how often or which way: what they share may
 * be anything, and `order` knows the rest. They are as `pointOf` gives them.
 */
export function byWhatDiffers(answers: readonly string[], order: Order): readonly string[] | null {
  if (answers.length < FEWEST) return null
  const blank = answers.some((answer) => PARTS_NO_WORDS.test(answer)) ? '' : ' '
  const words = answers.map((answer) => answer.split(blank))
  const inOrder = (rests: readonly Words[], by: Order): readonly string[] | null => {
    const points = rests.map((rest) => rest.join(blank).replace(SAID_TWICE, ''))
    const isShorter = points.some((point, at) => point !== answers[at])
    // `Room 1`, `Room 2`
    const isTold = points.every((point) => point !== '' && !/\d/.test(point))
    if (!isShorter || !isTold || new Set(points).size < points.length) return null
    return by(points)?.map((point) => answers[points.indexOf(point)]!) ?? null
  }
  const found = inOrder(withoutShared(words), order) ?? inOrder(withoutFrame(words), order)
  if (found) return found
  // The middle may have words of its own, as `As expected`.
  for (const [middle, own] of words.entries()) {
    const framed = withoutFrame(words.filter((_, at) => at !== middle))
    const withMiddle = inOrder(framed.toSpliced(middle, 0, own), byOpposites)
    if (withMiddle) return withMiddle
  }
  return null
}
