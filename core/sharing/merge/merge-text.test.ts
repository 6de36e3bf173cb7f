/*
 * Pins down what mergeText makes of two texts and their common start, from plain lines and tables
 * to YAML, Markdown and JSON. Most tables give the start, ours, theirs and the merged text, in a
 * shorthand that a small helper turns into a file; the file's name decides how it is merged. Where
 * a question is expected, the key of a conflict from a first merge goes into the picks of a second
 * one. Many cases run with the sides swapped as well, since both people have to arrive at the same
 * text.
 */
import { expect, test } from 'vitest'
import { lcs } from '../../base/join/lcs'
import { readYaml } from '../../base/yaml'
import type { MergePick } from '../../kernel/model/team'
import { mergeKind } from './merge-kind'
import { mergeText } from './merge-text'

/**
 * Each word becomes a line, with no line break after the last one. Tests of files that end in a
 * line break add it themselves.
 */
const lines = (text: string) => text.split(' ').join('\n')

test.each([
  // what both started from, ours, theirs, merged
  ['a b c', 'a B c d', 'x a b c', 'x a B c d'],
  ['a b c', 'a c', 'a b c d', 'a c d'],
  ['a b', 'a new b', 'a new b c', 'a new b c'],
  ['a b c', 'b c', 'a b', 'b'],
  [null, 'a b d', 'a c d', null], // a clash
  [null, 'a b c', 'a c d', 'a b c d'],
  ['a b c', 'a c', 'a B c', null],
  ['a', 'a both', 'a mine both', 'a mine both'],
])('lines: from %j, %j and %j become %j', (base, ours, theirs, merged) => {
  // A null start is passed on as null, not as an empty text. Nothing then counts as deleted: 'a b
  // c' and 'a c d' give 'a b c d', while from 'a b c' a side without b takes it out.
  const result = mergeText('a.r', base && lines(base), lines(ours), lines(theirs))
  expect(result.open).toBe(merged === null ? 1 : 0)
  // While a clash is open, our lines stand in the text, so the expected text falls back to ours.
  expect(result.text).toBe(lines(merged ?? ours))
})

test.each([
  ['id,n R0001,5', 'id,n R0001,5 R0002,1', 'id,n R0001,5 R0003,2', 'id,n R0001,5 R0002,1 R0003,2'],
  ['id,n a,5', 'id,n a,6', 'id,n a,5 b,1', 'id,n a,6 b,1'],
  ['id,n a,5 b,1', 'id,n a,6 b,1', 'id,n a,5 b,2', 'id,n a,6 b,2'],
  ['id,n a,5', 'id,n a,6', 'id,n a,7', null],
  ['id,n R0001,5', 'id,n R0001,5 R0002,1', 'id,n R0001,5 R0002,2', null],
  ['id,n a,5', 'id,n,m a,5,3', 'id,n a,5 b,1', null],
  // Two people may say the same, and an answer may have two lines.
  ['n 5', 'n 5 1 1', 'n 5 2', 'n 5 1 1 2'],
  ['n 5', 'n 5 "a b"', 'n 5 "c b"', 'n 5 "a b" "c b"'],
])('rows of a table: from %j, %j and %j become %j', (base, ours, theirs, merged) => {
  // Rows that both sides added have to come out in one order whoever merges: R0002 stands above
  // R0003 in either direction.
  for (const sides of [
    [ours, theirs],
    [theirs, ours],
  ] as const) {
    const [our, their] = sides.map((text) => `${lines(text)}\n`) as [string, string]
    const { text, open } = mergeText('a.csv', `${lines(base)}\n`, our, their)
    // With a clash open the text is that of whoever merges, so it differs between the two
    // directions and isn't compared.
    expect(open).toBe(merged === null ? 1 : 0)
    if (merged !== null) expect(text).toBe(`${lines(merged)}\n`)
    // Two runs of a script saved them.
    const output = 'studies/x/analyses/y/outputs/a.csv'
    // Under outputs a table counts as a whole: even the first row's two additions, which join
    // without a question in a.csv, are one clash here, and ours stays.
    expect(mergeText(output, `${lines(base)}\n`, our, their)).toMatchObject({ open: 1, text: our })
  }
})

