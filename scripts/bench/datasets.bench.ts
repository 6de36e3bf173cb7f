/*
 * Makes up survey exports and measures the way of one through the app: reading the file, importing
 * it, then showing its page. A second Workspace, filled on the disk without importing, shows what
 * listing ten Datasets costs. The import has to come before the page, which needs the folder that
 * it returns.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { DatasetRecord } from '../../core/quant/model/dataset-records'
import type { Bench } from './measure'

const SCALE = ['Strongly disagree', 'Disagree', 'Neutral', 'Agree', 'Strongly agree']
const TOOLS = ['Mail', 'Chat', 'Phone', 'Wiki', 'Board']
const WORDS = 'setting up the team took longer than we had expected, and nobody told us why'.split(
  ' ',
)

/** A survey export as platforms write them: choices, scales, numbers, texts and an address. */
function surveyExport(respondents: number, questions: number): string {
  // Repeatable, yet not in the order of the list: 7919 is a prime that divides neither length, 5
  // or 15, so the steps reach each entry. For the scale they go 0, 4, 3, 2, 1.
  const pick = <T>(list: readonly T[], n: number): T => list[(n * 7919) % list.length]!
  // Columns take these kinds in turn. The text is there for one in three and stands in quotes,
  // because “expected,” brings a comma along.
  const kinds: ((n: number) => unknown)[] = [
    (n) => pick(SCALE, n),
    (n) => (n * 31) % 100,
    (n) => `${pick(TOOLS, n)};${pick(TOOLS, n + 1)}`,
    (n) =>
      n % 3 ? '' : `"${Array.from({ length: 8 }, (_, at) => pick(WORDS, n + at)).join(' ')}"`,
    (n) => (n % 5) + 1,
  ]
  const header = ['Email', ...Array.from({ length: questions }, (_, n) => `Question ${n}`)]
  const row = (n: number) => [
    `person${n}@example.org`,
    ...Array.from({ length: questions }, (_, at) => kinds[at % kinds.length]!(n + at)),
  ]
  // Joining the outer list turns each inner one into text with commas, which makes the lines of
  // the CSV.
  return `${[header, ...Array.from({ length: respondents }, (_, n) => row(n))].join('\n')}\n`
}

/** Importing a large survey, and what its page and lists wait for. */
export default async function datasets({ measure, open, folder }: Bench): Promise<void> {
  const root = await folder('workspace')
  const study = 'studies/pricing'
  await mkdir(join(root, study), { recursive: true })
  await mkdir(join(root, '.quillmoor'))
  await writeFile(join(root, '.quillmoor/workspace.json'), '{"id":"ws-0123456789","format":1}')
  const workspace = await open(root, { watch: false, privateStoreRoot: await folder('private') })
  const source = join(await folder('files'), 'survey.csv')
  // With the address in front, 59 questions make the 60 columns of the label.
  await writeFile(source, surveyExport(20_000, 59))
  const run = (command: string, ...args: unknown[]) => workspace.run('research', command, ...args)

  await measure('what a survey of 20,000 × 60 holds', 2500, () => run('readDatasetFile', source), {
    times: 3,
  })
  let dataset: DatasetRecord | undefined
  await measure(
    'importing it',
    5000,
    async () => {
      // Each round imports again. The last record stays, and its folder names the page measured
      // next.
      dataset = (await run('importDataset', { study, source })) as DatasetRecord
    },
    { times: 3 },
  )
  await measure('its page', 1000, () => run('datasetPage', dataset?.folder), { times: 3 })

  const others = await folder('others')
  // Changes the start of each respondent's line, `person12` to `R112`. The header begins with
  // “Email” and stays.
  const data = surveyExport(10_000, 59).replace(/^person/gm, 'R1')
  for (let n = 0; n < 10; n++) {
    const at = join(others, `studies/a/surveys/wave-${n}`)
    await mkdir(at, { recursive: true })
    await writeFile(join(at, 'data.csv'), data)
  }
  await measure(
    `10 Datasets of ${Math.round(data.length / 1e6)} MB, listed the first time`,
    300,
    async () => (await open(others, { watch: false })).run('research', 'listDatasets', 'studies/a'),
    { times: 3 },
  )
}
