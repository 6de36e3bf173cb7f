import { ReadableError } from '../../core/base/errors'
import { formatBytes } from '../../core/base/text'
import type { Workspace } from '../../core/kernel/model/workspace'
import { stat } from '../../core/system/quick-files'
import { readSettledBytes } from '../../core/system/settled-text'
import { utf8OrNull } from '../../core/system/text-file'

const MAX_BYTES = 20_000_000

/**
 * A file's text for the page. What isn't text is refused: shown in an editor it would be saved back
 * damaged, and a recording would fill the window's memory.
 */
export async function readText(workspace: Workspace, path: string): Promise<string> {
  const file = await workspace.absolutePath(path)
  const facts = await stat(file)
  if (!facts.isFile()) throw new ReadableError('This isn’t a file.')
  if (facts.size > MAX_BYTES)
    throw new ReadableError(
      `It is too large to show here (${formatBytes(facts.size)}). Open it with another app.`,
    )
  const text = utf8OrNull(await readSettledBytes(file))
  if (text === null || text.includes('\0'))
    throw new ReadableError('It isn’t a text file. Open it with another app.')
  return text
}
