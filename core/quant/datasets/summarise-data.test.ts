/*
 * Runs the column summaries on small inputs and compares exact results. CSV text goes through
 * `summariseData`, while tallies made by `given` go straight to the counting, number, date and
 * text functions. What a comma or a point means depends on the other answers of its column, so the
 * values within one `given` call belong together.
 */
import { expect, test } from 'vitest'
import type { DatasetVariable, VariableType } from '../model/dataset-records'
import { dateKey, datesOf } from './numbers/dates'
import { countAnswers, numbersOf, summariseText } from './summarise-answers'
import { summariseData } from './summarise-data'

/**
 * `more` is spread last, so it can replace any default, even the `id`.
 */
const variable = (
  name: string | null,
  type: VariableType,
  more: Partial<DatasetVariable> = {},
): DatasetVariable => ({
  id: `var-${name}`,
  name,
  question: '',
  type,
  level: null,
  pii: false,
  ...more,
})

test('answers are counted, and missing ones by their code', () => {
  // The blank line is no respondent, but the short row `R0004` is one, which makes four.
  const { variables, problems } = summariseData(
    [
      variable('q1', 'single', { values: ['No', 'Yes'], missing: ['NULL', '-9'] }),
      variable('email', 'text', { pii: true }),
      variable('gone', 'text'),
      variable('tools', 'multiple'),
    ],
    'respondent,q1,email,tools\nR0001,Yes,a@b.org,A;A;B\n\nR0002,NULL,,\nR0003,null,,B\nR0004\n',
  )
  // Codes match exactly: `NULL` is a missing code, `null` an answer. `A;A;B` counts A once.
  expect(variables.map(({ id, name, question, type, level, ...summary }) => summary)).toEqual([
    {
      private: false,
      answered: 2,
      missing: 2,
      missingCodes: [{ value: 'NULL', n: 1 }],
      counts: [
        { value: 'No', n: 0 },
        { value: 'Yes', n: 1 },
        { value: 'null', n: 1, unlisted: true },
      ],
    },
    { private: true, answered: 0, missing: 0 },
    { private: false, answered: 0, missing: 4 },
    {
      private: false,
      answered: 2,
      missing: 2,
      counts: [
        { value: 'B', n: 2, unlisted: true },
        { value: 'A', n: 1, unlisted: true },
      ],
    },
  ])
  expect(problems).toEqual(['gone is in schema.yaml but not in data.csv.'])
})

// Without a file, `q1` isn't reported as missing from it. The first column is checked by its own
// rule, so `id` isn't called unlisted.
test.each([
  [null, [variable('q1', 'text')], ['This Dataset has no data.csv.']],
  [null, [], ['This Dataset has no data.csv.', 'schema.yaml lists no variables.']],
  [
    'id,q1,q2\n',
    [variable('q3', 'text'), variable('q1', 'text')],
    [
      'q3 is in schema.yaml but not in data.csv.',
      "q2 is in data.csv but not in schema.yaml, so it isn't shown.",
      'The first column of data.csv must be respondent.',
    ],
  ],
])('where the files disagree: %j', (text, variables, problems) => {
  expect(summariseData(variables, text).problems).toEqual(problems)
})

/**
 * Keeps the order of first appearance, on which examples and ties depend.
 */
const given = (...answers: string[]) => {
  const counts = new Map<string, number>()
  for (const answer of answers) counts.set(answer, (counts.get(answer) ?? 0) + 1)
  return counts
}

test('numbers, dates and texts as people write them', () => {
  expect(numbersOf(given("1'200", '3,5', 'n/a'))).toEqual({
    min: 3.5,
    max: 1200,
    mean: 601.75,
    median: 601.75,
    other: 1,
  })
  // What a comma means shows in the column's other answers.
  expect(numbersOf(given('12,500', '1,234,567.5', '800'))).toMatchObject({
    min: 800,
    max: 1234567.5,
  })
  // `1.234,5` settles the column: the point groups thousands, so `3,125` is 3.125.
  expect(numbersOf(given('1.234', '1.234,5', '3,125'))).toMatchObject({ min: 3.125, max: 1234.5 })
  expect(numbersOf(given("1'200,5", '3,125'))).toMatchObject({ min: 3.125, max: 1200.5 })
  // `0.5` makes the point a decimal sign, so `1.234` stays below 2.
  expect(numbersOf(given('1.234', '0.5'))).toMatchObject({ min: 0.5, max: 1.234 })
  // Sorted 1, 1, 1, 2, 9: both middle indexes are 2, and 14 / 5 is 2.8.
  expect(numbersOf(given('9', '1', '2', '1', '1'))).toMatchObject({ median: 1, mean: 2.8 })
  expect(numbersOf(given('$1,148.50', '$20'))).toMatchObject({ min: 20, max: 1148.5 })
  expect(numbersOf(given('many'))).toBeNull()
  expect(['2024-01-05T10:00:01.5Z', '1.2.24 9:05', '31/12/2023', '1.2.24 x'].map(dateKey)).toEqual([
    '20240105100001',
    '20240201090500',
    '20231231000000',
    null,
  ])
  expect(datesOf(given('2024-01-05T10:00', 'soon', '31.12.23'))).toEqual({
    first: '31.12.23',
    last: '2024-01-05T10:00',
    other: 1,
  })
  // The day comes first here, 12 AM is hour 00, and `GMT+1` doesn't shift the time.
  expect(
    ['1/2/2024 3:45 PM', '2024/02/01 12:05:09 AM GMT+1', '2024-01-05T10:00:00Z'].map(dateKey),
  ).toEqual(['20240201154500', '20240201000509', '20240105100000'])
  // With the comma given as decimal sign, `9.150` is 9150.
  expect(numbersOf(given('9.150', '957', '12.400'), ',')).toMatchObject({ min: 957, max: 12400 })
  expect(numbersOf(given('1\u202f234,5', '2’000'), ',')).toMatchObject({ min: 1234.5, max: 2000 })
  expect(datesOf(given('1/15/2024', '12/31/2023', '2/3/2024'))).toMatchObject({
    first: '12/31/2023',
    last: '2/3/2024',
  })
  expect(countAnswers(given('Prefer not to say', 'Odd'), ['Yes'])).toEqual([
    { value: 'Yes', n: 0 },
    { value: 'Prefer not to say', n: 1 },
    { value: 'Odd', n: 1, unlisted: true },
  ])
  // An exact match goes before a normalised one, which keeps `B` and `b` apart.
  expect(countAnswers(given('Yes', 'yes', 'b;B; ', 'b'), ['Yes', 'B', 'b'], ';')).toEqual([
    { value: 'Yes', n: 2 },
    { value: 'B', n: 1 },
    { value: 'b', n: 2 },
  ])
  // The cut at 140 falls just behind the blank, which is trimmed before the ellipsis.
  const long = `${'a'.repeat(139)} ${'b'.repeat(60)}`
  expect(summariseText(given(long, 'b', 'b', 'c', 'd'))).toEqual({
    distinct: 4,
    examples: [`${'a'.repeat(139)}…`, 'b', 'c'],
  })
  // `b` and `a` tie at 1 and keep their order; `x` leads because it is listed.
  expect(
    countAnswers(given('b', 'a', 'c', 'c'), ['x'])
      .map(({ value }) => value)
      .join(''),
  ).toBe('xcba')
})
