/*
 * Puts single columns of answers through `withNumbersAlone` and checks that cells lose their words
 * only where the labels keep them, first on fixed examples, then on many combinations of cells.
 */
import { expect, test } from 'vitest'
import { shortTexts } from '../../../../test/short-texts'
import { withNumbersAlone } from './worded-numbers'

const plain = (answers: readonly string[], question = 'Q1') => {
  const { rows, labels } = withNumbersAlone(
    answers.map((answer) => [answer]),
    [question],
  )
  return { cells: rows.map(([cell]) => cell!), labels: labels?.[0] ?? {} }
}

// Null stands for unchanged cells. In the last row 5 is neither end of 2 to 10, but 10 has words,
// and two worded cells are fewer than 9 / 2.
test.each([
  ['0 / 1 (typo) / 1 (wrong filter) / 2 / 3 / 1', null],
  ['0 / 1 (typo) / 2 / 3', null],
  ['0 / 1 / 2 / 3 (write to ana@example.org)', null],
  ['1 - Low / 2 / 3 / 4 - High', '1 / 2 / 3 / 4'],
  ['2 / 5 - Neutral / 7 / 10 - Extremely likely / N/A', '2 / 5 / 7 / 10 / N/A'],
])('of the answers %s words beside a scale’s ends leave their cells', (text, numbers) => {
  expect(plain(text.split(' / ')).cells.join(' / ')).toBe(numbers ?? text)
})

test('who has none of what is counted has 0, however it is written', () => {
  const answers = ['None', 'none', 'none', '4', '2', '12']
  expect(plain(answers, 'How many tools do you use?')).toEqual({
    cells: ['0', '0', '0', '4', '2', '12'],
    labels: { 0: 'None' },
  })
  // The default question doesn't ask how many, so "None" stays.
  expect(plain(answers).cells).toEqual(answers)
})

test('every word that leaves a cell is in the dictionary, beside that number alone', () => {
  const signs = ['0/', '1/', '01/', '3/', '7/', '1 (a)/', '1 (b)/', '7 - c/', 'c - 7/']
  let changed = 0
  for (const text of shortTexts(signs, 5)) {
    const answers = text.split('/')
    const { cells, labels } = plain(answers)
    const written = new Map<string, string>()
    for (const [at, cell] of cells.entries()) {
      const answer = answers[at]!
      if (cell !== answer) changed++
      // No sign holds a `?`, so a changed cell without a label fails.
      const isKept = cell === answer || answer.includes(labels[cell] ?? '?')
      // `1` and `1 (a)` may not both end as `1`: nobody could tell them apart again.
      if (!isKept || (written.get(cell) ?? answer) !== answer)
        expect.fail(`${text} became ${cells.join('/')}`)
      written.set(cell, answer)
    }
  }
  // Without this, the loop would pass even if no cell ever changed.
  expect(changed).toBeGreaterThan(0)
})
