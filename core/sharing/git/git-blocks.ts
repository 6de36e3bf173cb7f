import { lstat, rm } from 'node:fs/promises'
import { linesFor } from '../../base/text'
import { writeFileAtomic } from '../../system/atomic-file'
import { nullIfMissing } from '../../system/null-if-missing'
import { readFile } from '../../system/read-file'

// Blocks of lines that the app keeps in `.gitignore` and `.gitattributes`,
// each below a comment that says whose it is.

export const MERGE_DRIVER = 'quillmoor'
export const MERGE_HEADER =
  '# Quillmoor: its merge for Notes, codes and prose (Quillmoor sets up the driver)'
export const GITATTRIBUTES_LINES = [
  ...['*.yaml', '*.yml', '*.md', '*.markdown', '*.qmd', '*.txt', '*.csv', '*.r', '*.R'],
  ...['.gitattributes', '.gitignore'],
].map((pattern) => `${pattern} merge=${MERGE_DRIVER}`)

export const gitFileLines = (text: string): string[] => text.split(/\r?\n/)

/** Bytes as text and back: a line somebody wrote in another encoding stays as it is. */
const asWritten = 'latin1'

/**
 * Git itself follows no link in the place of these files: a teammate's may lead anywhere. A pipe
 * there would keep it waiting for ever.
 */
async function isOther(file: string): Promise<boolean> {
  const found = await lstat(file).catch(nullIfMissing)
  return found !== null && !found.isFile() && !found.isDirectory()
}

/** Fails for a file that can't be read, or what the researcher wrote there would be lost. */
export const readGitFile = async (file: string): Promise<string> =>
  (await isOther(file)) ? '' : ((await readFile(file, asWritten).catch(nullIfMissing)) ?? '')

export async function writeGitFile(file: string, text: string): Promise<void> {
  if (await isOther(file)) await rm(file)
  await writeFileAtomic(file, Buffer.from(text, asWritten))
}

export const encoded = (line: string): string => Buffer.from(line).toString(asWritten)

/** Names one file in a list of what git ignores. A line can't hold a line break, but `?` stands for any character. */
export const ignoreLine = (path: string): string =>
  `/${path.replace(/[*?[\]!#\\ ]/g, '\\$&').replace(/[\r\n]/g, '?')}`

/**
 * Adds the lines that a file lacks, below their header. Lines count wherever
 * the researcher moved them. True when the file changed.
 */
export async function ensureBlock(
  file: string,
  header: string,
  wanted: readonly string[],
): Promise<boolean> {
  const text = await readGitFile(file)
  const body = text.replace(/[\r\n]+$/, '')
  const lines = gitFileLines(body)
  const present = new Set(lines.map((line) => line.trim()))
  const missing = wanted.map(encoded).filter((line) => !present.has(line))
  if (missing.length === 0) return false

  const start = lines.findIndex((line) => line.trim() === encoded(header))
  if (start < 0) {
    const block = [...(body ? ['', ''] : []), encoded(header), ...missing, ''].join('\n')
    await writeGitFile(file, body + linesFor(text, block))
    return true
  }
  const length = lines.slice(start + 1).findIndex((line) => /^\s*(#|$)/.test(line))
  lines.splice(length < 0 ? lines.length : start + 1 + length, 0, ...missing)
  await writeGitFile(file, linesFor(text, `${lines.join('\n')}\n`))
  return true
}
