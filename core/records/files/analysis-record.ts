/*
 * Turns an Analysis's `analysis.yaml` into a typed record. `readRecord` gets the parsed part
 * through `parsedFile` and adds what follows from the folder. The parser narrows each field on its
 * own, so a value of the wrong type costs a default or one list entry and not the whole record.
 */
import { basename } from '../../base/text'
import { asMapping, type Mapping, readMapping } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile } from '../../kernel/parsed-files'
import {
  type AnalysisOutput,
  type AnalysisRecord,
  OUTCOMES,
} from '../../quant/model/analysis-records'
import { textOf } from './record-fields'

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const numberOf = (value: unknown): number | null => (typeof value === 'number' ? value : null)

/**
 * The three omitted fields can't come from here: a parser sees the text alone, not the folder it
 * lies in.
 */
const recordParser: Parser<Omit<AnalysisRecord, 'folder' | 'name' | 'stale'>> = {
  name: 'analysis-record',
  parse(text) {
    const { id, run, data, outputs } = readMapping(text)
    return {
      id: textOf(id) ?? '',
      run: runOf(asMapping(run)),
      data: listOf(data).flatMap((entry) => {
        // An entry that is no mapping, or has a blank `file`, drops out of the list.
        const file = textOf(asMapping(entry)?.file)
        return file ? [{ file }] : []
      }),
      outputs: listOf(outputs).flatMap((entry) => outputOf(asMapping(entry) ?? {}) ?? []),
    }
  },
}

/**
 * Null stays null, which keeps "has not run" apart from a failed run. An outcome that `OUTCOMES`
 * doesn't list becomes `failed`.
 */
const runOf = (run: Mapping | null): AnalysisRecord['run'] =>
  run && {
    at: textOf(run.at) ?? '',
    outcome: OUTCOMES.find((outcome) => outcome === run.outcome) ?? 'failed',
    seconds: numberOf(run.seconds) ?? undefined,
    error: textOf(run.error) ?? undefined,
  }

/**
 * Results are looked up by id, so an output without one is dropped. `{ id: q1, kind: pie }`
 * becomes a table titled `q1`.
 */
function outputOf(output: Mapping): AnalysisOutput | null {
  const id = textOf(output.id)
  if (!id) return null
  return {
    id,
    kind: output.kind === 'chart' || output.kind === 'value' ? output.kind : 'table',
    title: textOf(output.title) ?? id,
    caption: textOf(output.caption),
    description: textOf(output.description),
    described: textOf(output.described),
    n: numberOf(output.n),
    base: textOf(output.base),
    note: textOf(output.note),
    files: listOf(output.files).map(String),
    hash: textOf(output.hash) ?? '',
  }
}

/** What an Analysis's folder holds of its last run; also when its script is gone. */
export async function readRecord(
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<AnalysisRecord> {
  // Parsed records are shared and read-only, hence the new object below.
  const record = await parsedFile(workspace, `${folder}/analysis.yaml`, recordParser)
  return { ...(record ?? recordParser.parse('')), folder, name: basename(folder), stale: [] }
}
