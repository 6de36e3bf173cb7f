import { extname } from 'node:path'
import { messageOf } from '../../base/errors'
import { entryInside } from '../../kernel/inside'
import {
  LOCAL_FOLDERS,
  landingOf,
  ORIGINS_FOLDER,
  PRESENCE_FOLDER,
} from '../../kernel/workspace-path'
import { MEDIA_EXTENSIONS } from '../../sessions/model/recording-formats'
import { ensureBlock } from './git-blocks'
import { extensionsInLfs, lfsOn } from './lfs-lines'
import { stopSync } from './sync-stopped'

export const DERIVED_HEADER = '# Quillmoor: derived and machine-local'
export const DERIVED_LINES = [
  ...LOCAL_FOLDERS.map((name) => `.quillmoor/${name}/`),
  `${PRESENCE_FOLDER}/`,
  `${ORIGINS_FOLDER}/`,
  // What one person lets their agent do without asking.
  '.claude/settings.local.json',
  '.DS_Store',
  // What else macOS leaves in folders. The second name ends in a return: `Icon?` would take Icons too.
  '._*',
  'Icon[[:cntrl:]]',
  // What a browser still loads.
  '*.crdownload',
  '*.part',
  '*.download/',
]

export const MEDIA_IGNORE_HEADER =
  '# Quillmoor: recordings stay on each Mac (Settings › Recordings in git (LFS) sends them)'
export const MEDIA_PATTERNS = MEDIA_EXTENSIONS.map((extension) => `*.${extension}`)

/** The app's lines in a Workspace's `.gitignore`. True when some were missing. */
export async function ensureIgnored(root: string): Promise<boolean> {
  const file = await entryInside(root, '.gitignore')
  const derived = await ensureBlock(file, DERIVED_HEADER, DERIVED_LINES)
  if (await lfsOn(root)) return derived
  return (await ensureBlock(file, MEDIA_IGNORE_HEADER, MEDIA_PATTERNS)) || derived
}

/**
 * The same before anything is staged: a teammate may have put their team's usual `.gitignore` in its
 * place, and the next Sync would send what participants said.
 */
export async function ignoreOrStop(root: string): Promise<void> {
  try {
    await landingOf(root, '.gitignore') // git follows no link there
    await ensureIgnored(root)
  } catch (problem) {
    const why = messageOf(problem).replace(/\.$/, '')
    stopSync(
      `The lines that keep recordings and the app's own files out of git can't be written to .gitignore: ${why}. Put an ordinary file in its place, then Sync again: nothing was sent.`,
    )
  }
}

/** How the names of recordings end that are on this machine only: those that LFS doesn't take. */
export async function extensionsHere(root: string): Promise<string[]> {
  const inLfs = await extensionsInLfs(root)
  return MEDIA_EXTENSIONS.filter((extension) => !inLfs.includes(extension))
}

export const hasExtension = (path: string, extensions: readonly string[]): boolean =>
  extensions.includes(extname(path).slice(1).toLowerCase())

/** Leaves files out of what is staged, whatever some `.gitignore` further down says of them. */
export const leavingOut = (extensions: readonly string[]): string[] =>
  extensions.map((extension) => `:(exclude,glob,icase)**/*.${extension}`)
