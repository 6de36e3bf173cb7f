/*
 * Checks the research module through a real temporary Workspace: how an ID leads to its type, and
 * what the index holds after reading a set of files. The sample files mix ordinary records with
 * odd values and one broken file.
 */
import { expect, test } from 'vitest'
import { refusal } from '../../test/refusal'
import { temporaryWorkspace } from '../../test/temporary-workspace'

test('IDs tell their type, and an unknown command leaves no trace', async () => {
  const { workspace } = await temporaryWorkspace()
  const typeOf = (id: string) => workspace.registry.typeOfId(id)?.id
  // A prefix alone isn't an ID: `S` and `f-` have nothing after it and get no type.
  expect(['S12', 'src-k3v9x2m4qa', 'study-k3v9x2m4qa', 'S', 'f-'].map(typeOf)).toEqual([
    'research.session',
    'research.source',
    'research.study',
    undefined,
    undefined,
  ])
  expect(await refusal(workspace.run('research', 'noSuchCommand'))).toBe(
    'Unknown command: research.noSuchCommand',
  )
  expect(await workspace.history.list()).toEqual([])
})

test('every record with an ID is in the index', async () => {
  const { workspace } = await temporaryWorkspace({
    watch: true,
    files: {
      'codebook/codebook.yaml':
        'codes: [{ id: code-a, name: A }, { id: code-Pain }, { id: code-task-end }]\ndimensions: [{ id: dim-m, name: Mood, values: [{ id: code-good, name: Good }] }]\n',
      'studies/a/study.yaml': 'id: study-a\nname: A\narchived: "true"\n',
      'studies/a/codebook.yaml': 'codes: [{ id: code-own }]\ndimensions: [{ id: dim-own }]\n',
      'studies/a/sessions/s/session.yaml':
        'id: S01\nkind: interview\nattributes: { segment: SMB, n: 5, x: " " }\n',
      'studies/a/sources/d/source.yaml': 'id: src-a\ntitle: Doc\nkind: memo\n',
      'studies/a/surveys/d/schema.yaml': 'variables: [{ id: var-a, question: Why? }]\n',
      'studies/a/analyses/churn/analysis.yaml':
        'id: an-a\noutputs: [{ id: qr-a, kind: figure }, { id: " " }]\n',
      'studies/a/surveys/d/dataset.yaml': 'id: [\n',
    },
  })
  // The index fills in the background, so the checks have to wait until it has settled.
  await workspace.indexIdle()
  const labels = workspace.entities().map(({ id, label }) => `${id} ${label}`)
  // The whole list is compared, so an unexpected entry fails too. `code-Pain`, `code-task-end`,
  // `dim-own` and the blank output ID are in the files but not expected here.
  expect(labels.sort()).toEqual([
    'S01 null',
    'an-a churn',
    'code-a A',
    'code-good Mood: Good',
    'code-own null',
    'dim-m Mood',
    'qr-a qr-a',
    'src-a Doc',
    'study-a A',
    'var-a Why?',
  ])
  const rows = (table: string) => workspace.indexRows('research', table)
  // `archived` is the text "true" in the file, and the index holds 0 for it.
  expect(rows('studies')).toMatchObject([{ archived: 0, folder: 'studies/a' }])
  // Attribute values are indexed as text, so 5 becomes "5", and the blank `x` is dropped.
  expect(rows('sessions')).toMatchObject([
    { kind: 'session', attributes: '{"segment":"SMB","n":"5"}' },
  ])
  expect(rows('sources')).toMatchObject([{ kind: 'other' }])
  // The kind `figure` is indexed as `table`, and an output without a title takes its ID.
  expect(rows('quant_results')).toMatchObject([{ kind: 'table', title: 'qr-a', analysis: 'an-a' }])
})