test.each([
  ['# own', '# own ana', '# own ben', '# own ana ben'],
  // One side sends recordings from now on, the other keeps a file out.
  ['mine *.mp4 *.mov', 'mine', 'mine *.mp4 *.mov /big', 'mine /big'],
  [null, 'both ana', 'ben both', 'ben both ana'],
  ['a b', '', 'b', ''],
])(
  'what git leaves out never clashes: from %j, %j and %j become %j',
  (base, ours, theirs, merged) => {
    // An empty string stays an empty file instead of becoming one empty line, and null stays null.
    // In the last row ours took out a and b and theirs only a, so nothing is left.
    const text = (entries: string) => entries && `${lines(entries)}\n`
    const result = mergeText('team/.gitignore', base && text(base), text(ours), text(theirs))
    expect(result).toEqual({ text: text(merged), conflicts: [], open: 0 })
  },
)

test.each<[MergePick | undefined, string]>([
  [undefined, 'same ours same ours end'],
  ['theirs', 'same theirs same ours end'],
  ['both', 'same ours theirs same ours end'],
  [{ text: 'joined\nup\n' }, 'same joined up same ours end'],
])('the pick %j settles one of two equal clashes', (pick, merged) => {
  const merge = (picks?: Record<string, MergePick>) =>
    mergeText(
      'a.r',
      lines('same old same old end'),
      lines('same ours same ours end'),
      lines('same theirs same theirs end'),
      picks,
    )
  // Both clashes have the same words on both sides. They are told apart by how often that pair
  // came up before, which goes into the key; otherwise one pick would settle both.
  const [first, second, ...others] = merge().conflicts
  expect(others).toEqual([])
  // Lines count from 1 and the label names the first and the last one, so a single changed line
  // reads 2–2.
  expect(first).toMatchObject({ label: 'Lines 2–2', ours: 'ours', theirs: 'theirs', prose: true })
  expect(first!.key).toMatch(/^[0-9a-f]{16}$/)
  expect(first!.key).not.toBe(second!.key)
  // Only the first clash gets a pick, so the second keeps our line and stays open. The line break
  // at the end of 'joined\nup\n' adds no empty line.
  const result = merge(pick && { [first!.key]: pick })
  expect(result.text).toBe(lines(merged))
  expect(result.open).toBe(pick ? 1 : 2)
})

test('what both wrote stands once, also when both sides are kept', () => {
  const [ours, theirs] = [lines('a same mine same2 z'), lines('a same theirs same2 z')]
  const { conflicts } = mergeText('a.r', lines('a z'), ours, theirs)
  // Both sides put `same` and `same2` around their own line. The clash is narrowed to what
  // differs, so keeping both sides repeats neither of the two.
  expect(conflicts).toMatchObject([{ ours: 'mine', theirs: 'theirs' }])
  const both = mergeText('a.r', lines('a z'), ours, theirs, { [conflicts[0]!.key]: 'both' })
  expect(both.text).toBe(lines('a same mine theirs same2 z'))
})

/**
 * Holds what is easily lost when YAML is read and printed anew: comments, a number with a leading
 * zero, and a blank line between records.
 */
const NOTES = `# Notes of one Session

notes:
  - id: note-1
    text: First # kept
    phone: 0791234567

  - id: note-2
    text: Second
`

test('different Notes of one file merge without a clash, written as they were', () => {
  const ours = NOTES.replace('Second', 'Second, by me')
  // Theirs drops the comment `# kept`, which changes no value, so the merged text still has it
  // from ours.
  const theirs = NOTES.replace('notes:', 'reviewed: 007\nnotes:')
    .replace('First # kept', 'First')
    .concat('  - id: note-3\n    text: Third\n    phone: 0790000000\n')
  // The new key goes to the end though it stood first in theirs, and 007 keeps its zeros. A blank
  // line sets note-3 apart, as it does the Notes in ours, though theirs had none there.
  const added = '\n  - id: note-3\n    text: Third\n    phone: 0790000000\nreviewed: 007\n'
  expect(mergeText('notes.yaml', NOTES, ours, theirs)).toEqual({
    text: ours + added,
    conflicts: [],
    open: 0,
  })
})

