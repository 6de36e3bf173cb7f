/*
 * Exports one output of an analysis to a place that the researcher picks. The format is checked
 * first, then the data is made, then the picker opens, and the file is written last.
 */
import { join } from 'node:path'
import { ReadableError } from '../../core/base/errors'
import type { Workspace } from '../../core/kernel/model/workspace'
import { isOutputFormat, OUTPUT_FORMATS } from '../../core/quant/model/output-formats'
import { runResearch } from '../../core/records/run-research'
import { writeFileAtomic } from '../../core/system/atomic-file'
import { savingTo } from '../../core/system/saving-to'
import type { Platform } from '../platform/platform'

/** Asks where to, and gives the path written; null when the researcher cancelled. */
export async function saveOutput(
  platform: Platform,
  workspace: () => Workspace,
  analysis: string,
  output: string,
  format: string,
): Promise<string | null> {
  // Comes before `workspace()`, which may throw too, and narrows `format` to a key of
  // `OUTPUT_FORMATS` for the picker's filter.
  if (!isOutputFormat(format))
    throw new ReadableError(`An output saves as PNG, SVG, CSV or Excel, not ${format}.`)
  // Runs before the picker because the suggested file name comes with the data.
  const { name, data } = await runResearch(workspace(), 'exportOutput', analysis, output, format)
  const file = await platform.pickSavePath({
    title: 'Export output',
    path: join(platform.folders.downloads, name),
    filter: { name: OUTPUT_FORMATS[format].file, extensions: [format] },
  })
  if (file) await savingTo(file, () => writeFileAtomic(file, data))
  return file
}
