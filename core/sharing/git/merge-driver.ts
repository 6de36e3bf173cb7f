import { dirname } from 'node:path'
import { CODEBOOK_FILE } from '../../records/model/paths'
import { writeFileAtomic } from '../../system/atomic-file'
import { readFile } from '../../system/read-file'
import { utf8OrNull } from '../../system/text-file'
import { mergeText } from '../merge/merge-text'
import { readOneOf } from '../merge/one-of'
import { MERGE_DRIVER } from './git-blocks'
import { inOwnFile } from './guard/settings'
import type { Repository } from './repository'

/** As git looks for it: a zero byte near the start. */
const LOOKED_AT = 8000

/** Registers the driver for this repository only; nothing is written when it is there. */
export async function configureMergeDriver(repo: Repository, command: string): Promise<void> {
  const settings = {
    name: 'Quillmoor: Notes and codes by item, prose by line',
    driver: command,
  }
  const own = inOwnFile(await repo.allSettings())
  for (const [name, value] of Object.entries(settings)) {
    const key = `merge.${MERGE_DRIVER}.${name}`
    if (own.findLast((setting) => setting.name === key)?.value !== value)
      await repo.git(['config', '--local', key, value])
  }
}

/**
 * Merges git's three files into the one of ours and gives the exit code: 1 leaves
 * ours as it was, for the researcher to settle. `file` is its path in the repository.
 */
export async function runMergeDriver(
  base: string,
  ours: string,
  theirs: string,
  file: string,
): Promise<0 | 1> {
  const [old, our, their] = await Promise.all([base, ours, theirs].map(readText))
  // Letters of another encoding wouldn't survive being written as UTF-8.
  if (old == null || our == null || their == null) return 1
  // Git writes its three files into the repository's top folder.
  const onlyOne = await readOneOf(dirname(ours), codebookFor(file))
  const { text, open } = mergeText(file, old, our, their, {}, onlyOne)
  if (open > 0) return 1
  if (text !== our) await writeFileAtomic(ours, text)
  return 0
}

/** The Codebook of the Workspace that a file is in, which may be one folder of the repository. */
export const codebookFor = (file: string): string =>
  file.replace(/(^|\/)(?:studies|insights)\/.*$/s, `$1${CODEBOOK_FILE}`)

async function readText(file: string): Promise<string | null> {
  const bytes = await readFile(file)
  return bytes.subarray(0, LOOKED_AT).includes(0) ? null : utf8OrNull(bytes)
}