test('two who reword one Note are asked about that, and what else either did there stays', () => {
  const ours = NOTES.replace('Second', 'Mine\n    speaker: Ana')
  const theirs = NOTES.replace('Second', 'Theirs\n    tags: [code-pain]').replace('First', '1st')
  const { conflicts } = mergeText('notes.yaml', NOTES, ours, theirs)
  // Only the field that both changed is a clash. The label names the record by its id and by our
  // wording.
  expect(conflicts).toMatchObject([
    { label: 'Note note-2: “Mine”', ours: 'text: Mine', theirs: 'text: Theirs', prose: false },
  ])
  for (const [pick, text] of [
    ['ours', 'Mine'],
    ['theirs', 'Theirs'],
  ] as const) {
    // The pick settles `text` alone. Our speaker, their tags and their '1st' in the other Note
    // come out the same for either pick.
    const picked = mergeText('notes.yaml', NOTES, ours, theirs, { [conflicts[0]!.key]: pick })
    const [first, second] = (readYaml(picked.text) as { notes: unknown[] }).notes
    expect(first).toMatchObject({ text: '1st' })
    expect(second).toEqual({ id: 'note-2', text, speaker: 'Ana', tags: ['code-pain'] })
  }
})

/** A file with one record in it, the keys of which lie on a line each. */
const record = (list: string, fields: string) =>
  `${list}:\n  - id: x\n    ${fields.split(' | ').join('\n    ')}\n`

/**
 * A group of codes of which a record may carry one. The keys are what stands in `tags`, the names
 * are what a clash shows.
 */
const SENTIMENT = [{ 'code-good': 'Good', 'code-bad': 'Bad' }]

// An anchor is taken whole: start 2 of one side with end 6 of the other would mark a stretch that
// neither chose, so that is a question. With the kind `source` nobody is asked, and start 2 comes
// out in both directions.
test.each([
  // from, ours, theirs, merged; null is a question
  [
    'text: Slow',
    'text: Slow | tags: [ a ]',
    'text: Slow | tags: [ b ]',
    'text: Slow | tags: [ a, b ]',
  ],
  [
    'text: Slow | tags: [ a ]',
    'text: Slow',
    'text: Slow | tags: [ a, b ]',
    'text: Slow | tags: [ b ]',
  ],
  [
    'text: Slow | speaker: 1',
    'text: Slower | speaker: 1',
    'text: Slow | speaker: Ana',
    'text: Slower | speaker: Ana',
  ],
  ['text: Slow', 'text: Slower', 'text: Slowly', null],
  // One end of where a Note stands goes with the other.
  [
    'anchor: { start: 1, end: 5 }',
    'anchor: { start: 2, end: 5 }',
    'anchor: { start: 1, end: 6 }',
    null,
  ],
  [
    'anchor: { start: 1 } | quote: A b',
    'anchor: { start: 2 } | quote: A b',
    'anchor: { start: 1 } | quote: A B',
    'anchor: { start: 2 } | quote: A B',
  ],
  // Each side's app followed its own changes of a Document.
  [
    'anchor: { kind: source, start: 1 } | passage: A b',
    'anchor: { kind: source, start: 2 } | passage: A b',
    'anchor: { kind: source, start: 3 } | passage: A c',
    'anchor: { kind: source, start: 2 } | passage: A c',
  ],
  // A general tag that takes one value.
  ['tags: [ a ]', 'tags: [ a, code-good ]', 'tags: [ a, code-bad ]', null],
  ['tags: [ code-good ]', 'tags: [ code-bad ]', 'tags: [ code-good, b ]', 'tags: [ code-bad, b ]'],
])('one record: from %j, %j and %j become %j', (base, ours, theirs, merged) => {
  const [old, our, their] = [base, ours, theirs].map((fields) => record('notes', fields))
  for (const sides of [
    [our!, their!],
    [their!, our!],
  ] as const) {
    // The groups come after the picks, so an empty set of picks is passed to get to them.
    const { text, open } = mergeText('notes.yaml', old!, ...sides, {}, SENTIMENT)
    expect(open).toBe(merged === null ? 1 : 0)
    // Values are compared, not the way they are written. The order in a list does count: the tags
    // have to be a, b whichever side is ours.
    if (merged !== null) expect(readYaml(text)).toEqual(readYaml(record('notes', merged)))
  }
})

