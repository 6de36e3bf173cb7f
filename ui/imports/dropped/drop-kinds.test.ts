/*
 * Checks the plain rules for dropped files without drawing a dialog: which rows the run takes and
 * in what order, which are tables, and what text names their destination.
 */
import { expect, test } from 'vitest'
import type { DropItem, DropKind } from '../../../core/documents/model/drop'
import { destination, isTableRow, rowOf } from './drop-kinds'
import { importOrder } from './import-order'

/**
 * Fills in only what these rules read; the cast stands in for the other fields. With `ask` the row
 * starts without a type.
 */
const row = (name: string, kind: DropKind, ask = false) =>
  rowOf({ name, kind, ask, document: 'other', stakeholder: false } as DropItem)

// 'b.mp4' stays before 'a.mp4' because rows of one kind keep their listed order, not an
// alphabetical one.
test('files go in by what rests on what; Datasets are left to their own dialog', () => {
  const rows = [
    row('notes.md', 'source'),
    row('b.mp4', 'recording'),
    row('answers.csv', 'survey'),
    row('plan.docx', 'plan'),
    row('a.mp4', 'recording'),
    row('tool.exe', 'skip'),
  ]
  expect(importOrder(rows).map(({ item }) => item.name)).toEqual([
    'plan.docx',
    'b.mp4',
    'a.mp4',
    'notes.md',
  ])
  expect(rows.filter(isTableRow).map(({ item }) => item.name)).toEqual(['answers.csv'])
})

// The first case shows that a missing type outweighs the .csv name, the last that a Dataset needs
// a fitting extension too.
test.each([
  [row('a.csv', 'survey', true), null, 'Choose what it is to import it'],
  [
    row('q.docx', 'questions'),
    'replace',
    '→ Survey Questions (plan/survey.md), replacing them, the original kept beside it',
  ],
  [
    row('numbers.txt', 'survey'),
    null,
    '→ Source: only CSV, Excel and SPSS files import as a Dataset',
  ],
] as const)('%#: where a file goes is said', (each, survey, text) => {
  expect(destination(each, survey)).toBe(text)
})
