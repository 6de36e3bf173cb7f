import { writeYaml } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { openMapping } from '../../records/files/open-mapping'
import { textOrEmpty } from '../../records/files/read-text'
import { ANALYSIS_FILE, type AnalysisRecord, type QuantResult } from '../model/analysis-records'
import { recordOf } from './analysis-record'
import { withStaleness } from './staleness'

const HEADER = `One Analysis: analysis.R, the outputs/ its last successful run saved, and
this record. \`quillmoor analysis run\` writes it; each output is a Quant
Result whose qr- id never changes. \`caption\` and \`description\` may be
edited; \`described\` is the output hash a description was written for;
\`brand\` is the report brand its charts were drawn in.`

/** The record's file. Keys without a value are left out. */
const recordText = ({ id, script, data, run, brand, outputs }: AnalysisRecord): string =>
  writeYaml(
    {
      id,
      script: script ?? undefined,
      data: data.length > 0 ? data : undefined,
      run: run ? runEntry(run) : undefined,
      brand: brand ?? undefined,
      outputs: outputs.map(outputEntry),
    },
    HEADER,
    0,
  )

const runEntry = ({
  at,
  seconds,
  outcome,
  missing,
  error,
}: NonNullable<AnalysisRecord['run']>) => ({
  at,
  seconds,
  outcome,
  missing,
  error,
})

const outputEntry = (output: QuantResult) => {
  const { id, name, kind, title, files, hash, formats, rows, columns, numbers } = output
  const { width, height } = output
  const written = (text: string | null) => text ?? undefined
  return {
    id,
    name,
    kind,
    title,
    caption: written(output.caption),
    n: output.n ?? undefined,
    base: written(output.base),
    note: written(output.note),
    files,
    hash,
    formats,
    rows,
    columns,
    numbers,
    ...(width && height ? { width, height } : {}),
    description: written(output.description),
    described: output.description ? written(output.described) : undefined,
  }
}

/**
 * The record's text to write over. One with a slip of somebody's hand is refused: read as
 * never run, it would lose its descriptions, and every id that reports cite.
 */
export async function textToChange(workspace: Workspace, folder: string): Promise<string> {
  const file = `${folder}/${ANALYSIS_FILE}`
  const text = await textOrEmpty(workspace, file)
  if (text.trim()) openMapping(text, file)
  return text
}

/**
 * Changes an Analysis's record as it is at that moment: somebody may describe an
 * output while R runs, and two runs may end together. `change` may run again,
 * when another program was faster.
 */
export const changeRecord = (
  workspace: Workspace,
  folder: string,
  change: (record: AnalysisRecord) => AnalysisRecord | Promise<AnalysisRecord>,
): Promise<AnalysisRecord> =>
  serially(workspace, async () => {
    const old = await textToChange(workspace, folder)
    const text = recordText(await change(recordOf(folder, old)))
    await workspace.writeFile(`${folder}/${ANALYSIS_FILE}`, text, { over: old })
    return withStaleness(workspace, recordOf(folder, text))
  })
