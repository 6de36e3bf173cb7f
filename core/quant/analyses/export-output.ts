/*
 * Gives an output's bytes in the format asked for, with a file name to save them under. The id and
 * the format are checked before the output's file is looked up, and the file is reached through
 * outputInside, so one that a link fetches from outside the Workspace counts as missing. Nothing
 * is written here: an xlsx is built in memory from comma-separated text, and other formats are the
 * file's bytes as they are.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { parseCsv } from '../../reading/tables/csv'
import { xlsxOf } from '../../reading/tables/xlsx-writer'
import { AnalysisError } from '../../records/model/errors'
import { readFile } from '../../system/read-file'
import type { ExportedOutput } from '../model/analysis-commands'
import type { QuantResult } from '../model/analysis-records'
import { isOutputFormat, OUTPUT_FORMATS, outputFormats } from '../model/output-formats'
import { analysisShown, filesMissing } from './analysis-page'
import { noOutput } from './describe-output'
import { outputFile, outputInside } from './read-output'

/** An output's bytes in a format, for the researcher to save anywhere. */
export async function exportOutput(
  workspace: Workspace,
  ref: string,
  id: string,
  format: string,
): Promise<ExportedOutput> {
  const { folder, outputs } = await analysisShown(workspace, ref)
  const output = outputs.find((each) => each.id === id)
  if (!output) throw noOutput(folder, id)
  const offered = outputFormats(output)
  if (!isOutputFormat(format) || !offered.includes(format)) {
    const kind = output.kind === 'value' ? 'figure' : output.kind
    const asked = isOutputFormat(format) ? OUTPUT_FORMATS[format].name : format
    // When nothing is offered this is an empty text, and the message then ends after the format
    // asked for.
    const others = offered.map((each) => OUTPUT_FORMATS[each].name).join(' or ')
    throw new AnalysisError(
      `A ${kind} can't be saved as ${asked}${others && `, only as ${others}`}.`,
    )
  }
  // The assertion relies on an offered format having its source file among the output's files.
  const file = outputFile(output, OUTPUT_FORMATS[format].from)!
  const found = await outputInside(workspace, `${folder}/${file}`)
  const bytes = found && (await readFile(found.real).catch(() => null))
  if (!bytes) throw new AnalysisError(filesMissing(folder))
  // A title such as "Plans: A/B" gives the file name "Plans A B" plus the extension; one with
  // nothing left after cleaning gives the id.
  return {
    name: `${fileNameOf(output)}.${format}`,
    data: format === 'xlsx' ? xlsxOf(parseCsv(bytes.toString(), ','), output.title) : bytes,
  }
}

/** Without what some system doesn't allow in a file's name. */
const fileNameOf = ({ title, id }: QuantResult): string =>
  title
    .replace(/[\\/:*?"<>|\p{Cc}]+/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, 120) || id
