/*
 * Compares readPlainYaml with the yaml library, whose result counts as the truth. Undefined from
 * the plain reader means that it declines a text, which the random and the printed texts may lead
 * to but the handwritten sample may not. A value that it does return has to equal the library's,
 * or the data that was printed.
 */
import { expect, test } from 'vitest'
import { Document, parseDocument } from 'yaml'
import { readPlainYaml } from './plain-yaml'

const byLibrary = (text: string): unknown => {
  const document = parseDocument(text, { prettyErrors: false })
  // A text with errors becomes undefined here, so a value that the plain reader finds in such a
  // text fails the comparison.
  return document.errors.length > 0 ? undefined : document.toJS()
}

test('what the app and people write is read without the library', () => {
  const text = `# Notes
notes:
  - id: note-k3v9x2m4qa
    anchor: { kind: transcript, start: 12.5, end: 20 }
    text: She said it's fine - mostly
      and went on

    # a comment
    more: |-
      - one # no comment

        two: 2
    quote: "Well: \\"no\\" \\u00e9"
    tags: [ code-a, "code b" ]
    empty:
  - id: 'it''s'
    nested:
      deep: [ ]
list:
- a
- - b
archived: false
date: 2025-05-02
`
  expect(readPlainYaml(text)).toEqual(byLibrary(text))
  // Two undefined results would be equal too, so the line above can't show by itself that the
  // sample was read.
  expect(readPlainYaml(text)).toBeDefined()
})

/** Pieces that go together well, badly, or not at all. */
const PIECES = [
  'a',
  'b:',
  'key: ',
  'c: d',
  '- ',
  '-',
  '  ',
  '    ',
  ' ',
  '\n',
  '\n',
  '\n',
  '\n  ',
  '\n    ',
  '\n- ',
  '\r\n',
  '\r\n  ',
  '\n  - ',
  '1',
  '-0',
  '007',
  '1.10',
  '.5',
  '1e3',
  '0x1f',
  '+1',
  '1.',
  'null',
  'True',
  '~',
  'no',
  '"',
  "'",
  '"x"',
  "'y'",
  '[a, b]',
  '[a, b,]',
  '[a, , b]',
  '[ [a], {b: c} ]',
  '[ ]',
  '{ a: 1 }',
  '{a: b, c}',
  '[',
  ']',
  '{',
  '}',
  ',',
  ': ',
  ':',
  ' #',
  '# c',
  ' # c',
  ' # c\n',
  '#',
  '&x ',
  '*x',
  '!t ',
  '|',
  '|-',
  'a: |-\n  ',
  'a: |\n  ',
  '\ufeff',
  '>-',
  '\\',
  '\t',
  '\u00a0',
  'é',
  '---',
  '...',
  '?',
  '? ',
  '%',
  '@',
  '`',
  'a-b',
  'S01',
  '2025-05-02',
  'a: 1\na: 2',
]

test('it never reads a text otherwise than the library does', () => {
  // The fixed seed gives the same texts in each run, so a failure can be repeated.
  let seed = 7
  const random = (below: number) => {
    seed = (seed * 1_103_515_245 + 12_345) % 2_147_483_648
    return Math.floor((seed / 2_147_483_648) * below)
  }
  let read = 0
  for (let run = 0; run < 100_000; run++) {
    // One to nine pieces, as random(9) gives 0 to 8.
    const text = Array.from({ length: 1 + random(9) }, () => PIECES[random(PIECES.length)]).join('')
    const value = readPlainYaml(text)
    if (value === undefined) continue
    read++
    // The text stands on both sides only so that a failure shows which one it was.
    expect({ text, value }).toEqual({ text, value: byLibrary(text) })
  }
  // Without this a reader that declines everything would pass.
  expect(read).toBeGreaterThan(1000)
})

test('it reads back whatever the library prints', () => {
  const texts = [
    'a: b',
    ' a',
    'a ',
    '- a',
    "it's",
    '#a',
    'a #b',
    '12',
    '0x1',
    'yes',
    'null',
    '',
    'a\nb',
    'é',
    '[a]',
    'long '.repeat(30),
    'x:',
    '@a',
    '-',
    '"q"',
    '1:2',
    '😀',
  ]
  // Width 0 turns folding off; at 80 the library may fold the text of 150 characters.
  for (const width of [0, 80])
    for (const text of texts) {
      // The same text stands beside a key, behind a dash, in a mapping inside a list and under a
      // generated key, since the quotes it needs can depend on the place.
      const value = { text, list: [text, { text }], map: { [`k${texts.indexOf(text)}`]: text } }
      const printed = new Document(value).toString({ lineWidth: width })
      const read = readPlainYaml(printed)
      if (read !== undefined) expect(read).toEqual(value)
    }
})
