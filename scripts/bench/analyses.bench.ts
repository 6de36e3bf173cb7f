/*
 * Writes a Workspace of large Datasets and many Analyses straight to the disk, then measures two
 * waits in it: gathering the Datasets for a run, and resolving citations of outputs.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { datasetsFor } from '../../core/quant/r/run-folder'
import { shortHash } from '../../core/system/hash'
import type { Bench } from './measure'

const DATASETS = 10
const ANALYSES = 100

/** What runs and citations wait for in a Workspace with years of surveys. */
export default async function analyses({ measure, open, folder }: Bench): Promise<void> {
  const root = await folder('workspace')
  const write = async (path: string, text: string) => {
    await mkdir(dirname(join(root, path)), { recursive: true })
    await writeFile(join(root, path), text)
  }
  const row = `,${'an answer,'.repeat(30)}`
  // A row has 6 + 301 + 1 = 308 characters, so 20,000 of them make 6.16 MB, which the label below
  // rounds to 6.
  const data = Array.from({ length: 20_000 }, (_, n) => `R${10_000 + n}${row}\n`).join('')
  const variable = (n: number) =>
    `  - { id: var-${n}, name: q${n}, type: single, values: [a, b] }\n`
  const schema = `variables:\n${Array.from({ length: 30 }, (_, n) => variable(n)).join('')}`
  for (let n = 0; n < DATASETS; n++) {
    await write(`studies/a/surveys/wave-${n}/data.csv`, data)
    await write(`studies/a/surveys/wave-${n}/schema.yaml`, schema)
  }
  for (let n = 0; n < ANALYSES; n++) {
    // Analyses take the Datasets in turn: number 13 reads `wave-3`, and each Dataset serves ten.
    const read = `studies/a/surveys/wave-${n % DATASETS}/data.csv`
    const output = `{ id: qr-${n}, kind: table, title: T, files: [outputs/t.csv] }`
    await write(`studies/a/analyses/a-${n}/analysis.R`, '1')
    // The hashes are taken from the very texts written here, so script and data match their
    // record.
    await write(
      `studies/a/analyses/a-${n}/analysis.yaml`,
      `id: an-${n}\nscript: ${shortHash('1')}\ndata: [{ file: ${read}, hash: ${shortHash(data)} }]\noutputs: [${output}]\n`,
    )
  }
  const megabytes = Math.round(data.length / 1e6)
  await measure(
    `what a run tells R of ${DATASETS} Datasets of ${megabytes} MB`,
    300,
    async () => datasetsFor(await open(root, { watch: false }), 'studies/a/analyses/a-1'),
    { times: 3 },
  )
  const cited = Array.from({ length: ANALYSES }, (_, n) => ({
    type: 'quant-result',
    v: 1,
    id: `qr-${n}`,
  }))
  // Opened outside the measured function, unlike above, so this times the resolving alone.
  const workspace = await open(root, { watch: false })
  await measure(
    `${ANALYSES} cited outputs, each of its own Analysis`,
    100,
    () => workspace.resolveEvidence(cited),
    { warmUps: 1 },
  )
}
