/*
 * Follows private values from the answers they are taken from to the places where they are found,
 * without starting git. `privateValues` picks them out of documents, `privateSearch` looks for
 * them in a line, `privateFinder` gives the word as it was written, and `diffReader` feeds the
 * finder with the added lines of a diff. The tables hold near misses beside the hits, since a
 * value must be found as words of its own.
 */
import { expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../../test/cpu-time'
import { diffReader } from './diff-reader'
import { privateFinder } from './private-finder'
import { privateSearch } from './private-search'
import { privateValues } from './private-values'

test('answers are private, a Dataset’s own names and short numbers are not', () => {
  const document = {
    id: 'dataset-1',
    columns: [
      { dataset: 'No', rows: [' Ana Ruiz ', '12:30', '12.5', 'ab', 'Ana Ruiz', 7, null, 'N/A'] },
    ],
    variables: { name: 'Question' },
  }
  // `Ana Ruiz` is trimmed and listed once, though it was answered twice.
  const { privateValues: values } = privateValues([document, ['+49 170 12']])
  expect(values).toEqual(['Ana Ruiz', '+49 170 12'])
})

test('what somebody is called is told from other answers by its column', () => {
  const column = (header: string) => ({ id: header, header, question: header })
  const document = {
    dataset: 'ds-1',
    variables: [column('First name'), column('Country')],
    respondents: { R0001: ['Jordan', 'Germany'], R0002: ['Rose', 'Jordan'], R0003: ['', 'none'] },
  }
  // `Jordan` is an answer in both columns. Being a name in one is enough, so it isn't among
  // `otherAnswers`.
  const found = privateValues([document], ({ header }) => header === 'First name')
  expect(found.privateValues).toEqual(['Jordan', 'Rose', 'Germany'])
  expect([...found.otherAnswers]).toEqual(['Germany'])
})

// The last column is the word as the line has it, or undefined for no hit. `Juergen` is also
// sought as `jurgen`, and `Müller` as `mueller`; the s of `Schmidts` is no part of the word.
test.each([
  ['Anna Schmidt', 'Anna gave up.', 'Anna'],
  ['Schmidt, Anna-Lena', 'Frau Schmidts Konto', 'Schmidt'],
  ['Frau von der Heide', 'Frau Roth kommt von der Heide', 'Heide'],
  ['Müller', 'Bei Mueller', 'Mueller'],
  ['Juergen', 'interviews/jurgen', 'jurgen'],
  ['José', 'Jose said no.', 'Jose'],
  ['Jo', 'Jo: no', 'Jo'],
  ['JK', 'JK', undefined],
  ['Anna', 'Annabel', undefined],
  ['I’d rather not give my name', 'I’d rather wait', undefined],
  ['王伟', '然后王伟说', '王伟'],
  ['김민수', '김민수는', '김민수'],
])('a respondent called %j in %j: %s', (name, line, found) => {
  const document = { variables: [{ header: 'Name' }], respondents: { R0001: [name] } }
  expect(privateFinder(privateValues([document]))(line, 'a.md', 1)[0]?.word).toBe(found)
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
  expect(privateSearch([value])(line).length > 0).toBe(found)
  // A single value is compared directly, as up to eight are. With 41, `ana ruiz` is reached
  // through the branches `ana` and ` ruiz`, where it ends while the others go on.
  expect(privateSearch([...alike, value])(line).length > 0).toBe(found)
})

test('tens of thousands of private values are looked for in a second', async () => {
  // Scatters the numbers: 1 gives `w7919`, and 7 gives 55433 - 50021, so `w5412`.
  const word = (n: number) => `w${(n * 7919) % 50_021}`
  const values = Array.from({ length: 50_000 }, (_, n) => `I think ${word(n)} ${word(n + 1)} x`)
  const search = privateSearch(values)
  let found = 0
  const look = () => {
    for (let n = 0; n < 100_000; n++)
      found += search(`- I think that I said ${word(n)} and ${word(n + 3)} to them, I think`).length
  }
  expect(await cpuTime(look)).toBeLessThan(LONG_MS)
  expect(found).toBe(0)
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
    'diff --git a/no words b/no words',
    'new file mode 100644',
    'diff --git "a/q\\"\\t.md" "b/q\\"\\t.md"',
    'new file mode 100644',
    '--- /dev/null',
    '+++ "b/q\\"\\t.md"',
    '@@ -0,0 +7 @@ Ana',
    '+Ana',
    '+++ b/a.html',
    '@@ -0,0 +1 @@',
    '+<p>M&uuml;ller',
  ].join('\n')
  // In latin1 `é` and `ü` are single bytes, which aren't valid UTF-8, yet the words must come out
  // right.
  const bytes = Buffer.from(diff, 'latin1')
  // Pieces of 7 bytes cut through headers and lines; the hits must be the same as from one piece.
  for (const size of [7, bytes.length]) {
    const reader = diffReader(privateFinder({ privateValues: ['Ana', 'Müller'] }))
    for (let at = 0; at < bytes.length; at += size) reader.read(bytes.subarray(at, at + size))
    expect(reader.end()).toMatchObject([
      { path: 'a b.md', line: 2, word: 'Ana' },
      { path: 'a b.md', line: 3, before: 'café ', word: 'Müller' },
      { path: 'q"\t.md', line: 7, word: 'Ana' },
      { path: 'a.html', line: 1, word: 'Müller' },
    ])
    // `no words` has no `+++` line, so its path can only come from the `diff --git` line.
    expect([...reader.added]).toEqual(['no words', 'q"\t.md'])
  }
})
