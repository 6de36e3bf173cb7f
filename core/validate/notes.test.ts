/*
 * Runs the check of notes.yaml files against a temporary Workspace with a Codebook, a Session and
 * a Document in one Study and three notes files in another. A case gives the text of a notes.yaml
 * and the issues it must raise, written as a line number, `!` for an error, and the message or its
 * beginning. Cases that name no issue expect the text to pass. The small helpers build the YAML so
 * that line numbers stay easy to count. The last test makes a Workspace of its own, because it
 * needs a Codebook that doesn't parse.
 */
import { expect, test } from 'vitest'
import { expectIssues } from '../../test/issues'
import { temporaryWorkspace } from '../../test/temporary-workspace'

const TALK = 'studies/a/sessions/talk'
const DIARY = 'studies/a/sources/diary'
const ID = 'note-k3v9x2m4qa'
const ON_DIARY = 'note-dddddddddd'
const OTHER = 'note-bbbbbbbbbb'

/**
 * The recording's 3600 seconds bound the transcript anchors, and source.md is 42 characters long
 * with its line break, which bounds the source anchors. In Study b one file truly holds a Note,
 * while note-cccccccccc stands only under `highlights:` and inside a text, where it must not count
 * as taken.
 */
const place = await temporaryWorkspace({
  files: {
    'codebook/codebook.yaml': `codes: [{ id: code-price, name: Price }]
dimensions:
  - { id: dim-mood, name: Mood, select: one, appliesTo: [notes], values: [{ id: code-good, name: Good }, { id: code-bad, name: Bad }] }
  - { id: dim-type, name: Type, appliesTo: [findings], values: [{ id: code-gain, name: Gain }] }
`,
    [`${TALK}/session.yaml`]: 'id: S01\nrecording: { duration: 3600 }\n',
    [`${DIARY}/source.yaml`]: 'id: src-aaaaaaaaaa\n',
    [`${DIARY}/source.md`]: 'She paid *twice* and then called support.\n',
    'studies/b/sessions/other/notes.yaml': `notes: [{ id: ${OTHER} }]\n`,
    'studies/b/sessions/old/notes.yaml': 'highlights: [{ id: note-cccccccccc }]\n',
    'studies/b/sessions/mention/notes.yaml': 'notes: [{ text: See note-cccccccccc }]\n',
  },
})
const check = (folder: string, text: string, ...expected: string[]) =>
  expectIssues(place, `${folder}/notes.yaml`, text, expected)

type Case = [entry: string, ...issues: string[]]

/** One Note from line 2 on: its id and whatever is given. */
const note = (more: string, id = ID) =>
  `notes:\n  - id: ${id}\n    ${more.replaceAll('\n', '\n    ')}\n`
/**
 * The ends are `unknown` so that a case can pass raw YAML: `'"0:09"'` becomes a quoted text in the
 * file, not a number.
 */
const at = (start: unknown, end: unknown) =>
  `anchor: { kind: transcript, start: ${start}, end: ${end} }`

test('a notes file is a list of Notes', async () => {
  await check(TALK, '')
  await check(TALK, 'highlights: []', '1! A notes file must have a `notes:` list.')
  await check(
    TALK,
    `notes:\n  - Hello\n  - text: Hi\n    ${at(1, 2)}\n`,
    '2! Entry 1 must be a mapping',
    '3! Note 2: id must be note- followed by',
  )
})