test('who picks one value of a general tag leaves the codes of both', () => {
  const [base, ours, theirs] = ['[ a ]', '[ a, code-good, b ]', '[ code-bad, c ]'].map((tags) =>
    record('notes', `text: Slow\n    tags: ${tags}`),
  ) as [string, string, string]
  const merge = (picks?: Record<string, MergePick>) =>
    mergeText('notes.yaml', base, ours, theirs, picks, SENTIMENT)
  const { key, ...shown } = merge().conflicts[0]!
  expect(shown).toMatchObject({ ours: 'Good', theirs: 'Bad' })
  // Finds the single letters and codes that a comma or a space follows, which leaves out the other
  // words of the record. Sorting makes the order of the tags irrelevant.
  const tagsIn = (text: string) => text.match(/\b(?:[abc]|code-\w+)(?=[, ])/g)?.sort()
  // Theirs took a out, ours added b and theirs added c. All of that holds for either pick, which
  // decides only between code-good and code-bad.
  expect(tagsIn(merge({ [key]: 'ours' }).text)).toEqual(['b', 'c', 'code-good'])
  expect(tagsIn(merge({ [key]: 'theirs' }).text)).toEqual(['b', 'c', 'code-bad'])
})

test('no pick takes a code away that somebody may have tagged with', () => {
  const dimension = (name: string, ...values: string[]) =>
    `dimensions:\n  - id: dim-x\n    name: ${name}\n    values:\n${values.map((id) => `      - id: code-${id}\n        name: ${id}\n`).join('')}`
  const sides = [dimension('Place', 'a', 'b'), dimension('Where', 'a', 'c')] as const
  // Only the name was changed by both. The values b and c were each added by one side, so they are
  // no part of the question and stay with either pick.
  const { conflicts } = mergeText('codebook.yaml', dimension('Room', 'a'), ...sides)
  expect(conflicts).toMatchObject([{ ours: 'name: Place', theirs: 'name: Where' }])
  for (const [pick, name] of [
    ['ours', 'Place'],
    ['theirs', 'Where'],
  ] as const) {
    const { text } = mergeText('codebook.yaml', dimension('Room', 'a'), ...sides, {
      [conflicts[0]!.key]: pick,
    })
    // b and c may stand in either order, but both have to be there, below a.
    expect(text).toMatch(new RegExp(`name: ${name}[^]*code-a[^]*code-(b[^]*code-c|c[^]*code-b)`))
  }
  const [codes, renamed] = ['Slow', 'Slower'].map(
    (name) => `codes:\n  - id: code-a\n    name: ${name}\n`,
  )
  // Ours deleted the code and theirs renamed it. For an ordinary key that would be a question, but
  // here the code stays, under its new name, and nobody is asked.
  expect(mergeText('codebook.yaml', codes!, 'codes: []\n', renamed!)).toMatchObject({
    text: renamed,
    open: 0,
  })
})

test('a pick for one Note holds when another is added meanwhile', () => {
  const [ours, theirs] = ['Mine', 'Theirs'].map((text) => NOTES.replace('Second', text))
  // The two merges differ in an added Note and in the comment at the top, neither of which belongs
  // to the clash. Were the key to depend on them, a pick already made would be lost with the next
  // change elsewhere.
  const keys = ['A', 'Z'].map((first) => {
    const added = ours!.replace('notes:\n', `notes:\n  - id: note-0\n    text: ${first}\n`)
    return mergeText('notes.yaml', NOTES, added.replace('# Notes', `# ${first}`), theirs!)
  })
  expect(keys[0]!.conflicts).toHaveLength(1)
  expect(keys[0]!.conflicts[0]!.key).toBe(keys[1]!.conflicts[0]!.key)
})

/**
 * Without ids it has to write `[]`, as a text with no items would be an empty file and not an
 * empty list.
 */
const list = (ids: string) =>
  ids
    ? ids
        .split(' ')
        .map((id) => `- id: ${id}\n`)
        .join('')
    : '[]\n'

test.each([
  ['a b', 'a b mine', 'a theirs b', 'a theirs b mine'],
  ['a b', 'a b', 'first a b', 'first a b'],
  ['a b', 'a b mine', 'first a b', 'first a b mine'],
  ['a b c', 'a c mine', 'a b', 'a mine'],
  ['', 'a', 'b', 'a b'],
  [null, 'a b', 'a c', 'a c b'],
  ['a b c', 'a b c mine', 'c a b', 'c mine a b'], // a new order is a change too
])('records: from %j, %j and %j become %j', (base, ours, theirs, merged) => {
  // An added record keeps its place behind the one it was put after: `mine` follows c when theirs
  // moves c to the front. Where theirs deleted c, it comes after a, the nearest one left.
  const result = mergeText('a.yaml', base === null ? null : list(base), list(ours), list(theirs))
  expect(result).toEqual({ text: list(merged), conflicts: [], open: 0 })
})

