/*
 * Checks when outputs count as out of date, and how forgivingly a record is read. Hand-written
 * `analysis.yaml` files stand in for finished runs, so R isn't needed: a hash of `now` matches
 * files that contain `now`, and `then` matches nothing.
 */
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { shortHash } from '../../system/hash'
import { recordOf } from './analysis-record'
import { findQuantResult, listAnalyses } from './list-analyses'

/**
 * Carries the hash of the script that the tests write, so the script itself gives no reason.
 */
const record = (more: string) => `id: an-1\nscript: ${shortHash('now')}\n${more}`
const chart = 'outputs: [{ id: qr-1, kind: chart }]'

/** How `lookOf` sees the built-in brand. */
const LOOK = shortHash(
  '[{"primary":"#1d1c1a","accent":"#2b4c7e"},{"heading":"Newsreader","body":"IBM Plex Sans"}]',
)

// The first record has no script hash, so it has no reasons even though its data is missing.
// Reasons come in the order of the data entries. Charts without a brand, in another brand, or in
// the same brand with another look each give their own text, and the last record matches
// throughout.
test.each<[yaml: string, ...reasons: string[]]>([
  ['id: an-1\ndata: [{ file: gone }]\n'],
  [
    record('data: [{ file: studies/a/surveys/d/data.csv, hash: then }, { file: studies/x }]'),
    'studies/a/surveys/d/data.csv changed since the last run',
    'studies/x is gone',
  ],
  [record(chart), 'the charts were drawn before they followed the report brand and a slide’s size'],
  [
    record(`${chart}\nbrand: { id: acme, look: ${LOOK} }`),
    'the charts are in the acme brand, and the Study’s latest report uses Default',
  ],
  [
    record(`${chart}\nbrand: { id: default, look: then }`),
    'the Default brand changed since the last run',
  ],
  [record(`${chart}\nbrand: { id: default, look: ${LOOK} }`)],
])('%j is out of date for its reasons', async (yaml, ...reasons) => {
  const { workspace } = await temporaryWorkspace({
    files: {
      'studies/a/surveys/d/data.csv': 'now',
      'studies/a/analyses/x/analysis.R': 'now',
      'studies/a/analyses/x/analysis.yaml': yaml,
    },
  })
  const [analysis] = await listAnalyses(workspace, 'studies/a')
  expect(analysis?.stale).toEqual(reasons)
})

test('a renamed Study or Dataset is the same data', async () => {
  const read = 'data: [{ dataset: ds-1, file: studies/a/surveys/d/data.csv, hash: HASH }]'
  const { workspace } = await temporaryWorkspace({
    files: {
      'studies/a/surveys/d/dataset.yaml': 'id: ds-1\n',
      'studies/a/surveys/d/data.csv': 'now',
      'studies/a/analyses/x/analysis.R': 'now',
      'studies/a/analyses/x/analysis.yaml': record(read.replace('HASH', shortHash('now'))),
    },
  })
  // Lists anew on each call, so it sees the renames made since.
  const stale = async (study: string) => (await listAnalyses(workspace, study))[0]?.stale
  await workspace.rename('studies/a/surveys/d', 'studies/a/surveys/e')
  expect(await stale('studies/a')).toEqual([])
  await workspace.rename('studies/a', 'studies/b')
  // Another one has its old name.
  await workspace.writeFile('studies/a/surveys/d/data.csv', 'other')
  // The recorded path exists again, with other contents. Going by the path would report a change;
  // the Dataset's id leads to `studies/b/surveys/e` instead.
  expect(await stale('studies/b')).toEqual([])
  await workspace.writeFile('studies/b/surveys/e/data.csv', 'then')
  // The reason names the file where it is now, not where the run read it.
  expect(await stale('studies/b')).toEqual([
    'studies/b/surveys/e/data.csv changed since the last run',
  ])
})

test('an output is found though its script is gone', async () => {
  const { workspace } = await temporaryWorkspace({
    files: { 'studies/a/analyses/x/analysis.yaml': record('outputs: [{ id: qr-1 }]') },
  })
  // The record alone is enough to find the output, so a lost script shows up as a reason.
  expect((await findQuantResult(workspace, 'qr-1'))?.analysis.stale).toEqual(['analysis.R is gone'])
  expect(await findQuantResult(workspace, 'qr-2')).toBeNull()
})

test('a record edited by hand is read as far as it makes sense', () => {
  expect(recordOf('studies/a/analyses/x', 'id: [')).toMatchObject({
    id: '',
    name: 'x',
    outputs: [],
  })
  const { run, outputs } = recordOf(
    'studies/a/analyses/x',
    `run: { outcome: odd, seconds: soon, missing: [a, 1] }
outputs:
  - { title: No id }
  - { id: qr-1, title: " Title ", kind: plot, n: many, width: 3, formats: { a: percent, b: odd } }
  - { id: qr-2, width: 3, height: 0 }
  - text`,
  )
  // An unknown outcome is read as `failed`, `soon` is dropped as no number, and the 1 among the
  // packages becomes text.
  expect(run).toEqual({ at: '', outcome: 'failed', missing: ['a', '1'] })
  // The entry without an id and the bare text are left out. A name falls back to the title, and
  // then to the id.
  expect(outputs.map(({ name, title }) => [name, title])).toEqual([
    [' Title ', ' Title '],
    ['qr-2', 'qr-2'],
  ])
  expect(outputs[0]).toMatchObject({ kind: 'table', n: null, formats: { a: 'percent' } })
  // A width needs a usable height: the first output has none, and the second has 0.
  expect(outputs.some(({ width }) => width)).toBe(false)
})
