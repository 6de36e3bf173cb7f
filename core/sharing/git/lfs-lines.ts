import { entryInside } from '../../kernel/inside'
import { MEDIA_EXTENSIONS } from '../../sessions/model/recording-formats'
import { gitFileLines, readGitFile } from './git-blocks'

export const LFS_HEADER = '# Quillmoor: recordings go through git LFS'
const lineFor = (extension: string) => `*.${extension} filter=lfs diff=lfs merge=lfs -text`
export const LFS_LINES = MEDIA_EXTENSIONS.map(lineFor)

/** What recordings end in that a Workspace sends through git LFS. */
export async function extensionsInLfs(root: string): Promise<string[]> {
  const text = await entryInside(root, '.gitattributes')
    .then(readGitFile)
    .catch(() => '')
  const lines = new Set(gitFileLines(text).map((line) => line.trim()))
  return MEDIA_EXTENSIONS.filter((extension) => lines.has(lineFor(extension)))
}

/** Whether a Workspace sends its recordings through git LFS. */
export const lfsOn = async (root: string): Promise<boolean> =>
  (await extensionsInLfs(root)).length > 0