// `statusBy` goes with `status`. Two names for the same status raise no question, and where the
// status itself clashes, one question covers both, so that c never ends up with the name of
// whoever chose b.
test.each([
  ['a: 1\nb: 1\n', 'a: 2\nb: 1\n', 'a: 1\nb: 3\nc: 4\n', 'a: 2\nb: 3\nc: 4\n', []],
  ['a: 1\nb: 1\n', 'b: 1\n', 'a: 1\nb: 2\n', 'b: 2\n', []],
  ['a: 1\nb: 1\n', 'b: 1\n', 'a: 2\nb: 1\n', 'b: 1\n', ['a: (removed) / 2']],
  ['a: {x: 1}\n', 'a: {x: 2}\n', 'a: {x: 3}\n', 'a: {x: 2}\n', ['a.x: 2 / 3']],
  ['a:\n', 'a:\n  - id: 1\n', 'a:\n  - id: 2\n', 'a:\n  - id: 1\n  - id: 2\n', []],
  ['- 1\n', '- 2\n', '- 3\n', '- 2\n', ['the file: - 2 / - 3']],
  // Who gave an Insight its status goes with that.
  [
    'status: a\n',
    'status: b\nstatusBy: X\n',
    'status: b\nstatusBy: Y\n',
    'status: b\nstatusBy: X\n',
    [],
  ],
  [
    'status: a\n',
    'status: c\nstatusBy: X\n',
    'status: b\nstatusBy: Y\n',
    'status: c\nstatusBy: X\n',
    ['status: c / b'],
  ],
  [null, 'a: 1\n', 'b: &x [1]\nc: *x\n', 'a: 1\nb: &x [1]\nc: *x\n', []],
  [
    'a: 1\n\nb: 1\n',
    '# me\na: 1\n\nb: 1\n',
    'a: 1\n\nb: 2 # you\n',
    '# me\na: 1\n\nb: 2 # you\n',
    [],
  ],
  ['a: x\n', 'a: x\n__proto__: 1\n', 'a: y\n', 'a: y\n__proto__: 1\n', []],
  // What doesn't parse is merged by line.
  ['a: [\nb\nc\n', 'a: [\nB\nc\n', 'a: [\nb\nc\nd\n', 'a: [\nB\nc\nd\n', []],
])('values: %j, %j and %j become %j', (base, ours, theirs, merged, clashes) => {
  const { text, conflicts } = mergeText('a.yml', base, ours, theirs)
  // The exact text is compared, so comments, blank lines, anchors and aliases have to survive as
  // written. An open clash leaves our side in it, even where that is a deletion: `a` stays out
  // while it is asked about.
  expect(text).toBe(merged)
  expect(conflicts.map((each) => `${each.label}: ${each.ours} / ${each.theirs}`)).toEqual(clashes)
})

test.each([
  // from, what either made of it, merged: what nobody could choose between
  ['edited: 2026-05-01T10:00', '2026-05-02T10:00', '2026-05-03T10:00', '2026-05-03T10:00'],
  ['findings: [ f-1 ]', '[ f-1, f-2 ]', '[ f-1, f-3 ]', '[ f-1, f-3, f-2 ]'],
  ['findings: [ f-1, f-2 ]', '[ f-2, f-3 ]', '[ f-1, f-2, f-4 ]', '[ f-2, f-3, f-4 ]'],
])('%s, which became %s and %s, is %s in the end', (base, mine, yours, merged) => {
  // Everything after the first space gives way to the new value, so the key is kept from the
  // start: 'findings: [ f-1 ]' becomes 'findings: [ f-1, f-2 ]'.
  const line = (value: string) => `${base.replace(/ .+/, ` ${value}`)}\n`
  for (const sides of [
    [mine, yours],
    [yours, mine],
  ] as const) {
    const [ours, theirs] = sides.map(line) as [string, string]
    const result = mergeText('a.yaml', `${base}\n`, ours, theirs)
    // Of two times the later one holds. In a list, additions of both stay and what either took out
    // is gone: f-1 is missing in the last row, as one side dropped it. The order, too, is the same
    // in both directions.
    expect(result).toEqual({ text: line(merged), conflicts: [], open: 0 })
  }
})

