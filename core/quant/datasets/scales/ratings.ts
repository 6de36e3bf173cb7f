/** `4/5`, `7 out of 10`, `3 von 5 Sternen` */
const OUT_OF =
  /^(\d\d?)( ?(?:\/|out of|of|von|sur|de|su|van|av|af|z|ze|из|από) ?(\d\d?)(?: \p{L}+)?)$/u
const MOST = 10

/** `★★★☆☆`, `⭐⭐⭐` */
const STARS = /^((?:[★⭐🌟]\ufe0f?)+)([☆✩]*)$/u
const USUAL_STARS = 5

/** Each rating from the lowest to the highest, also those that nobody gave; null where these are no ratings. */
export const ratingsAmong = (answers: readonly string[]): string[] | null =>
  outOf(answers) ?? stars(answers)

function outOf(answers: readonly string[]): string[] | null {
  const found = answers.map((answer) => OUT_OF.exec(answer))
  const [, , behind = '', most] = found[0] ?? []
  const highest = Number(most)
  // Where the first answer is no rating, `highest` is NaN and fails here too.
  if (!(highest > 2 && highest <= MOST)) return null
  // `behind` must agree to the letter, blanks included: `4/5` beside `3 / 5` gives null.
  if (!found.every((each) => each?.[2] === behind && Number(each[1]) <= highest)) return null
  // 0 is a point only where somebody gave it: `0/5` and `4/5` make six points.
  const lowest = found.some((each) => each?.[1] === '0') ? 0 : 1
  return Array.from({ length: highest - lowest + 1 }, (_, at) => `${lowest + at}${behind}`)
}

function stars(answers: readonly string[]): string[] | null {
  const found = answers.map((answer) => STARS.exec(answer))
  if (!found.every((each) => each !== null)) return null
  // Spreading counts `🌟` as one; a variation selector left in would count as another star.
  const given = found.map(([, full = '']) => [...full.replaceAll('\ufe0f', '')])
  const [[star = ''] = []] = given
  const [empty = ''] = found.flatMap(([, , rest]) => rest?.[0] ?? [])
  // `★★☆` shows its own length, 3; with no empty star anywhere, `⭐⭐⭐` still gets 5 points.
  const highest = Math.max(
    empty ? 0 : USUAL_STARS,
    ...found.map(([answer]) => [...answer.replaceAll('\ufe0f', '')].length),
  )
  // Keyed by full stars, so given answers come back as written and only gaps are built.
  const written = new Map(given.map((each, at) => [each.length, answers[at]!]))
  return Array.from(
    { length: highest },
    (_, at) => written.get(at + 1) ?? star.repeat(at + 1) + empty.repeat(highest - at - 1),
  )
}