test.each<Case>([
  [
    `${at(1, 3600.5)}\ntext: null\nquote: Hm\ntags: [code-price, code-good, code-task-end]\nsource: agent`,
  ],
  [`${at(9, 3600.6)}\ntext: A`, `3! ${ID} ends at 3600.6s, after the recording ends (3600s).`],
  [`${at(9, 1)}\ntext: A`, `3! ${ID}: A Note can't end (1s) before it starts (9s).`],
  [`${at('"0:09"', 10)}\ntext: A`, `3! ${ID}: The start time must be a number of seconds`],
  ['text: A', `2! ${ID}: A Note needs an anchor`],
  [
    'anchor: { kind: source, source: src-aaaaaaaaaa, start: 0, end: 1 }\ntext: A',
    `3! ${ID}: a source anchor belongs in its Document's notes.yaml.`,
  ],
  [
    'anchor: { kind: response, dataset: ds-a, respondent: R0001, variable: q1 }\ntext: A',
    `3! ${ID}: a response anchor belongs in its Dataset's folder, not a Session's.`,
  ],
  [at(1, 2), `2! ${ID} is empty: it needs text, a quote or both.`],
  [
    `${at(1, 2)}\ntext: [a]\nquote: 3\nspeaker: 1`,
    `2! ${ID} is empty`,
    `4! ${ID}: text must be`,
    `5! ${ID}: quote must be`,
    `6! ${ID}: speaker must be`,
  ],
  [
    `${at(1, 2)}\ntext: A\ntags:\n  - code-good\n  - code-bad\n  - code-gain\n  - code-nice\n  - 7`,
    `6! ${ID}: Mood takes one value, but this has Good and Bad.`,
    `6! ${ID}: Type is a general tag for Study Findings, not for Notes.`,
    `9! ${ID}: "code-nice" is not a code this Study can use.`,
    `10! ${ID}: 7 is not a code`,
  ],
  [`${at(1, 2)}\ntext: A\ntags: code-price`, `5! ${ID}: tags must be a list`],
  [
    `${at(1, 2)}\ntext: A\nsource: null\nconfidence: 0.8\nauthor: null\nskill: 1\nrationale: []`,
    `5! ${ID}: source must be one of manual, agent, external.`,
    `6! ${ID}: confidence must be one of high, medium, low.`,
    `7! ${ID}: author must be text.`,
    `8! ${ID}: skill must be text.`,
    `9! ${ID}: rationale must be text.`,
  ],
])('on a Session: %j', (entry, ...issues) => check(TALK, note(entry), ...issues))

// The quote is looked for in the whole text, not just in its passage: “CALLED  support” passes
// with the passage 0–8, and neither case nor double spaces matter. A passage may end at 42, the
// length of the text, but not at 43.
test.each<Case>([
  [`${on(0, 8)}\nquote: CALLED  support`],
  [`${on(0, 42)}\ntext: All of it`],
  [`${on(0, 43)}\ntext: More`, `3! ${ON_DIARY}: its passage (0–43) is past the end of source.md.`],
  [`${on(0, 8)}\nquote: She paid once`, `4! ${ON_DIARY}: its quote is no longer in source.md`],
  [
    `${on(0, 8, 'src-bbbbbbbbbb')}\nquote: She paid`,
    `3! ${ON_DIARY}: the anchor names Document src-bbbbbbbbbb, but this is src-aaaaaaaaaa.`,
  ],
  [`${on(0, 1.5)}\ntext: A`, `3! ${ON_DIARY}: A source anchor needs \`start\` and \`end\``],
  [
    `${at(1, 2)}\ntext: A`,
    `3! ${ON_DIARY}: a transcript anchor belongs in a Session's notes.yaml.`,
  ],
])('on a Document: %j', (entry, ...issues) => check(DIARY, note(entry, ON_DIARY), ...issues))

/**
 * Must stay a function declaration: it is hoisted, so the table above can call it while the module
 * loads. As a `const` it would not be set yet.
 */
function on(start: number, end: number, source = 'src-aaaaaaaaaa') {
  return `anchor: { kind: source, source: ${source}, start: ${start}, end: ${end} }`
}

test('a Note id is used once in the Workspace', async () => {
  const entry = (id: string) => `  - { id: ${id}, text: A, ${at(1, 2)} }\n`
  await check(
    TALK,
    `notes:\n${[ID, ID, 'note-1', 'note-1', OTHER, 'note-cccccccccc'].map(entry).join('')}`,
    `3! Note id ${ID} appears twice in this file.`,
    '4! note-1: id must be',
    '5! note-1: id must be',
    `6! Note id ${OTHER} is already used in studies/b/sessions/other/notes.yaml.`,
  )
  // Looks at the same clash from the other side, which needs the file written by the check above
  // to be still in the Workspace.
  const { issues } = await place.workspace.validate(['studies/b/sessions/other'])
  expect(issues.map(({ message }) => message)).toContain(
    `Note id ${OTHER} is already used in ${TALK}/notes.yaml.`,
  )
})

// The open quote breaks the Codebook, so code-price can't be looked up, and a tag that can't be
// looked up must not be called wrong.
test('while the Codebook doesn’t parse, no tag is a mistake', async () => {
  const file = `${TALK}/notes.yaml`
  const { workspace } = await temporaryWorkspace({
    files: {
      'codebook/codebook.yaml': 'codes: [{ id: code-price, name: "Price }]',
      'studies/a/study.yaml': 'name: A\n',
      [`${TALK}/session.yaml`]: 'id: S01\n',
      [file]: note(`${at(1, 2)}\ntext: A\ntags: [code-price]`),
    },
  })
  // Validates the notes file alone and wants no issue whatsoever, not just none about tags.
  expect((await workspace.validate([file])).issues).toEqual([])
})
