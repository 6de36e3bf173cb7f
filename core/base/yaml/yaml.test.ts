/*
 * Holds the YAML functions to two promises: a change leaves the rest of a hand-written text as it
 * was, and a text that can't be read gives a problem instead of an exception. Edits go from
 * openYaml through a change in the parsed document to printYaml, and whole texts are compared. The
 * readers get broken, endless and very long input.
 */
import { expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../test/cpu-time'
import {
  openYaml,
  printYaml,
  readMapping,
  readYaml,
  readYamlAsText,
  readYamlWithLines,
  setKey,
  topMap,
} from '.'

const edit = (text: string, changes: Record<string, unknown>) => {
  const document = openYaml(text)!
  for (const [key, value] of Object.entries(changes))
    setKey(document, topMap(document)!, key, value)
  return printYaml(document)
}

// Each row has a name, the text, the keys to set and the text expected. Printed anew from its
// value, 0791234567 would lose its first zero, 1.10 its last, and 12345678901234567890 its last
// digits, as it is beyond what a number holds exactly.
test.each([
  [
    'numbers nobody touched stay as written',
    'phone: 0791234567\nrate: 1.10\nbig: 12345678901234567890\nname: A\n',
    { name: 'B' },
    'phone: 0791234567\nrate: 1.10\nbig: 12345678901234567890\nname: B\n',
  ],
  [
    'a list keeps its line, place and comment',
    '# people\ntags: [ a, b ] # ours\nname: A\n',
    { tags: ['c'] },
    '# people\ntags: [ c ] # ours\nname: A\n',
  ],
  ['an empty list grows line by line', 'tags: []\n', { tags: ['a'] }, 'tags:\n  - a\n'],
  ['a changed number is written anew', 'n: 007\n', { n: 8 }, 'n: 8\n'],
  ['a text that looks like a number is quoted', 'a: x\n', { a: '12' }, 'a: "12"\n'],
  ['new keys come last', 'a: 1\n', { b: [] }, 'a: 1\nb: []\n'],
  ['a file of comments only keeps them', '# about\n', { a: 1 }, '# about\na: 1\n'],
  ['an empty mapping is filled line by line', '{}\n', { a: 1, b: 2 }, 'a: 1\nb: 2\n'],
  [
    'what else stands there stays as it was laid out',
    '\ufeff# ours\r\nname:   "A"   # first\r\n\r\ntags: [a,b,]\r\nlong:\r\n    - {a: 1}',
    { name: 'B', tags: ['b', 'c'], new: null },
    '\ufeff# ours\r\nname:   "B"   # first\r\n\r\ntags: [b,c,]\r\nlong:\r\n    - {a: 1}\r\nnew: null\r\n',
  ],
])('%s', (_, text, changes, expected) => {
  expect(edit(text, changes)).toBe(expected)
})

/**
 * A comment right above an item belongs to it, as "Ana's" does; one with a blank line below it,
 * such as "Morning" or "Evening", is a heading and outlives the item.
 */
const NOTES = `notes:
  # Morning

  # Ana's
  - id: a
    # she laughed

  - id: b # here

  # Evening

  - { id: c }
`

test.each<[string, (items: unknown[]) => unknown, string]>([
  [
    'the first goes with its comments',
    (items) => items.shift(),
    "  # Ana's\n  - id: a\n    # she laughed\n\n",
  ],
  ['the last goes, its heading stays', (items) => items.pop(), '  - { id: c }\n'],
])('of a list, %s', (_, change, gone) => {
  const document = openYaml(NOTES)!
  // The item is taken out of the parsed list directly, without setKey, so its comments have to go
  // or stay without help from the caller.
  change((topMap(document)!.get('notes') as unknown as { items: unknown[] }).items)
  expect(printYaml(document)).toBe(NOTES.replace(gone, ''))
})

test('what is no mapping reads as an empty one', () => {
  // A broken text gives the same {} as an empty one, so the value alone doesn't tell them apart.
  for (const text of ['', '- a', 'a: [', 'just text']) expect(readMapping(text)).toEqual({})
})

test('a text that opens with an asterisk is a mistake, never a crash', () => {
  const text = 'title: *important\n'
  // On failure openYaml gives null, the two readers undefined.
  expect([openYaml(text), readYaml(text), readYamlAsText(text)]).toEqual([
    null,
    undefined,
    undefined,
  ])
  expect(readYamlWithLines(text).problems[0]?.message).toContain('in quotes')
  // This alias stands inside the very list that it names, so its value would contain itself.
  expect(readYaml('a: &loop [*loop]\n')).toBe(undefined)
})

test('thousands of aliases are looked up at once', async () => {
  const entries = Array.from({ length: 8000 }, (_, n) => `k${n}: { <<: *base }\n`)
  // The check for null is part of what is timed, so a quick refusal can't pass for speed.
  const open = () => expect(openYaml(`base: &base { a: 1 }\n${entries.join('')}`)).not.toBeNull()
  expect(await cpuTime(open)).toBeLessThan(LONG_MS)
})

// In "keys in brackets" neither the 30 brackets nor the 300 keys in each pass the limit of 500
// alone; only a depth that counts on from one bracket into the next does.
test.each([
  ['brackets', `codes: ${'['.repeat(9000)}${']'.repeat(9000)}`],
  ['keys in a line', 'a: '.repeat(9000)],
  ['keys in brackets', `${`{${'a:\n '.repeat(300)}`.repeat(30)}`],
  ['ever more blanks', Array.from({ length: 2000 }, (_, n) => `${' '.repeat(n)}a:`).join('\n')],
])('%s without an end are a mistake in the file, not the end of the program', (_, text) => {
  expect([readYaml(text), openYaml(text), readYamlAsText(text)]).toEqual([
    undefined,
    null,
    undefined,
  ])
  expect(readYamlWithLines(text).problems[0]?.message).toContain('too deep')
})

test('problems and keys are found on their lines', () => {
  const good = readYamlWithLines('a: 1\nb:\n  - x: 1\n  - y: 2\n')
  expect(good.lineOf(['b', 1, 'y'])).toBe(4)
  // A key that isn't there gets the line of the item that should have it, here the second one of
  // `b`.
  expect(good.lineOf(['b', 1, 'missing'])).toBe(4)
  expect(readYamlWithLines('a: 1\nb: [1,\n').problems[0]?.line).toBeGreaterThan(1)
})

test.each([
  ['text: Quote: a tool', 'Put a text with a colon in quotes.'],
  ['text: "No" she said', 'The text goes on after its closing quote'],
  ['text:No\nid: 1', 'a key ends with a colon and a space'],
  ['text: @home', 'Put a text that begins with this character in quotes.'],
])('%j is told in plain words', (text, words) => {
  expect(readYamlWithLines(text).problems[0]?.message).toContain(words)
})
