/*
 * Reads what a script left in its run folder and shapes it into results for the record.
 * `readRunNotes` parses the manifest line by line, and `savedIn` sorts the notes into Datasets and
 * outputs. Fields are checked by type, as the notes come from R as loose JSON.
 */
import { join } from 'node:path'
import { asMapping, type Mapping } from '../../base/mapping'
import { shortHash } from '../../system/hash'
import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'
import { outputKind, type QuantResult } from '../model/analysis-records'
import type { RunFolder } from '../r/run-folder'
import { columnFormats } from './analysis-record'

/** An output as a script saved it, before it is matched with the run before. */
export type SavedOutput = Omit<QuantResult, 'id' | 'description' | 'described'>

export interface Saved {
  /** The Datasets read, by folder, each once. */
  data: { dataset: string; folder: string }[]
  outputs: SavedOutput[]
}

/** What the R helper noted while it ran: a line for each Dataset read and each output saved. */
export async function readRunNotes({ manifest }: RunFolder): Promise<Mapping[]> {
  // No manifest means that nothing was read or saved. A line that isn't JSON throws, while JSON
  // other than a mapping becomes `{}` and is passed over for want of a `type`.
  const text = (await readFile(manifest, 'utf8').catch(nullIfMissing)) ?? ''
  return text
    .split('\n')
    .flatMap((line): Mapping[] => (line.trim() ? [asMapping(JSON.parse(line)) ?? {}] : []))
}

export async function savedIn(run: RunFolder): Promise<Saved> {
  const records = await readRunNotes(run)
  // Keyed by folder, so reading a Dataset twice leaves one entry.
  const data = new Map(
    records
      .filter(({ type }) => type === 'data')
      .map(({ dataset, folder }) => [String(folder), textOf(dataset) ?? '']),
  )
  const outputs = records.filter(({ type }) => type === 'output')
  return {
    data: Array.from(data, ([folder, dataset]) => ({ folder, dataset })),
    outputs: await Promise.all(outputs.map((output) => savedOutput(run, output))),
  }
}

const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null)

async function savedOutput(run: RunFolder, output: Mapping): Promise<SavedOutput> {
  const { n, rows, columns, numbers, width, height } = output
  const files = Array.isArray(output.files) ? output.files.map(String) : []
  // `Promise.all` keeps the order of `files`, on which the hash depends.
  const bytes = await Promise.all(files.map((file) => readFile(join(run.outputs, file))))
  const name = textOf(output.name) ?? textOf(output.title) ?? 'output'
  const kind = outputKind(output.kind)
  const formats = columnFormats(asMapping(output.formats) ?? {})
  // The record's paths start from the Analysis's folder, hence the `outputs/` prefix. Optional
  // fields of the wrong type are left out altogether, and a chart gets its width and height only
  // as a pair.
  return {
    name,
    kind,
    title: textOf(output.title) ?? name,
    caption: textOf(output.caption),
    n: typeof n === 'number' ? n : null,
    base: textOf(output.base),
    note: textOf(output.note),
    files: files.map((file) => `outputs/${file}`),
    hash: shortHash(Buffer.concat(bytes)),
    ...(Object.keys(formats).length > 0 && { formats }),
    ...(typeof rows === 'number' && { rows }),
    ...(Array.isArray(columns) && { columns: columns.map(String) }),
    ...(kind === 'chart' && typeof numbers === 'string' && { numbers }),
    ...(kind === 'chart' &&
      typeof width === 'number' &&
      typeof height === 'number' && { width, height }),
  }
}
