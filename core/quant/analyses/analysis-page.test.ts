/*
 * Runs the Analysis calls against a temporary Workspace: showing a page, saving an output and
 * making a new Analysis. The tests share one set of files, whose five outputs each stand for a
 * case of their own, and the expected views follow the order of the outputs in the record. Each
 * test gets its own Workspace, so what one removes or adds doesn't reach the next.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import { toolIn } from '../../../test/tool'
import { tableOf } from '../../reading/tables/table-file'
import { runResearch } from '../../records/run-research'

const FOLDER = 'studies/a/analyses/fees'

/**
 * `qr-t` was described at hash `g` but now has `h`, so its description is outdated; `qr-c` has `h`
 * for both. `qr-p` lists a picture but no SVG. The SVG of `qr-l` is 4,194,305 characters long, one
 * more than 4 MiB.
 */
const files = {
  'studies/a/study.yaml': 'id: study-a\nname: Fees\n',
  [`${FOLDER}/analysis.R`]: '1',
  [`${FOLDER}/analysis.yaml`]: `id: an-a000000000
outputs:
  - { id: qr-t, kind: table, title: "Fees: 1/2 | all", files: [outputs/t.csv], hash: h, description: Old, described: g }
  - { id: qr-c, kind: chart, title: C, files: [outputs/c.svg, outputs/c.png], hash: h, description: New, described: h }
  - { id: qr-p, kind: chart, title: Picture only, files: [outputs/c.png] }
  - { id: qr-l, kind: chart, title: Large, files: [outputs/l.svg, outputs/c.png] }
  - { id: qr-v, kind: value, title: V, files: [outputs/v.json] }
`,
  [`${FOLDER}/outputs/t.csv`]: `"Free; Pro",n\n${'a,1.5\n'.repeat(250)}`,
  [`${FOLDER}/outputs/c.svg`]: '<svg/>',
  [`${FOLDER}/outputs/l.svg`]: ' '.repeat(4 * 1024 * 1024 + 1),
  [`${FOLDER}/outputs/c.png`]: 'png',
  [`${FOLDER}/outputs/v.json`]: '{"value":0.5}',
}

test('an Analysis’s page shows what its outputs hold', async () => {
  const { workspace } = await temporaryWorkspace({ files })
  const { script, study, outputs } = await runResearch(workspace, 'analysisPage', FOLDER)
  expect([script, study.name]).toEqual(['1', 'Fees'])
  const missing = `Its files are missing from ${FOLDER}/outputs. Run the Analysis again.`
  // Of the table's 250 rows the page holds 200 and counts 50 more. `qr-p` is told as missing
  // although its PNG exists, and `qr-l` keeps both formats but comes without the SVG's text.
  expect(outputs.map(({ result: _, ...view }) => view)).toEqual([
    {
      outdated: true,
      formats: ['csv', 'xlsx'],
      table: { columns: ['Free; Pro', 'n'], rows: Array(200).fill(['a', '1.5']), more: 50 },
    },
    { outdated: false, formats: ['png', 'svg'], svg: '<svg/>' },
    { outdated: false, formats: [], missing },
    { outdated: false, formats: ['png', 'svg'] },
    { outdated: false, formats: [], value: expect.objectContaining({ value: 0.5 }) },
  ])
})

