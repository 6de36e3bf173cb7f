/*
 * Checks that Datasets can be read from files in any state, and that new respondents get ids that
 * are still free. Each test writes its files into a temporary Workspace and then goes through the
 * public commands or the functions beneath them. The odd files are the point: broken YAML, ids of
 * the wrong kind, and line breaks inside quoted answers.
 */
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { runResearch } from '../../records/run-research'
import { variablesOf } from './dataset-record'
import { respondentIds, usedRespondentIds } from './respondents'

/**
 * Three of the five entries survive. `scale` is no known type and becomes `text`, `pii: "yes"`
 * counts as false, and the last two entries have no id and are dropped.
 */
const schema = `variables:
  - { id: var-a, name: q1, question: Happy?, type: single, values: [1, 2.5, yes], missing: [-99] }
  - { id: var-b, question: Your name, type: text, pii: true }
  - { id: var-c, name: q3, type: scale, pii: "yes" }
  - { name: without id }
  - text
`

test('a Study’s Datasets are read whatever their files hold', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      'studies/a/study.yaml': 'id: study-a\nname: A\n',
      'studies/a/surveys/ten/dataset.yaml':
        'id: ds-k3v9x2m4qa\nname: Survey 10\nfile: export.csv\nimported: 2026-01-02T03:04:05.678Z\nraw: kept privately\n',
      'studies/a/surveys/ten/schema.yaml': schema,
      // An open answer whose second line looks like a respondent, and a quoted id.
      'studies/a/surveys/ten/data.csv':
        'respondent,q1\nR0001,"It said ""R2\nR9999, no"""\n"R0002","a"\n\n',
      'studies/a/surveys/two/dataset.yaml': 'id: 7\nname: Survey 2\nraw: kept\n',
      'studies/a/surveys/broken/dataset.yaml': 'id: [\n',
      'studies/a/surveys/broken/schema.yaml': 'variables: none\n',
      'studies/a/surveys/readme.md': 'Not a Dataset\n',
    },
  })
  const { study, datasets } = await runResearch(workspace, 'listDatasets', 'study-a')
  expect(study).toEqual({ id: 'study-a', name: 'A', path: 'studies/a' })
  // `Survey 2` comes before `Survey 10`, so numbers in names sort by value. The numeric id 7 and
  // the unreadable file both give an empty id, and `broken` goes by its folder's name. The line
  // starting with `R9999` is inside a quoted answer, which leaves two respondents.
  expect(datasets.map(({ id, name, respondents }) => [id, name, respondents])).toEqual([
    ['', 'broken', 0],
    ['', 'Survey 2', 0],
    ['ds-k3v9x2m4qa', 'Survey 10', 2],
  ])
  expect(await runResearch(workspace, 'readDataset', 'studies/a/surveys/ten')).toEqual({
    id: 'ds-k3v9x2m4qa',
    name: 'Survey 10',
    folder: 'studies/a/surveys/ten',
    study,
    original: 'export.csv',
    imported: '2026-01-02T03:04:05.678Z',
    respondents: 2,
    variables: [
      {
        id: 'var-a',
        name: 'q1',
        question: 'Happy?',
        type: 'single',
        level: 'nominal',
        values: ['1', '2.5', 'yes'],
        missing: ['-99'],
        pii: false,
      },
      { id: 'var-b', name: null, question: 'Your name', type: 'text', level: null, pii: true },
      { id: 'var-c', name: 'q3', question: '', type: 'text', level: null, pii: false },
    ],
    rawKept: true,
  })
  // The Study is named as missing, although the Dataset below it is missing as well.
  expect(await refusal(runResearch(workspace, 'readDataset', 'studies/nope/surveys/x'))).toBe(
    'No such Study: studies/nope',
  )
})

// Codes keep their spelling: `099` must not become 99, nor `1.0` become 1, or they would no longer
// match the answers in the data.
test.each([
  ['1, 2.5', ['1', '2.5']],
  ['099, 1.0, +1, 2', ['099', '1.0', '+1', '2']],
])('the missing codes %s mean the answers written so', async (codes, missing) => {
  const variable = `{ id: var-a, name: q, type: numeric, missing: [${codes}], pii: true }`
  const { workspace } = await temporaryWorkspace({
    files: { 'studies/a/surveys/x/schema.yaml': `variables: [${variable}]` },
  })
  expect(await variablesOf(workspace, 'studies/a/surveys/x')).toMatchObject([
    { missing, pii: true },
  ])
})

test('respondents are numbered on from the highest in the Workspace', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      'studies/a/surveys/x/data.csv': 'respondent,q\nR0007,a\n"R0003","R5000\nR6000,"\nR12x,a\n',
      'studies/b/surveys/y/data.csv': 'respondent\r\nR9998\r\n',
    },
  })
  const used = await usedRespondentIds(workspace)
  // `R5000` and `R6000` stand inside a quoted answer and `R12x` is no id, so none of them counts.
  // The quoted `R0003` does.
  expect([...used].sort()).toEqual(['R0003', 'R0007', 'R9998'])
  // Numbering goes on after the highest, 9998, and doesn't fill gaps such as `R0001`. Four digits
  // are the least, not a limit, so `R10000` follows `R9999`.
  expect(respondentIds(used, 3)).toEqual(['R9999', 'R10000', 'R10001'])
  expect(respondentIds(new Set(), 1)).toEqual(['R0001'])
})
