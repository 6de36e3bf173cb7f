import { expect, test } from 'vitest'
import { diffReader } from './diff-reader'
import { privateSearch, privateValues } from './private-values'

test('answers are private, a Dataset’s own names and short numbers are not', () => {
  const document = {
    id: 'dataset-1',
    columns: [
      { dataset: 'No', rows: [' Ana Ruiz ', '12:30', '12.5', 'ab', 'Ana Ruiz', 7, null, 'N/A'] },
    ],
    variables: { name: 'Question' },
  }
  expect(privateValues([document, ['+49 170 12']])).toEqual(['Ana Ruiz', '+49 170 12'])
})

test('a country is private as somebody’s name, and not as the place where people live', () => {
  const rows = [
    ['Jordan', 'Germany'],
    ['Ana', 'Österreich'],
    ['Israel', 'Jordan'],
    ['Ben', 'germany '],
    ['Kim', 'USA'],
    ['Lee', 'Leipzig'],
  ]
  const respondents = Object.fromEntries(rows.map((row, n) => [`R000${n}`, row]))
  const names = ['Jordan', 'Ana', 'Israel', 'Ben', 'Kim', 'Lee']
  expect(privateValues([{ respondents }])).toEqual([...names, 'Leipzig'])
  const few = { R0001: ['Jordan'], R0002: ['Israel'] }
  expect(privateValues([{ respondents: few }])).toEqual(['Jordan', 'Israel'])
})

test.each([
  ['ana ruiz', 'We met ANA RUIZ.', true],
  ['ana ruiz', 'Ana Ruizova', false],
  ['ana ruiz', 'Diana Ruiz', false],
  ['ana ruiz', 'Ana, Ruiz', false],
  ['+49 170 12', 'call +49 170 12', true],
  ['+49 170 12', 'call +49 170 123', false],
  ['Müller', 'frau mu\u0308ller', true],
  ['Yes!', 'yes!!', true],
  ['Yes!', 'yes', false],
  ['???', 'what???', false],
  ['???', 'what ???', true],
  ['First line\nof the longest answer', 'of the longest answer', true],
])('%j in %j: %s', (value, line, found) => {
  // Also where many values begin alike.
  const alike = Array.from({ length: 40 }, (_, n) => `${value} ${n} more`)
  expect(privateSearch([value])(line)).toBe(found)
  expect(privateSearch([...alike, value])(line)).toBe(found)
})

test('tens of thousands of private values are looked for in a second', () => {
  const word = (n: number) => `w${(n * 7919) % 50_021}`
  const values = Array.from({ length: 50_000 }, (_, n) => `I think ${word(n)} ${word(n + 1)} x`)
  const isPrivate = privateSearch(values)
  const start = performance.now()
  let found = 0
  for (let n = 0; n < 100_000; n++)
    if (isPrivate(`- I think that I said ${word(n)} and ${word(n + 3)} to them, I think`)) found++
  expect(found).toBe(0)
  // 1 s on a machine that has time.
  expect(performance.now() - start).toBeLessThan(5000)
})

test('a diff is read by the number of lines that it announces', () => {
  const diff = [
    'diff --git a/a b.md b/a b.md',
    '--- a/a b.md\t',
    '+++ b/a b.md\t',
    '@@ -1 +1,3 @@',
    '--- Ana',
    '+++ /dev/null',
    '+Ana',
    '+caf\xe9 M\xfcller',
    '\\ No newline at end of file',
    'diff --git "a/q\\"\\t.md" "b/q\\"\\t.md"',
    '--- /dev/null',
    '+++ "b/q\\"\\t.md"',
    '@@ -0,0 +7 @@ Ana',
    '+Ana',
  ].join('\n')
  const bytes = Buffer.from(diff, 'latin1')
  for (const size of [7, bytes.length]) {
    const reader = diffReader(privateSearch(['Ana', 'Müller']))
    for (let at = 0; at < bytes.length; at += size) reader.read(bytes.subarray(at, at + size))
    expect(reader.end()).toEqual([
      { path: 'a b.md', line: 2 },
      { path: 'a b.md', line: 3 },
      { path: 'q"\t.md', line: 7 },
    ])
  }
})
