import type { Stats } from 'node:fs'
import {
  cp,
  lutimes,
  mkdir,
  readdir,
  readlink,
  rename,
  rm,
  rmdir,
  unlink,
  utimes,
} from 'node:fs/promises'
import { basename, dirname, join, relative } from 'node:path'
import { ReadableError } from '../../base/errors'
import { removeInside } from '../../kernel/inside'
import { CLAUDE_SKILLS, SKILLS_LINK } from '../../kernel/model/skills'
import { readManifest } from '../../kernel/state-folder'
import { isInside, isThere, MANIFEST } from '../../kernel/workspace-path'
import { flushDisk } from '../../system/flush-disk'
import { knowsLinks } from '../../system/knows-links'
import { nullIfMissing } from '../../system/null-if-missing'
import { onDisk } from '../../system/on-disk'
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
  const seen: Seen = new Map()
  let copied = partial
  try {
    await mkdir(partial)
    if (!(await knowsLinks(partial)))
      for (const link of await linksToLeave(from, dirname(target)))
        seen.set(link, await lstat(link))
    await copyChanged(from, partial, seen)
    // Recordings take minutes, in which other programs go on saving.
    await copyChanged(from, partial, seen)
    await keepTimes(from, partial)
    await rename(partial, target)
    copied = target
    await flushDisk(dirname(target))
  } catch (problem) {
    await rm(copied, { recursive: true, force: true }).catch(() => undefined)
    throw problem
  }
  // Whatever can't be removed is no Workspace any more, so that the History goes along.
  await removeInside(from, MANIFEST).catch(() => undefined)
  await removeFolder(from, target, seen).catch(() => undefined)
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

/** What the files were when they were copied, by their old paths; also of those that stay out. */
type Seen = Map<string, Stats>

const isSame = (now: Stats, then: Stats | undefined): boolean =>
  now.size === then?.size && now.mtimeMs === then.mtimeMs

/** From here on a file is worth a wait of its own: `sync` on macOS may end before all is written. */
const LARGE_BYTES = 1_000_000

/** Copies what isn't as it was seen, and waits until that is on the disk. */
async function copyChanged(from: string, to: string, seen: Seen): Promise<void> {
  const large: string[] = []
  await cp(from, to, {
    recursive: true,
    preserveTimestamps: true,
    verbatimSymlinks: true,
    async filter(source, copied) {
      const now = await lstat(source).catch(() => null)
      if (!now || now.isDirectory()) return now !== null
      if (isSame(now, seen.get(source))) return false
      seen.set(source, now)
      if (now.isFile() && now.size >= LARGE_BYTES) large.push(copied)
      // `cp` can't replace a link that leads nowhere.
      if (now.isSymbolicLink()) await rm(copied, { force: true })
      // A program that watches the repository listens on a socket in it, which is no file.
      return !now.isSocket() && !now.isFIFO()
    },
  })
  for (const file of large) await onDisk(file)
  await flushDisk(dirname(to))
}

/** What was saved since it was copied goes along first. What can't, stays where it is. */
async function removeFolder(from: string, to: string, seen: Seen): Promise<void> {
  for (const entry of await readdir(from, { withFileTypes: true })) {
    const remove = entry.isDirectory() ? removeFolder : removeFile
    await remove(join(from, entry.name), join(to, entry.name), seen).catch(() => undefined)
  }
  await rmdir(from)
}

async function removeFile(from: string, to: string, seen: Seen): Promise<void> {
  const isAsSeen = async () => isSame(await lstat(from), seen.get(from))
  if (!(await isAsSeen())) await copyChanged(from, to, seen)
  if (await isAsSeen()) await unlink(from)
}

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
  await utimes(to, atime, mtime).catch(nullIfMissing)
}