test('two who work on one Finding are asked about its words, never about who signed it', () => {
  const finding = (signed: string, body: string, cited = 'a') =>
    `---\nid: f-1\n${signed}\ncited: [ ${cited} ]\n---\n\n# Prices\n\n${body}\n`
  const base = finding('source: agent\nauthor: Ana\nskill: synthesise', 'One.\n\nTwo.')
  const ours = finding('source: manual\nauthor: Ana', 'First.\n\nTwo.', 'a, ours')
  const theirs = finding('source: manual\nauthor: Ben', 'One.\n\nSecond.', 'a, theirs')
  // Both changed the signing keys, the list and the prose, but no paragraph was changed by both,
  // so nothing is left to ask.
  const merged = mergeText('f-1.md', base, ours, theirs)
  expect(merged).toMatchObject({ open: 0 })
  // The expected part begins at `cited`, so whose name comes out as the author is left open here.
  expect(merged.text).toContain(
    'cited: [ a, theirs, ours ]\n---\n\n# Prices\n\nFirst.\n\nSecond.\n',
  )
})

test('line ends are no change', () => {
  const [base, ours] = ['One.\n\nTwo.\n', 'One.\n\nTwo.\n\nMine.\n']
  const windows = (text: string) => text.replaceAll('\n', '\r\n')
  // In each of these three merges the result has the line ends of the start, also where one side
  // has others. Were line ends to count as a change, every line would differ from the start.
  expect(mergeText('a.md', base, ours, windows(base))).toMatchObject({ text: ours, open: 0 })
  expect(mergeText('a.md', base, windows(`New. ${base}`), ours).text).toBe(`New. ${ours}`)
  expect(mergeText('a.md', windows(base), ours, windows(base)).text).toBe(windows(ours))
})

test('a merge comes out the same whoever makes it', () => {
  const [base, ana, ben] = ['Aims.\n', 'Aims.\n\nAna.\n', 'Aims.\n\nBen.\n']
  for (const file of ['a.md', 'a.txt'])
    for (const old of [base, null]) {
      // A text with an open clash keeps the lines of whoever merges, so the two texts need to
      // agree only when nothing is open. Whether something is open must not depend on the side.
      const [one, other] = [mergeText(file, old, ana, ben), mergeText(file, old, ben, ana)]
      expect(one.open).toBe(other.open)
      if (one.open === 0) expect(one.text).toBe(other.text)
    }
  const notes = (...ids: string[]) => `notes:\n${ids.map((id) => `  - id: ${id}\n`).join('')}`
  const sides = [notes('x', 'a', 'b'), notes('x', 'c')] as const
  const texts = [
    mergeText('n.yaml', notes('x'), ...sides),
    mergeText('n.yaml', notes('x'), sides[1], sides[0]),
  ]
  // Both sides put their Notes right behind x. One rule has to order a, b and c, or two machines
  // would each write their own file and have to merge again.
  expect(texts[0]!.text).toBe(texts[1]!.text)
})

const transcript = (...texts: string[]) =>
  `segments:\n${texts.map((text, n) => `  - start: ${n}\n    text: ${text}\n`).join('')}`

test.each([
  // A transcript's lines have no ids.
  [['a', 'b', 'c'], ['A', 'b', 'c'], ['a', 'b', 'C'], ['A', 'b', 'C'], []],
  [['a', 'b', 'c'], ['A', 'B', 'c'], ['a', 'b', 'C'], ['A', 'B', 'C'], []],
  [['a', 'b'], ['A', 'mine'], ['a', 'yours'], ['A', 'mine'], ['Segments 2']],
  [null, ['a', 'mine'], ['a', 'yours'], ['a', 'mine'], ['Segments 2']],
])('records without ids: from %j, %j and %j become %j', (base, ours, theirs, merged, clashes) => {
  // Records without ids can't be matched by name, so these are told apart by what they hold and
  // where they stand. The label counts from 1: 'Segments 2' is the one that became `mine` and
  // `yours`.
  const sides = [transcript(...ours), transcript(...theirs)] as const
  const result = mergeText('transcript.yaml', base && transcript(...base), ...sides)
  expect(result.text).toBe(transcript(...merged))
  expect(result.conflicts.map(({ label }) => label)).toEqual(clashes)
})

