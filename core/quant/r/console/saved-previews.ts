/*
 * Collects what console code saved as outputs and turns each record into a preview. The run's
 * notes list the records, each record leads to its first file, and the output's kind decides how
 * that file's text is read. Afterwards the saved files and the notes are cleared, so the next call
 * finds only newer ones.
 */
import { mkdir, rm } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { asMapping, type Mapping } from '../../../base/mapping'
import { readFile } from '../../../system/read-file'
import { columnFormats } from '../../analyses/analysis-record'
import { MAX_SVG_BYTES, outputTable } from '../../analyses/read-output'
import { readRunNotes } from '../../analyses/saved-outputs'
import { outputKind } from '../../model/analysis-records'
import { quantValue } from '../../model/figure-text'
import type { ConsoleOutput } from '../../model/r-console'
import type { RunFolder } from '../run-folder'

const TABLE_ROWS = 200

/** What the code saved since the last look, which is then gone: only runs keep outputs. */
export async function takePreviews(run: RunFolder): Promise<ConsoleOutput[]> {
  const records = (await readRunNotes(run)).filter(({ type }) => type === 'output')
  const previews = await Promise.all(records.map((record) => previewOf(run, record)))
  // Must wait until the previews have read their files. The manifest goes too, or its old records
  // would show up again next time.
  await Promise.all(
    [run.outputs, run.manifest].map((path) => rm(path, { recursive: true, force: true })),
  )
  await mkdir(run.outputs, { recursive: true })
  return previews
}

async function previewOf(run: RunFolder, record: Mapping): Promise<ConsoleOutput> {
  const textOf = (value: unknown) => (typeof value === 'string' ? value : null)
  const [file] = Array.isArray(record.files) ? record.files.map(String) : []
  // basename keeps the read inside the outputs folder, whatever path the record holds. If the read
  // fails, the preview keeps its title and notes but has no content.
  const text = await readFile(join(run.outputs, basename(file ?? '')), 'utf8').catch(() => null)
  const output = outputKind(record.kind)
  return {
    kind: 'output',
    output,
    title: textOf(record.title) ?? '',
    caption: textOf(record.caption),
    n: typeof record.n === 'number' ? record.n : null,
    base: textOf(record.base),
    note: textOf(record.note),
    ...(text !== null && contentOf(output, text, record)),
  }
}

function contentOf(
  output: ConsoleOutput['output'],
  text: string,
  { columns, formats }: Mapping,
): Partial<ConsoleOutput> {
  // A chart over the limit is shown by its title and caption alone.
  if (output === 'chart') return text.length <= MAX_SVG_BYTES ? { svg: text } : {}
  if (output === 'value') {
    const value = quantValue(JSON.parse(text))
    return value ? { value } : {}
  }
  const names = Array.isArray(columns) ? columns.map(String) : []
  const shown = asMapping(formats)
  return {
    ...outputTable(text, names, TABLE_ROWS),
    ...(shown && { formats: columnFormats(shown) }),
  }
}
