import type { Stats } from 'node:fs'
import { cp, lutimes, mkdir, readdir, readlink, rename, rm, utimes } from 'node:fs/promises'
import { basename, dirname, join, relative } from 'node:path'
import { ReadableError } from '../../base/errors'
import { removeInside } from '../../kernel/inside'
import { CLAUDE_SKILLS, SKILLS_LINK } from '../../kernel/model/skills'
import { readManifest } from '../../kernel/state-folder'
import { isInside, isThere, MANIFEST } from '../../kernel/workspace-path'
import { knowsLinks } from '../../system/knows-links'
import { nullIfMissing } from '../../system/null-if-missing'
import { lstat } from '../../system/quick-files'
import type { Sharing } from '../model/sharing'
import { real, sharingOf } from '../sharing'
import { GIT_WARNING } from '../sharing-warnings'

/** The folder is unfit for a shared Workspace; the message says why. */
export class ShareError extends ReadableError {}

type InDrive = Extract<Sharing, { via: 'drive' }>

/** Where a Workspace would lie in a drive's folder, and how it would be shared there. */
export async function shareTarget(
  root: string,
  into: string,
  { home }: { home?: string } = {},
): Promise<{ target: string; sharing: InDrive }> {
  const from = await real(root)
  const folder = await real(into)
  const name = basename(from)
  if (!(await readManifest(from))) throw new ShareError('Set the folder up as a Workspace first.')
  if (isInside(from, folder)) throw new ShareError('Pick a folder outside the Workspace.')
  const sharing = await sharingOf(folder, { home, git: async () => null })
  if (sharing?.via !== 'drive')
    throw new ShareError(
      `${folder} isn't in a drive folder. Pick a folder in OneDrive, Google Drive or Dropbox (in the Finder's sidebar under Locations).`,
    )
  const target = join(folder, name)
  if (await isThere(target))
    throw new ShareError(
      `There is a ${name} in ${basename(folder)} already. Pick another folder, or rename that one first.`,
    )
  const { warnings } = sharing
  const bringsGit = (await isThere(join(from, '.git'))) && !warnings.includes(GIT_WARNING)
  return {
    target,
    sharing: bringsGit ? { ...sharing, warnings: [...warnings, GIT_WARNING] } : sharing,
  }
}

/** Moves a closed Workspace into a drive's folder, whole or not at all. Gives its new path. */
export async function moveWorkspace(
  root: string,
  into: string,
  options?: { home?: string },
): Promise<string> {
  const { target } = await shareTarget(root, into, options)
  const from = await real(root)
  try {
    await rename(from, target)
  } catch (problem) {
    if ((problem as NodeJS.ErrnoException).code !== 'EXDEV') throw problem
    await moveAcross(from, target)
  }
  return target
}

/** To another volume: the folder appears there once all of it has been copied. */
export async function moveAcross(from: string, target: string): Promise<void> {
  const partial = join(dirname(target), `.~${basename(target)}.${process.pid}.part`)
  try {
    await mkdir(partial)
    const without = (await knowsLinks(partial)) ? [] : await linksToLeave(from, dirname(target))
    await copy(from, partial, { without })
    // Recordings take minutes, in which other programs go on saving.
    await copy(from, partial, {
      without,
      async isWanted(now, copied) {
        const then = await lstat(copied).catch(() => null)
        if (!then || now.isDirectory()) return true
        return !now.isSymbolicLink() && (now.size !== then.size || !sameTime(now, then))
      },
    })
    await keepTimes(from, partial)
    await rename(partial, target)
  } catch (problem) {
    await rm(partial, { recursive: true, force: true }).catch(() => undefined)
    throw problem
  }
  // Whatever can't be removed is no Workspace any more, so that the History goes along.
  await removeInside(from, MANIFEST).catch(() => undefined)
  await rm(from, { recursive: true, force: true, maxRetries: 3 }).catch(() => undefined)
}

/**
 * For a disk that knows no links. The app makes its own anew wherever it can; what another is for, only
 * the researcher knows, who hears of it before recordings are copied for minutes.
 */
async function linksToLeave(from: string, into: string): Promise<string[]> {
  const entries = await readdir(from, { recursive: true, withFileTypes: true })
  const links = entries
    .filter((entry) => entry.isSymbolicLink())
    .map(({ parentPath, name }) => join(parentPath, name))
  for (const link of links)
    if (link !== join(from, CLAUDE_SKILLS) || (await readlink(link)) !== SKILLS_LINK)
      throw new ShareError(
        `${basename(into)} can't hold links, and ${relative(from, link)} is one. Put what it leads to in its place, or remove it, then try again.`,
      )
  return links
}

interface CopyOptions {
  /** Paths of what stays out. */
  without: readonly string[]
  isWanted?(now: Stats, copied: string): Promise<boolean>
}

const copy = (from: string, to: string, { without, isWanted = async () => true }: CopyOptions) =>
  cp(from, to, {
    recursive: true,
    preserveTimestamps: true,
    verbatimSymlinks: true,
    async filter(source, copied) {
      if (without.includes(source)) return false
      const now = await lstat(source).catch(() => null)
      // A program that watches the repository listens on a socket in it, which is no file.
      const isFile = now && !now.isSocket() && !now.isFIFO()
      return isFile ? isWanted(now, copied) : false
    },
  })

/** Copied times lose what is finer than a millisecond. */
const sameTime = (a: { mtimeMs: number }, b: { mtimeMs: number }): boolean =>
  Math.abs(a.mtimeMs - b.mtimeMs) < 2

/** Copying keeps the times of files only; a folder's change with each file put into it. */
async function keepTimes(from: string, to: string): Promise<void> {
  for (const entry of await readdir(from, { withFileTypes: true })) {
    const [old, copied] = [join(from, entry.name), join(to, entry.name)]
    if (entry.isDirectory()) await keepTimes(old, copied)
    else if (entry.isSymbolicLink()) {
      const { atime, mtime } = await lstat(old)
      await lutimes(copied, atime, mtime).catch(nullIfMissing)
    }
  }
  const { atime, mtime } = await lstat(from)
  await utimes(to, atime, mtime)
}