// A new name goes for the speaker, not just for the segments that one side saw: in the second row
// Ben gives c to S1 while Ana calls S1 Ana, so c becomes Ana's. Two names for one speaker are a
// single question, however many segments have it.
test.each([
  // what both began with, what either made of it, merged; where both give a name, Ana's is picked
  [
    'S1 a|S2 b|S1 c|S1 d|S2 e',
    'Ana a|Tom b|Ana c|Ana d|Tom e',
    'S1 A|S2 b|S1 c d',
    'Ana A|Tom b|Ana c d',
  ],
  [
    'S1 a|S2 b|S2 c|S2 d',
    'Ana a|Tom b|Tom c|Tom d',
    'S1 a|S2 b|S1 c|S2 d',
    'Ana a|Tom b|Ana c|Tom d',
  ],
  ['S1 a|S2 b|S3 c', 'S1 a|S2 b|S2 c', 'Ana a|Tom b|S3 c', 'Ana a|Tom b|Tom c'],
  ['S1 a|S2 b|S1 c', 'S1 a|S1 b|S1 c', 'S2 a|S2 b|S2 c', 'S1 a|S1 b|S1 c'],
  ['S1 a|S2 b|S1 c', 'Ana A|Tom b|Ana c', 'Host a|S2 b|Host C', 'Ana A|Tom b|Ana C', 'Name of S1'],
  // Who asks and who answers had been mixed up.
  [
    'S1 a|S2 b|S1 c|S2 d|S1 e',
    'S2 a|S1 b|S2 c|S1 d|S2 e',
    'S1 a|S2 B|S2 c|S2 d|S1 e',
    'S2 a|S1 B|S1 c|S1 d|S2 e',
  ],
  // One splits and joins lines around another that is corrected.
  [
    'S1 a b|S1 d|S1 e|S1 f',
    'S1 a|S1 b|S1 d|S1 e f',
    'S1 a b|S1 D|S1 e|S1 f',
    'S1 a|S1 b|S1 D|S1 e f',
  ],
])(
  'a transcript in which one names speakers and another works: %s, %s and %s are %s',
  (base, ana, ben, merged, asked?: string) => {
    const lines = (text: string) =>
      `segments:\n${text
        .split('|')
        .map(
          (line) =>
            `  - start: ${line.toLowerCase().charCodeAt(line.indexOf(' ') + 1)}\n    speaker: ${line.split(' ')[0]}\n    text: ${line.slice(line.indexOf(' ') + 1)}\n`,
        )
        .join('')}`
    const [old, first, second] = [base, ana, ben].map(lines) as [string, string, string]
    const merge =
      (...sides: [string, string]) =>
      (pick?: MergePick) => {
        // A first merge without picks checks what is asked and yields the key. Rows that ask
        // nothing merge again with no picks.
        const { conflicts } = mergeText('transcript.yaml', old, ...sides)
        expect(conflicts.map(({ label }) => label)).toEqual(asked ? [asked] : [])
        const picks = pick && asked ? { [conflicts[0]!.key]: pick } : {}
        return mergeText('transcript.yaml', old, ...sides, picks)
      }
    expect(merge(first, second)('ours')).toMatchObject({ text: lines(merged), open: 0 })
    // With the sides swapped Ana's text is theirs, so picking `theirs` has to give the same
    // transcript as `ours` did above.
    expect(merge(second, first)('theirs')).toMatchObject({ text: lines(merged), open: 0 })
  },
)

