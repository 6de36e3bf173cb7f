/*
 * Finds the Analysis that a path names and reads its record from `analysis.yaml`. The path is
 * first cut down to its folder, then the script must exist, and only then is the record parsed,
 * with a default for what a field lacks. Running and describing begin with that same read, so a
 * wrong path or a folder without a script fails there with the same message.
 */
import { relative, sep } from 'node:path'
import { asMapping, type Mapping, readMapping } from '../base/yaml'
import type { Workspace } from '../kernel/model/workspace'
import { type Parser, parsedFile } from '../kernel/parsed-files'
import { SCRIPT_FILE } from '../research/files/quant-lookups'
import { textOf } from '../research/files/record-fields'
import { AnalysisError } from '../research/model/errors'
import { pathForm } from '../research/model/paths'
import {
  type AnalysisOutput,
  type AnalysisRecord,
  OUTCOMES,
  type RunOutcome,
} from './model/analysis-records'

const ANALYSIS_FOLDER = pathForm('studies/*/analyses/*')
const ANALYSIS_FILE = 'analysis.yaml'

/** The folder that a path names, by itself or by a file in it. */
function analysisFolder({ root }: Workspace, ref: string): string {
  // Backslashes go first, so that the steps after it know one separator:
  // `.\studies\a\analyses\fees\analysis.R` ends as `studies/a/analyses/fees`.
  const path = ref.trim().replaceAll('\\', '/')
  const inside = path.startsWith('/') ? relative(root, path).split(sep).join('/') : path
  // Slashes at the end go before the file name does, as that pattern matches only at the very end:
  // `studies/a/analyses/fees/analysis.yaml/` still gives its folder.
  const folder = inside
    .replace(/^\.\//, '')
    .replace(/\/+$/, '')
    .replace(/\/analysis\.(?:R|yaml)$/, '')
  if (!ANALYSIS_FOLDER.test(folder))
    throw new AnalysisError(
      `${ref} isn't an Analysis: an Analysis is a folder studies/<study>/analyses/<name>/ with an analysis.R.`,
    )
  return folder
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const numberOf = (value: unknown): number | null => (typeof value === 'number' ? value : null)

/**
 * Leaves out `folder` and `stale`, which the text alone can't tell; `readAnalysis` adds them.
 */
const recordParser: Parser<Omit<AnalysisRecord, 'folder' | 'stale'>> = {
  name: 'analysis-record',
  parse(text) {
    const { id, run, data, outputs } = readMapping(text)
    return {
      id: textOf(id) ?? '',
      run: runOf(asMapping(run)),
      data: listOf(data).flatMap((entry) => {
        // An entry that names no file adds nothing: `[{ file: a.csv }, {}]` gives one item.
        const file = textOf(asMapping(entry)?.file)
        return file ? [{ file }] : []
      }),
      outputs: listOf(outputs).flatMap((entry) => outputOf(asMapping(entry) ?? {}) ?? []),
    }
  },
}

/**
 * Null where the record has no run. An outcome that isn't among OUTCOMES counts as failed, so an
 * unknown word isn't taken for a success.
 */
const runOf = (run: Mapping | null): AnalysisRecord['run'] =>
  run && {
    at: textOf(run.at) ?? '',
    outcome: OUTCOMES.find((outcome) => outcome === run.outcome) ?? 'failed',
    seconds: numberOf(run.seconds) ?? undefined,
    error: textOf(run.error) ?? undefined,
  }

/**
 * Null without an id, since outputs are looked up by it; the `?? []` in the parser then drops the
 * output. An unknown kind is taken as a table.
 */
function outputOf(output: Mapping): AnalysisOutput | null {
  const id = textOf(output.id)
  if (!id) return null
  return {
    id,
    kind: output.kind === 'chart' || output.kind === 'value' ? output.kind : 'table',
    title: textOf(output.title) ?? id,
    description: textOf(output.description),
    described: textOf(output.described),
    n: numberOf(output.n),
    base: textOf(output.base),
    note: textOf(output.note),
    files: listOf(output.files).map(String),
    hash: textOf(output.hash) ?? '',
  }
}

/** An Analysis as its last run left it. */
export async function readAnalysis(workspace: Workspace, ref: string): Promise<AnalysisRecord> {
  const folder = analysisFolder(workspace, ref)
  if (!(await workspace.exists(`${folder}/${SCRIPT_FILE}`)))
    throw new AnalysisError(`${folder} has no ${SCRIPT_FILE}.`)
  const record = await parsedFile(workspace, `${folder}/${ANALYSIS_FILE}`, recordParser)
  // Without a record, empty text goes through the same parser, so the defaults stand in one place.
  return { ...(record ?? recordParser.parse('')), folder, stale: [] }
}

/** Tells each line that R prints to `onOutput`. */
export async function runAnalysis(
  workspace: Workspace,
  ref: string,
  _options: { onOutput?(line: string): void } = {},
): Promise<RunOutcome> {
  const { folder } = await readAnalysis(workspace, ref)
  throw new AnalysisError(`${folder} can’t run: running R isn’t part of this version yet.`)
}

/** Records what an output shows, for the output as it is now. */
export async function describeOutput(
  workspace: Workspace,
  ref: string,
  id: string,
  _description: string,
): Promise<AnalysisRecord> {
  const { folder, outputs } = await readAnalysis(workspace, ref)
  if (!outputs.some((output) => output.id === id))
    throw new AnalysisError(
      `${folder} has no output ${id}. Run the Analysis again if its outputs changed.`,
    )
  throw new AnalysisError(`${id} can’t be described: that isn’t part of this version yet.`)
}
