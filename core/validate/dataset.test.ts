/*
 * Tests the checks of a Dataset's three files, dataset.yaml, schema.yaml and data.csv, each
 * against what its neighbours hold. Expected issues give the line, ! for an error or ? for a
 * warning, and the start of the message. The folders are prepared once, and each case supplies the
 * text of the one file under test.
 */
import { test } from 'vitest'
import { expectIssues } from '../../test/issues'
import { temporaryWorkspace } from '../../test/temporary-workspace'

const WAVE = 'studies/a/surveys/wave'
/**
 * `other` holds the id that the copy clashes with. The unreadable dataset.yaml in `broken` must
 * not stop that search, and its schema.yaml marks mail as personal for the data.csv cases.
 */
const place = await temporaryWorkspace({
  files: {
    [`${WAVE}/schema.yaml`]: 'variables: []\n',
    [`${WAVE}/data.csv`]: 'respondent,q1,"Free; Basic"\nR0001,1,2\n',
    'studies/b/surveys/other/dataset.yaml': 'id: ds-other00000\nname: Other\n',
    'studies/b/surveys/broken/dataset.yaml': 'id: [',
    'studies/b/surveys/broken/schema.yaml':
      'variables:\n  - { id: var-a000000000, name: mail, type: text, pii: true }\n',
  },
})

type Case = [text: string, ...issues: string[]]

test.each<Case>([
  ['id: ds-wave000000\nname: Wave\n'],
  ['- ds', '1! dataset.yaml must be a mapping with id and name.'],
  [
    'id: ds-1\nname: " "',
    '1! Dataset id "ds-1" must be ds- followed by',
    '2! name must be a non-empty text.',
  ],
  [
    'name: Copy\nid: ds-other00000',
    '2! Dataset id ds-other00000 is also used by studies/b/surveys/other.',
  ],
])('a Dataset: %j', (text, ...issues) => expectIssues(place, `${WAVE}/dataset.yaml`, text, issues))

test('a Dataset without its other files', () =>
  expectIssues(place, 'studies/b/surveys/new/dataset.yaml', 'id: ds-new0000000\nname: New', [
    '1! This Dataset has no schema.yaml.',
    '1! This Dataset has no data.csv.',
  ]))

/**
 * `replace` changes only the first "id", giving var-0000000000 on the first line and
 * var-1000000001 on the next. A line without one, as for gone, stays without an id.
 */
const variables = (...lines: string[]) =>
  `variables:\n${lines.map((line, n) => `  - { ${line.replace('id', `id: var-${n}00000000${n}`)} }\n`).join('')}`

test.each<Case>([
  [
    variables(
      'id, name: q1, type: ordinal, level: ordinal, pii: false',
      'id, name: "Free; Basic", type: text',
      'id, type: text, pii: true',
    ),
  ],
  ['variables: none', '1! schema.yaml must have a `variables:` list.'],
  ['[]', '1! schema.yaml must have a `variables:` list.'],
  [
    variables(
      'id, name: q1, type: scale, level: null, pii: maybe, values: a, missing: 1',
      'name: gone, type: text',
      'id, type: text',
      'id, name: q1, type: text',
    ),
    "1? data.csv has a column Free; Basic this dictionary doesn't describe.",
    '2! q1: type must be one of single, multiple, ordinal, numeric, date, text, id, metadata.',
    '2! q1: level must be one of nominal, ordinal, scale.',
    '2! q1: pii must be true or false.',
    '2! q1: values must be a list.',
    '2! q1: missing must be a list.',
    '3! gone: id must be var- followed by',
    '3! gone is not a column of data.csv.',
    '4! Variable 3 needs the name of its column in data.csv.',
    '5! q1 is named twice.',
  ],
  [
    'variables:\n  - text\n  - { id: var-a000000000, name: q1, type: text, pii: true }\n  - { id: var-a000000000, name: Free; Basic, type: text }\n',
    '2! Variable 1 must be a mapping.',
    '3! q1: a variable with personal data has no column in data.csv.',
    '4! Free; Basic: id var-a000000000 is used twice.',
  ],
])('a data dictionary: %j', (text, ...issues) =>
  expectIssues(place, `${WAVE}/schema.yaml`, text, issues),
)

// Two of the three mail values are addresses, so the whole column is taken for email; said has one
// among its answers and gets the milder wording. The times pass, and so does an id with more than
// four digits, R00142. The last issue comes from the dictionary, not from the values.
test.each<Case>([
  ['respondent,a\nR0001,1\nR00142,044 123 45 67\n'],
  ['\n\n', '1! data.csv is empty.'],
  [
    'Respondent,a\n\nR142,1\n',
    '1! The first column of data.csv must be `respondent`.',
    '2! Row 1: "R142" is not a respondent id like R0142.',
  ],
  ['respondent\nR0001\nR0001\n', '3! Respondent R0001 appears twice.'],
  [
    'respondent,mail,said,time\nR0001,a@b.org,Write to a@b.org,00:03:25\nR0002,x,no,0:00:07\nR0003,c@d.org,,\n',
    '1! Column mail looks like personal data (email addresses). It must not be in the Workspace.',
    '1! Column said looks like personal data (some answers hold email addresses).',
    '1! mail is personal data by the dictionary, but it is in data.csv.',
  ],
])('working data: %j', (text, ...issues) =>
  expectIssues(place, 'studies/b/surveys/broken/data.csv', text, issues),
)