test('Markdown merges its front matter by key and its prose by line', () => {
  const base = '---\ntags: [ a ]\nstatus: draft\n---\n\nOne.\n\nTwo.\n'
  const ours = base.replace('draft', 'validated').replace('One', 'First')
  const theirs = base.replace('[ a ]', '[ a, b ]').replace('Two', 'Second')
  const text = '---\ntags: [ a, b ]\nstatus: validated\n---\n\nFirst.\n\nSecond.\n'
  expect(mergeText('finding.md', base, ours, theirs)).toMatchObject({ text, open: 0 })
  const windows = (text: string) => `\ufeff${text.replaceAll('\n', '\r\n')}`
  // The byte order mark and the Windows line ends have to come back in the result, while keys and
  // paragraphs merge as before.
  expect(mergeText('finding.md', windows(base), windows(ours), windows(theirs)).text).toBe(
    windows(text),
  )
  // The start had no front matter, so the one that ours added is kept whole, next to the line that
  // theirs added below.
  expect(mergeText('a.md', 'One.\n', '---\na: 1\n---\nOne.\n', 'One.\nTwo.\n').text).toBe(
    '---\na: 1\n---\nOne.\nTwo.\n',
  )
  // This front matter can't be read as YAML. As both sides have the same one, it still stands
  // once, and the added line is taken.
  const broken = mergeText('a.md', null, '---\na: [\n---\nx\n', '---\na: [\n---\nx\ny\n')
  expect(broken.text).toBe('---\na: [\n---\nx\ny\n')
})

test('two who set up one clone are asked nothing about the agents’ settings', () => {
  const settings = (...deny: string[]) =>
    `${JSON.stringify({ permissions: { allow: ['a'], deny }, tips: false }, null, 2)}\n`
  const [ana, ben] = [settings('ana/**', 'all'), settings('ben/**', 'all')]
  // Without a known start, the lists are joined as well: `all`, which both have, stands once, and
  // each folder is kept.
  for (const base of [null, settings('all')]) {
    const merged = mergeText('settings.json', base, ana, ben)
    expect(merged).toMatchObject({ open: 0, text: mergeText('settings.json', base, ben, ana).text })
    // The merged text was already compared between the two directions, so the list is sorted here
    // just to see what is in it.
    const { permissions, tips } = JSON.parse(merged.text)
    expect([permissions.allow, permissions.deny.sort(), tips]).toEqual([
      ['a'],
      ['all', 'ana/**', 'ben/**'],
      false,
    ])
  }
  // Only a person can say which of two values holds, and a long number isn't written anew.
  expect(mergeText('a.json', '{\n  "a": 1\n}\n', '{\n  "a": 2\n}\n', '{\n  "a": 3\n}\n').open).toBe(
    1,
  )
  // The number is too long for a JavaScript number: parsed and printed again it has other last
  // digits. mergeJson gives null for such a text, so it is a question, though the two sides only
  // added different keys.
  const long = (more: string) => `{\n  "n": 12345678901234567890${more}\n}\n`
  expect(mergeText('a.json', long(''), long(',\n  "a": 1'), long(',\n  "b": 1')).open).toBe(1)
})

test('kinds go by extension, in any letter case', () => {
  const files = ['a/notes.YAML', 'a.qmd', 'analysis.R', 'data.json', 'a.b/c']
  // The dot in 'a.b/c' belongs to the folder, so that file has no extension. JSON has no kind in
  // this table, either.
  expect(files.map(mergeKind)).toEqual(['yaml', 'markdown', 'lines', null, null])
})

test('very different long texts are matched in bounded time', () => {
  const text = (mark: string) => Array.from({ length: 9000 }, (_, n) => `${n}${n % 2 ? mark : ''}`)
  // Every second line is the same in both texts, 4500 of them, but apart from `same` only the
  // first is matched, as it belongs to the common beginning. Past that the texts count as
  // different rather than being searched in full.
  expect(lcs(['same', ...text('a')], ['same', ...text('b')])).toEqual([
    [0, 0],
    [1, 1],
  ])
})

test('a summary that two brought up to date asks nobody which Notes it was written from', () => {
  const summary = (hash: string, first: string, last: string) =>
    `---\nnotesHash: ${hash}\n---\n${first}\n\nSix people\n\n${last}\n`
  const base = summary('a', 'First', 'Last')
  const merged = mergeText('s.md', base, summary('b', '1st', 'Last'), summary('c', 'First', 'End'))
  expect(merged).toMatchObject({ open: 0, conflicts: [] })
  // Either hash will do, as no person could choose between them. The unchanged paragraph in the
  // middle keeps the two edits apart, so both are taken.
  expect(merged.text).toMatch(/notesHash: [bc]\n---\n1st\n\nSix people\n\nEnd\n$/)
})