test('what a script has saved still shows, and can be saved elsewhere, when the script is gone', async () => {
  // Gives the record a `script` value, which the shared files don't have.
  const record = files[`${FOLDER}/analysis.yaml`]!.replace(
    'outputs:',
    'script: a23456789012\noutputs:',
  )
  // The folder `new` has neither a script nor a record: unlike `fees`, it must still be refused at
  // the end.
  const { workspace, root } = await temporaryWorkspace({
    files: { ...files, [`${FOLDER}/analysis.yaml`]: record, 'studies/a/analyses/new/notes.md': '' },
  })
  // Removed on the disk itself, not through the Workspace, as somebody else might do it.
  await rm(join(root, FOLDER, 'analysis.R'))
  const { script, analysis, outputs } = await runResearch(workspace, 'analysisPage', FOLDER)
  expect([script, analysis.stale[0], outputs.length]).toEqual([null, 'analysis.R is gone', 5])
  const saved = await runResearch(workspace, 'exportOutput', FOLDER, 'qr-t', 'csv')
  // The title `Fees: 1/2 | all` has signs that file names can't hold everywhere; they give way to
  // single spaces.
  expect(saved.name).toBe('Fees 1 2 all.csv')
  const { code, out } = await toolIn({ cwd: root })(['analysis', FOLDER])
  expect([code, out[1]]).toEqual([0, '  Out of date: analysis.R is gone'])
  expect(await refusal(runResearch(workspace, 'analysisPage', 'studies/a/analyses/new'))).toBe(
    'studies/a/analyses/new has no analysis.R.',
  )
})

test('outputs are saved in the formats their kind has', async () => {
  const { workspace } = await temporaryWorkspace({ files })
  const { name, data } = await runResearch(workspace, 'exportOutput', FOLDER, 'qr-t', 'xlsx')
  expect(name).toBe('Fees 1 2 all.xlsx')
  // Read back from the saved bytes, to show that the workbook holds the header and the values and
  // not just the right name.
  expect(tableOf(name, data).slice(0, 2)).toEqual([
    ['Free; Pro', 'n'],
    ['a', '1.5'],
  ])
  const refused = (output: string, format: string) =>
    refusal(runResearch(workspace, 'exportOutput', FOLDER, output, format))
  expect(await refused('qr-v', 'png')).toBe("A figure can't be saved as PNG.")
  expect(await refused('qr-t', 'svg')).toBe("A table can't be saved as SVG, only as CSV or Excel.")
  // An unknown output is told as such, whatever format was asked for.
  expect(await refused('qr-x', 'svg')).toBe(
    `${FOLDER} has no output qr-x. Run the Analysis again if its outputs changed.`,
  )
})

test('a new Analysis reads a Dataset of its Study, whatever that is called', async () => {
  const { workspace } = await temporaryWorkspace({
    files: {
      ...files,
      'studies/a/surveys/one/dataset.yaml': 'id: ds-1\nname: One\n',
      'studies/a/surveys/one/schema.yaml':
        'variables: [{ id: var-1, name: "a `b`\\nquit()", type: single }]',
      'studies/a/surveys/two/schema.yaml': 'variables: [{ id: var-2, name: x, type: text }]',
      'studies/a/surveys/private/schema.yaml': 'variables: [{ id: var-3, type: text, pii: true }]',
    },
  })
  // The Study and the Dataset are given by id. The title loses its outer spaces, and as the folder
  // `fees` is taken, the new one ends in `-2`.
  const made = await runResearch(workspace, 'newAnalysis', 'study-a', ' Fees ', 'ds-1')
  expect([made.folder, made.id, made.stale]).toEqual([`${FOLDER}-2`, '', []])
  const script = await workspace.readFile(`${made.folder}/analysis.R`)
  expect(script).toMatch(/^# Fees\n#\n/)
  // The script names the Dataset by its folder `one`, not by its id or its name. `private` isn't
  // listed among the others, though it counts among the three below.
  expect(script).toContain('\n# Other Datasets in this Study: two.\n\ndata <- qm_data("one")\n')
  // The variable's name holds backticks and a line break. Unescaped, they would end the name early
  // and leave `quit()` as a line of R that runs.
  expect(script).toContain('(data, aes(`a \\`b\\`\\nquit()`)) + geom_bar()')
  expect((await runResearch(workspace, 'studyAnalyses', 'study-a')).datasets).toBe(3)

  // Only `private` is left after this, and its one variable is marked `pii`: that isn't enough for
  // a new Analysis.
  await workspace.remove('studies/a/surveys/one')
  await workspace.remove('studies/a/surveys/two')
  expect(await refusal(runResearch(workspace, 'newAnalysis', 'study-a', ''))).toBe(
    'Fees has no Dataset yet. Import one first: an Analysis reads the Study’s Datasets.',
  )
})
