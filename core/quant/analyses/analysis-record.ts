/*
 * Turns the text of an Analysis's YAML record into an AnalysisRecord, with a fallback for fields
 * that are missing or of the wrong type. recordParser reads the fields, with runOf, brandOf and
 * outputOf for the nested ones, and atFolder adds what depends on the place: the folder and its
 * name. recordOf takes a text at hand, while readRecord goes through parsedFile. Neither works out
 * staleness: stale is an empty list until withStaleness has been called.
 */
import { basename } from '../../base/text'
import { asMapping, type Mapping, readMapping } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile } from '../../kernel/parsed-files'
import { writtenText } from '../../records/files/record-fields'
import {
  ANALYSIS_FILE,
  type AnalysisRecord,
  OUTCOMES,
  outputKind,
  type QuantResult,
} from '../model/analysis-records'
import { type Formats, isColumnFormat } from '../model/cell-text'

type Recorded = Omit<AnalysisRecord, 'folder' | 'name' | 'stale'>

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const numberOf = (value: unknown): number | null => (typeof value === 'number' ? value : null)

const recordParser: Parser<Recorded> = {
  name: 'analysis-record',
  parse(text) {
    const { id, script, run, data, brand, outputs } = readMapping(text)
    return {
      id: writtenText(id) ?? '',
      script: writtenText(script),
      data: listOf(data).flatMap((entry) => {
        const { dataset, file, hash } = asMapping(entry) ?? {}
        // An entry without a file is dropped, but one without a hash is kept with an empty hash,
        // which is also what dataRead records for a file that changed while R worked.
        const path = writtenText(file)
        if (!path) return []
        return [{ dataset: writtenText(dataset) ?? '', file: path, hash: writtenText(hash) ?? '' }]
      }),
      run: runOf(asMapping(run)),
      brand: brandOf(asMapping(brand)),
      outputs: listOf(outputs).flatMap((entry) => outputOf(asMapping(entry) ?? {}) ?? []),
    }
  },
}

/**
 * No run stays null, which is how an Analysis that never ran reads. An outcome that isn't among
 * OUTCOMES counts as failed, and seconds, error and missing are left off unless they hold a usable
 * value.
 */
const runOf = (run: Mapping | null): AnalysisRecord['run'] =>
  run && {
    at: writtenText(run.at) ?? '',
    outcome: OUTCOMES.find((outcome) => outcome === run.outcome) ?? 'failed',
    ...(typeof run.seconds === 'number' && { seconds: run.seconds }),
    ...(writtenText(run.error) && { error: writtenText(run.error)! }),
    ...(Array.isArray(run.missing) && { missing: run.missing.map(String) }),
  }

function brandOf(brand: Mapping | null): AnalysisRecord['brand'] {
  const id = writtenText(brand?.id)
  return id ? { id, look: writtenText(brand?.look) ?? '' } : null
}

function outputOf(output: Mapping): QuantResult | null {
  // Reports cite the id, so an output without one is dropped. The name falls back to the title and
  // then to the id: an output with id qr-1 and title Plans is named Plans, and resultsOf matches
  // on that name to keep the id at the next run.
  const id = writtenText(output.id)
  if (!id) return null
  const { rows, columns, width, height } = output
  const title = writtenText(output.title)
  const formats = asMapping(output.formats)
  const numbers = writtenText(output.numbers)
  // Optional keys are spread in only with a usable value, so they are absent rather than null.
  // Width and height count only as a pair above zero: with width 640 and height 0, both are left
  // out.
  return {
    id,
    name: writtenText(output.name) ?? title ?? id,
    kind: outputKind(output.kind),
    title: title ?? id,
    caption: writtenText(output.caption),
    description: writtenText(output.description),
    described: writtenText(output.described),
    n: numberOf(output.n),
    base: writtenText(output.base),
    note: writtenText(output.note),
    files: listOf(output.files).map(String),
    hash: writtenText(output.hash) ?? '',
    ...(formats && { formats: columnFormats(formats) }),
    ...(typeof rows === 'number' && { rows }),
    ...(Array.isArray(columns) && { columns: columns.map(String) }),
    ...(numbers && { numbers }),
    ...(typeof width === 'number' &&
      typeof height === 'number' &&
      width > 0 &&
      height > 0 && { width, height }),
  }
}

/**
 * A format that isColumnFormat turns down costs only its own column; the other columns keep
 * theirs.
 */
export const columnFormats = (formats: Mapping): Formats =>
  Object.fromEntries(
    Object.entries(formats).flatMap(([column, format]) =>
      isColumnFormat(format) ? [[column, format]] : [],
    ),
  )

const atFolder = (folder: string, recorded: Recorded): AnalysisRecord => ({
  folder,
  name: basename(folder),
  ...recorded,
  stale: [],
})

/** An `analysis.yaml`'s text; one that doesn't parse reads as never run. */
export const recordOf = (folder: string, text: string): AnalysisRecord =>
  atFolder(folder, recordParser.parse(text))

/** What an Analysis's folder holds of its last run; also when its script is gone. */
export async function readRecord(
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<AnalysisRecord> {
  const recorded = await parsedFile(workspace, `${folder}/${ANALYSIS_FILE}`, recordParser)
  // When parsedFile gives nothing, an empty text stands in: an empty id, no run and no outputs.
  // Callers get a record either way and needn't check for null.
  return recorded ? atFolder(folder, recorded) : recordOf(folder, '')
}
