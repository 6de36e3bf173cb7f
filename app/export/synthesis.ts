import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Workspace } from '../../core/kernel/model/workspace'
import type { SynthesisFiles } from '../../core/records/model/synthesis-records'
import { writeFileAtomic } from '../../core/system/atomic-file'
import type { Platform } from '../platform/platform'

/** Inches, on all four sides. */
const MARGIN = 0.7

const synthesisOf = (workspace: Workspace, study: string) =>
  workspace.run('research', 'exportSynthesis', study) as Promise<SynthesisFiles>

/** Asks where to, and gives the path written; null when the researcher cancelled. */
export async function saveSynthesis(
  platform: Platform,
  workspace: Workspace,
  study: string,
  format: 'html' | 'pdf',
): Promise<string | null> {
  const { name, html } = await synthesisOf(workspace, study)
  const label = format.toUpperCase()
  const file = await platform.pickSavePath({
    title: `Export synthesis as ${label}`,
    path: join(platform.folders.downloads, `${name}.${format}`),
    filter: { name: label, extensions: [format] },
  })
  if (!file) return null
  await writeFileAtomic(file, format === 'pdf' ? await printed(platform, html) : html)
  return file
}

/** From a file: the browser refuses an address of more than 2 MB. */
async function printed(platform: Platform, html: string): Promise<Uint8Array> {
  const folder = await mkdtemp(join(tmpdir(), 'quillmoor-print-'))
  try {
    const file = join(folder, 'synthesis.html')
    await writeFile(file, html)
    return await platform.withHiddenPage({ scripts: false }, async (page) => {
      await page.load(file)
      return page.pdf({ margin: MARGIN })
    })
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

/** “Rich” pastes formatted into a document, and as Markdown into plain text. */
export async function copySynthesis(
  platform: Platform,
  workspace: Workspace,
  study: string,
  as: 'rich' | 'markdown',
): Promise<void> {
  const { markdown, fragment } = await synthesisOf(workspace, study)
  await platform.copy({ text: markdown, ...(as === 'rich' && { html: fragment }) })
}
