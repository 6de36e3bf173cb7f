import { existsSync, readdirSync } from 'node:fs'
import { basename, dirname, join, relative, resolve, sep } from 'node:path'
import { sameText } from '../base/text'
import { lstat, readlink, realpath } from '../system/quick-files'
import { LeadsOutError, WorkspaceGoneError, WorkspacePathError } from './model/errors'

/** The app's own folder in a Workspace. */
export const APP_FOLDER = '.quillmoor'
/** The file that makes a folder a Workspace. */
export const MANIFEST = `${APP_FOLDER}/workspace.json`
/** The same in the layout of the app's former name. */
export const LEGACY_MANIFEST = '.tolvane/workspace.json'
/**
 * Where earlier versions kept what is one machine's. Nobody reads it: a folder from somebody else
 * may hold anything there.
 */
export const LOCAL_FOLDERS = ['index', 'state', 'history'] as const
export const PRESENCE_FOLDER = `${APP_FOLDER}/presence`

export interface Place {
  absolute: string
  /** With `/`, without `.` and `..`; empty for the Workspace itself. */
  path: string
}

export const isInside = (folder: string, absolute: string): boolean =>
  absolute === folder || absolute.startsWith(folder.endsWith(sep) ? folder : folder + sep)

/** Any spelling of a path as one place, so that `./a.md` and `a.md` are one file everywhere. */
export function placeOf(root: string, path: string): Place {
  const absolute = resolve(root, path)
  if (!isInside(root, absolute)) throw outside(path)
  const inside = relative(root, absolute).split(sep).join('/')
  const there = hasAccents(inside) && !existsSync(absolute) ? asOnDisk(root, inside) : inside
  return { absolute: there === inside ? absolute : join(root, there), path: there }
}

const hasAccents = (path: string): boolean => /[^\0-\x7f]/.test(path)

/** Where a path of the Workspace stands on the disk, found as fast as can be. */
export const absoluteOf = (root: string, path: string): string =>
  hasAccents(path) ? placeOf(root, path).absolute : join(root, path)

/** A path with each name as the disk spells it: an é typed here may be two signs there. */
export function asOnDisk(root: string, path: string): string {
  if (!hasAccents(path)) return path
  const names = path.split('/')
  for (const [depth, name] of names.entries()) {
    let there: string[]
    try {
      there = readdirSync(join(root, ...names.slice(0, depth)))
    } catch {
      break // nothing further is there
    }
    if (!there.includes(name)) names[depth] = there.find((each) => sameText(each, name)) ?? name
  }
  return names.join('/')
}

/**
 * The place a write to `path` lands in: links inside the Workspace are followed,
 * and one that leads out is refused, whoever put it there.
 */
export async function landingOf(root: string, path: string): Promise<Place> {
  const { absolute } = placeOf(root, path)
  // Made anew, a folder whose drive is away would take in what then nobody finds again.
  const home = await realpath(root).catch(() => {
    throw new WorkspaceGoneError(root)
  })
  const landing = await realPlace(absolute)
  if (!isInside(home, landing)) throw new LeadsOutError(await linkOut(root, home, absolute))
  return placeOf(home, landing)
}

/** The same for what happens to the entry itself, a link included, and not to what it leads to. */
export async function entryOf(root: string, path: string): Promise<Place> {
  const { absolute, path: plain } = placeOf(root, path)
  const landing = await landingOf(root, path)
  if (!plain) return landing
  const folder = await landingOf(root, dirname(absolute))
  const name = basename(absolute)
  return {
    absolute: join(folder.absolute, name),
    path: folder.path ? `${folder.path}/${name}` : name,
  }
}

/** The first link on the way that leaves the Workspace. */
async function linkOut(root: string, home: string, absolute: string): Promise<string> {
  const folder = dirname(absolute)
  const isFirst = folder === root || isInside(home, await realPlace(folder))
  return isFirst ? relative(root, absolute).split(sep).join('/') : linkOut(root, home, folder)
}

/** The real path, or that of the nearest parent that exists with the rest behind it. */
export async function realPlace(absolute: string): Promise<string> {
  try {
    return await realpath(absolute)
  } catch (problem) {
    const parent = dirname(absolute)
    const { code } = problem as NodeJS.ErrnoException
    if (parent === absolute || (code !== 'ENOENT' && code !== 'ENOTDIR')) throw problem
    const entry = join(await realPlace(parent), basename(absolute))
    // A link may wait for a file that isn't there yet, and whoever writes would make it.
    const target = await readlink(entry).catch(() => null)
    return target === null ? entry : realPlace(resolve(dirname(entry), target))
  }
}

const outside = (path: string) => new WorkspacePathError(`Path is outside the Workspace: ${path}`)

export const isThere = (absolute: string): Promise<boolean> =>
  lstat(absolute).then(
    () => true,
    () => false,
  )
