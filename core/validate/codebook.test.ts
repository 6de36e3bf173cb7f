/*
 * Runs codebook texts through the validators in a temporary Workspace and compares the issues that
 * come back. An expected issue is the line number, then ! for an error or ? for a warning, then
 * the start of the message. The Codebook of Study b is written once for all tests, as the other
 * file that ids and names can clash with. The last test also writes a shared Codebook, which stays
 * in that Workspace afterwards.
 */
import { describe, test } from 'vitest'
import { expectIssues } from '../../test/issues'
import { temporaryWorkspace } from '../../test/temporary-workspace'

const SHARED = 'codebook/codebook.yaml'

/**
 * code-b serves the clashes with the shared Codebook. code-twice is for the last test, where its
 * id clashes but its name may be used again.
 */
const place = await temporaryWorkspace({
  files: {
    'studies/b/codebook.yaml':
      'codes:\n  - { id: code-b, name: Beta, colour: cat-1 }\n  - { id: code-twice, name: Both, colour: cat-1 }\n',
  },
})
const check = (path: string, text: string, ...expected: string[]) =>
  expectIssues(place, path, text, expected)

/**
 * `%j` in the test titles prints the text as JSON, which keeps a codebook of several lines on one.
 */
type Case = [text: string, ...issues: string[]]

const codes = (...entries: string[]) =>
  `codes:\n${entries.map((entry) => `  - ${entry}\n`).join('')}`
/**
 * `more` is pasted inside the braces and has to start with a comma.
 */
const code = (id: string, name: string, more = '') =>
  `{ id: code-${id}, name: ${name}, colour: cat-1${more} }`

describe('shared codes', () => {
  // In the last case a and e are each other's parent, so both are told. c stands under a without
  // being part of the loop and gets no issue, d is its own parent, and f names a code of Study b,
  // which the shared Codebook can't use. The case before shows that names are compared without
  // regard to case: "task START" is reserved, and "price" repeats "Price".
  test.each<Case>([
    [''],
    ['codes: []\ndimensions: []'],
    ['dimensions: []', '1! A codebook must have a `codes:` list.'],
    [
      codes('Price', '{ id: 7, colour: null, definition: [a] }', '{ id: code-x, name: " " }'),
      '2! Entry 1 must be a mapping',
      '3! Entry 2: code id 7 must be code- followed by 10',
      '3! Entry 2 needs a name.',
      '3! Entry 2: colour null is not one of cat-1, cat-2',
      '3! Entry 2: definition must be text.',
      '4! code-x needs a name.',
      '4? Entry 3 has no colour.',
    ],
    [
      codes(
        code('task-end', 'Over'),
        code('clip', 'Piece'),
        code('a', 'task START'),
        code('a', 'Price'),
        code('b', 'price'),
        code('c', 'Beta'),
      ),
      '2! code-task-end is a reserved task code',
      '3! code-clip is the built-in Clip tag.',
      '4! Another code is already named task START (the reserved task codes).',
      '5! Code id code-a appears twice in this file.',
      '6! Code id code-b is already used in studies/b/codebook.yaml.',
      '6! Another code is already named price (in this file).',
      '7! Another code is already named Beta (studies/b/codebook.yaml).',
    ],
    [
      codes(
        code('a', 'A', ', parent: code-e'),
        code('e', 'E', ', parent: code-a'),
        code('c', 'C', ', parent: code-a'),
        code('d', 'D', ', parent: code-d'),
        code('f', 'F', ', parent: code-b'),
      ),
      '2! A is nested under itself.',
      '3! E is nested under itself.',
      '5! D is nested under itself.',
      '6! F: parent "code-b" is not a code in this file.',
    ],
  ])('%j', (text, ...issues) => check(SHARED, text, ...issues))
})

describe('general tags', () => {
  const dimensions = (...entries: string[]) =>
    `${codes(code('a', 'A'))}dimensions:\n${entries.map((entry) => `  - ${entry}\n`).join('')}`
  // Without values the list is written as `values: []`, which is valid, as is the empty
  // `appliesTo`.
  const dimension = (id: string, name: string, ...values: string[]) =>
    `{ id: dim-${id}, name: ${name}, select: one, appliesTo: [], values: [${values.join(', ')}] }`
  // Values share their ids with codes, so code-a clashes with the code above it. Their names need
  // to differ only within a dimension and, as with X and x, by more than case. Unlike a code, a
  // value without a colour gives no warning.
  test.each<Case>([
    [dimensions(dimension('mood', 'Mood', '{ id: code-good, name: Good }'))],
    ['codes: []\ndimensions: Mood', '2! `dimensions:` must be a list'],
    [
      dimensions('Mood', '{ id: mood, name: " ", select: 1, appliesTo: [codes] }'),
      '4! Dimension 1 must be a mapping',
      '5! Dimension 2: dimension id "mood" must be dim- followed by',
      '5! Dimension 2 needs a name.',
      '5! Dimension 2: select must be one or many, not 1.',
      '5! Dimension 2: appliesTo must be a list of notes, summaries, findings, insights.',
      '5! Dimension 2 needs a `values:` list.',
    ],
    [
      dimensions(
        dimension('mood', 'Mood'),
        dimension('mood', 'mood'),
        dimension('highlights', 'Marks'),
        dimension('c', 'highlights'),
      ),
      '5! Dimension id dim-mood appears twice.',
      '5! Another dimension is already named mood.',
      '6! dim-highlights is the built-in Highlights dimension',
      '7! Highlights is the name of the built-in dimension.',
    ],
    [
      dimensions(
        dimension('mood', 'Mood', 'Good', '{ id: code-a, name: Good, colour: red, definition: 1 }'),
        dimension('b', 'B', '{ id: Code }', '{ id: code-b, name: X }', '{ id: code-c, name: x }'),
      ),
      '4! Mood: value 1 must be a mapping',
      '4! Mood: id code-a is already used by another code or value in this file.',
      '4! Mood: Good: colour "red" is not one of',
      '4! Mood: Good: definition must be text.',
      '5! B: value 1: id "Code" must be code- followed by',
      '5! B: value 1 needs a name.',
      '5! B: id code-b is already used in studies/b/codebook.yaml.',
      '5! B already has a value named x.',
    ],
  ])('%j', (text, ...issues) => check(SHARED, text, ...issues))
})

// The shared Codebook has to be written before the check, which reads it. Code a may be called
// Good although a general tag is, and c may be called Beta as in Study b. The id code-good is
// taken all the same, because ids are unique across codes, tags and Studies.
test('codes of a Study', async () => {
  await place.write(
    SHARED,
    `${codes(code('shared', 'Shared'))}dimensions:\n  - { id: dim-d, values: [{ id: code-good, name: Good }] }\n`,
  )
  await check(
    'studies/a/codebook.yaml',
    `${codes(
      code('a', 'Good', ', parent: code-shared'),
      code('c', 'Beta', ', parent: code-good'),
      code('d', 'shared', ', parent: code-b'),
      code('good', 'D'),
      code('twice', 'Both'),
    )}dimensions: []`,
    '4! Another code is already named shared (codebook/codebook.yaml).',
    '4! shared: parent "code-b" is not a code in this file or the shared Codebook.',
    '5! Code id code-good is already used in codebook/codebook.yaml.',
    '6! Code id code-twice is already used in studies/b/codebook.yaml.',
    '7! General tags live in the shared Codebook only',
  )
})
