/*
 * Feeds small written-out tables to `guessesOf` and checks the type, the scales and the answers it
 * gives back. `column` unfolds a text into cells, `guessesFor` lines up the columns as rows, and
 * the tests read the guesses in the order of the columns.
 */
import { expect, test } from 'vitest'
import { guessesOf } from '../guess-variables'

/** `Agree × 40` stands for forty such answers. */
const column = (text: string): string[] =>
  text.split(' / ').flatMap((answer) => {
    // The count is still text here, hence `Number` below; without ` × ` it is 1, so `Agree /
    // Disagree` makes two cells.
    const [one = '', count = 1] = answer.split(' × ')
    return Array<string>(Number(count)).fill(one)
  })

/**
 * Shorter columns are filled up with empty cells: in the last test `Food` has 100 answers, so
 * `Staff` gets 97 blanks after its 3.
 */
function guessesFor(columns: Record<string, string>) {
  const cells = Object.values(columns).map(column)
  const length = Math.max(...cells.map((each) => each.length))
  const rows = Array.from({ length }, (_, row) => cells.map((each) => each[row] ?? ''))
  return guessesOf({ columns: Object.keys(columns), questions: [], rows })
}

test.each([
  [
    'Extremely satisfied / Somewhat dissatisfied',
    'Extremely dissatisfied | Somewhat dissatisfied | Neither satisfied nor dissatisfied | Somewhat satisfied | Extremely satisfied',
  ],
  [
    'Definitely yes / Probably not',
    'Definitely not | Probably not | Might or might not | Probably yes | Definitely yes',
  ],
  ['A great deal / A little', 'None at all | A little | A moderate amount | A lot | A great deal'],
  ['None / A lot / A little', 'None | A little | A moderate amount | A lot | A great deal'],
  [
    'Always / Most of the time',
    'Never | Sometimes | About half the time | Most of the time | Always',
  ],
  [
    'Slightly tasty / Very tasty / Moderately tasty',
    'Not at all tasty | Slightly tasty | Moderately tasty | Very tasty | Extremely tasty',
  ],
  [
    'Auf jeden Fall / Eher nicht / Vielleicht',
    'Auf keinen Fall | Eher nicht | Vielleicht | Eher ja | Auf jeden Fall',
  ],
])('a ready-made scale has the points that nobody chose: %s', (answers, points) => {
  const [guess] = guessesFor({ Q1: answers })
  expect(guess?.type).toBe('ordinal')
  expect(guess?.scales?.[0]?.join(' | ')).toBe(points)
})

test.each([
  // Whoever could have chosen another point would have.
  ['Disagree × 20 / Strongly disagree × 20 / Agree × 20 / Strongly agree × 20', [4]],
  ['Disagree / Strongly disagree / Agree / Strongly agree', [5, 4, 6, 7]],
  // So may have been their own list, and a mean goes by its places.
  ['Never × 20 / Once a month × 20 / Once a week × 20 / Daily × 20', [4, 7]],
  ['Rare / Medium / Well done', []],
  ['1 / 4 / 2', undefined],
  ['Under 18 / 65+ / 18–24', undefined],
  ['1-2 times a week / 1-2 times a month / 3-5 times a week', []],
])('what is asked of a scale: %s', (answers, lengths) => {
  const [guess] = guessesFor({ Q1: answers })
  // `undefined` means no list of scales at all, `[]` a list without a fitting one.
  expect(guess?.scales?.map(({ length }) => length)).toEqual(lengths)
  // With exactly one scale, or no list, no answers are expected back; otherwise each distinct one,
  // in order of first appearance.
  expect(guess?.answers).toEqual(
    lengths && lengths.length !== 1 ? [...new Set(column(answers))] : undefined,
  )
})

test('the columns of one question have the same scale', () => {
  const all = 'Very good × 20 / Good × 20 / Fair × 20 / Poor × 20 / Excellent × 20'
  const guesses = guessesFor({
    'Rate these [Food]': all,
    'Rate these [Staff]': 'Good × 3',
    'How often?': 'Never / Rarely',
  })
  // `Good` is all that `Staff` holds, yet it comes to one scale, as `Food` does.
  expect(guesses.map(({ type, scales }) => `${type} ${scales?.length}`)).toEqual([
    'ordinal 1',
    'ordinal 1',
    'ordinal 2',
  ])
})
