import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { parseCsv } from '../../reading/tables/csv'
import { fileInside } from '../../records/files/file-inside'
import { drawsTooMuch } from '../../system/heavy-drawing'
import { readFile } from '../../system/read-file'
import type { QuantResult } from '../model/analysis-records'
import { quantValue } from '../model/figure-text'
import type { OutputContent, OutputTable } from '../model/output-content'
import { withUsedFonts } from './used-fonts'

/** Larger drawings would hold up the window. */
export const MAX_SVG_BYTES = 4 * 1024 * 1024

/** The output's file of a type, such as `csv`. */
export const outputFile = ({ files }: QuantResult, type: string): string | undefined =>
  files.find((file) => file.toLowerCase().endsWith(`.${type}`))

/** What an Analysis's output shows, with at most `rows` of a table; null when its files are gone or broken. */
export async function readOutput(
  workspace: ReadOnlyWorkspace,
  folder: string,
  result: QuantResult,
  rows: number,
): Promise<OutputContent | null> {
  const pathOf = (type: string) => {
    const file = outputFile(result, type)
    return file === undefined ? null : `${folder}/${file}`
  }
  try {
    if (result.kind === 'chart') return await readChart(workspace, pathOf('svg'), pathOf('png'))
    const file = pathOf(result.kind === 'value' ? 'json' : 'csv')
    if (!file || !(await outputInside(workspace, file))) return null
    const text = await workspace.readFile(file)
    if (result.kind === 'table') return { table: outputTable(text, result.columns, rows) }
    const value = quantValue(JSON.parse(text))
    return value && { value }
  } catch {
    return null
  }
}

/** Null for a file that isn't there, or that a link fetches from outside the Workspace. */
export async function outputInside(
  workspace: Pick<ReadOnlyWorkspace, 'root'>,
  path: string,
): Promise<{ real: string; bytes: number } | null> {
  const found = await fileInside(workspace.root, '', path)
  return typeof found === 'string' ? null : found
}

async function readChart(
  workspace: ReadOnlyWorkspace,
  svg: string | null,
  png: string | null,
): Promise<OutputContent | null> {
  const bytesOf = async (path: string | null, most = Number.POSITIVE_INFINITY) => {
    if (!path) return null
    const found = await outputInside(workspace, path)
    return found && found.bytes <= most ? readFile(found.real).catch(() => null) : null
  }
  const [drawing, picture] = await Promise.all([bytesOf(svg, MAX_SVG_BYTES), bytesOf(png)])
  const svgText = drawing?.toString()
  const shown = svgText && !drawsTooMuch(svgText) ? withUsedFonts(svgText) : null
  if (!shown && !picture) return null
  return {
    ...(shown && { svg: shown }),
    ...(picture && { png: picture }),
  }
}

/** The table that R wrote, with the column names it recorded. */
export function outputTable(text: string, recorded: string[] = [], most: number): OutputTable {
  const [header = [], ...rows] = parseCsv(text, ',')
  // Reading trims cells, and a column's name may begin or end with a blank.
  const isRecorded =
    recorded.length === header.length && recorded.every((name, at) => name.trim() === header[at])
  return {
    columns: isRecorded ? recorded : header,
    rows: rows.slice(0, most),
    more: Math.max(0, rows.length - most),
  }
}
