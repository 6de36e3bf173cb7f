/*
 * Takes a study's synthesis out of the app, as a saved HTML or PDF file or by way of the
 * clipboard. Both ways start from the same `exportSynthesis` command and use different parts of
 * what it gives.
 */
import { join } from 'node:path'
import { plainName } from '../../core/base/text'
import type { Workspace } from '../../core/kernel/model/workspace'
import { runResearch } from '../../core/records/run-research'
import { writeFileAtomic } from '../../core/system/atomic-file'
import { savingTo } from '../../core/system/saving-to'
import type { Platform } from '../platform/platform'
import { printPage, warmPrinter } from './print-page'

/** Without an ending. */
export const fileName = (study: string): string => `${plainName(study) || 'study'}-synthesis`

/** Asks where to, and gives the path written; null when the researcher cancelled. */
export async function saveSynthesis(
  platform: Platform,
  workspace: Workspace,
  study: string,
  format: 'html' | 'pdf',
): Promise<string | null> {
  // Started early and not awaited, so that the browser can get ready while the synthesis is made
  // and the picker is open.
  if (format === 'pdf') warmPrinter(platform)
  // The `study` that comes back is used as the title for the file name; the parameter of that name
  // says which study to export.
  const { study: title, html } = await runResearch(workspace, 'exportSynthesis', study)
  const label = format.toUpperCase()
  const file = await platform.pickSavePath({
    title: `Export synthesis as ${label}`,
    path: join(platform.folders.downloads, `${fileName(title)}.${format}`),
    filter: { name: label, extensions: [format] },
  })
  if (!file) return null
  // Printing waits for a chosen path, so a cancel costs no PDF. HTML is written as it came.
  const data = format === 'pdf' ? await printPage(platform, html) : html
  await savingTo(file, () => writeFileAtomic(file, data))
  return file
}

/** “Rich” pastes formatted into a document, and as Markdown into plain text. */
export async function copySynthesis(
  platform: Platform,
  workspace: Workspace,
  study: string,
  as: 'rich' | 'markdown',
): Promise<void> {
  const { markdown, fragment } = await runResearch(workspace, 'exportSynthesis', study)
  // For `markdown` the spread adds nothing, so the copy has no `html` key at all.
  await platform.copy({ text: markdown, ...(as === 'rich' && { html: fragment }) })
}
