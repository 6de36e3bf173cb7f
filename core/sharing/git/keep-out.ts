import { ReadableError } from '../../base/errors'
import { linesFor } from '../../base/text'
import { entryInside } from '../../kernel/inside'
import { LOCAL_FOLDERS, ORIGINS_FOLDER, PRESENCE_FOLDER } from '../../kernel/workspace-path'
import { MEDIA_EXTENSIONS } from '../../sessions/model/recording-formats'
import { encoded, gitFileLines, readGitFile, writeGitFile } from './git-blocks'
import { LITERAL, type Repository } from './repository'
import { merging } from './sync-status'

export const DERIVED_HEADER = '# Quillmoor: derived and machine-local'
export const DERIVED_LINES = [
  ...LOCAL_FOLDERS.map((name) => `.quillmoor/${name}/`),
  `${PRESENCE_FOLDER}/`,
  `${ORIGINS_FOLDER}/`,
  '.DS_Store',
  // What else macOS leaves in folders. The second name ends in a return: `Icon?` would take Icons too.
  '._*',
  'Icon[[:cntrl:]]',
]

export const MEDIA_IGNORE_HEADER =
  '# Quillmoor: recordings stay on each Mac (Settings › Recordings in git (LFS) sends them)'
export const MEDIA_PATTERNS = MEDIA_EXTENSIONS.map((extension) => `*.${extension}`)

const KEEP_OUT_HEADER = '# Quillmoor: too big for git, kept on this Mac'

/** Leaves a file on this machine only, from the next commit on. */
export async function keepOutOfGit(repo: Repository, path: string): Promise<void> {
  if (await merging(repo))
    throw new ReadableError(
      'A merge is open in this repository: finish it, or undo the pull, first.',
    )
  const file = await entryInside(repo.root, '.gitignore')
  const text = await readGitFile(file)
  // A line can't hold a line break, but `?` stands for any character.
  const line = encoded(`/${path.replace(/[*?[\]!#\\ ]/g, '\\$&').replace(/[\r\n]/g, '?')}`)
  if (!gitFileLines(text).includes(line)) {
    const body = text.replace(/[\r\n]+$/, '')
    const header = encoded(KEEP_OUT_HEADER)
    const heading = text.includes(header) ? [] : [...(body ? [''] : []), header]
    const added = [...heading, line, ''].join('\n')
    await writeGitFile(file, body + linesFor(text, body ? `\n${added}` : added))
  }
  await repo.git(['rm', '-q', '--cached', '--ignore-unmatch', '--', path], { env: LITERAL })
}
