import { existsSync, readdirSync, statSync } from 'node:fs'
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
/** Where each machine says what its versions were written over. */
export const ORIGINS_FOLDER = `${APP_FOLDER}/origins`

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
  const isOther = ignoresCase(root) || (hasAccents(inside) && !existsSync(absolute))
  const there = isOther ? asOnDisk(root, inside) : inside
  return { absolute: there === inside ? absolute : join(root, there), path: there }
}

/** An id, or a folder as shells and agents write it: `./studies/checkout/`, or from the disk's top. */
export function plainPath({ root }: { root: string }, typed: string): string {
  try {
    return placeOf(root, typed).path
  } catch {
    return typed // outside: no record, which is told in its words
  }
}

const hasAccents = (path: string): boolean => /[^\0-\x7f]/.test(path)

/**
 * A path with each name as the disk spells it: an é typed here may be two signs there, and a Mac
 * finds `studies/Checkout` whatever its letters' case. Taken as typed, one file would have two names.
 */
export function asOnDisk(root: string, path: string, anyCase = ignoresCase(root)): string {
  if (!path || !(anyCase || hasAccents(path))) return path
  const isSame = (a: string, b: string) =>
    sameText(a, b) || (anyCase && sameText(a.toLowerCase(), b.toLowerCase()))
  const names = path.split('/')
  for (const [depth, name] of names.entries()) {
    const there = namesIn(join(root, ...names.slice(0, depth)), name)
    if (!there) break // nothing further is there
    if (!there.includes(name)) names[depth] = there.find((each) => isSame(each, name)) ?? name
  }
  return names.join('/')
}

/** What folders hold, for as long as hardly anything is renamed in them. */
const KNOWN_MS = 1000
let known = new Map<string, string[]>()
let knownSince = 0

/** Read once for all that is asked of a folder, unless it may hold the name since. */
function namesIn(folder: string, name: string): string[] | null {
  const now = performance.now()
  if (now - knownSince > KNOWN_MS) {
    known = new Map()
    knownSince = now
  }
  const before = known.get(folder)
  if (before?.includes(name)) return before
  try {
    const names = readdirSync(folder)
    known.set(folder, names)
    return names
  } catch {
    return null
  }
}

const disks = new Map<string, boolean>()

/** Whether the disk finds a folder also by a name in other letters, as most Macs' do. */
function ignoresCase(root: string): boolean {
  const before = disks.get(root)
  if (before !== undefined) return before
  const found = isFoundByOtherCase(root)
  disks.set(root, found)
  return found
}

function isFoundByOtherCase(folder: string): boolean {
  const [parent, name] = [dirname(folder), basename(folder)]
  const other = name === name.toLowerCase() ? name.toUpperCase() : name.toLowerCase()
  const [here, there, above] = [folder, join(parent, other), parent].map((path) =>
    statSync(path, { throwIfNoEntry: false }),
  )
  if (!here || parent === folder) return false
  if (other !== name) return here.ino === there?.ino && here.dev === there.dev
  // A name without letters says nothing; the folder above does, on the same disk.
  return here.dev === above?.dev && isFoundByOtherCase(parent)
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

/**
 * The same for what happens to the entry itself, a link included, and not to what it leads to.
 * `isNew` keeps its name as it was typed, as for one that only gets another case.
 */
export async function entryOf(root: string, path: string, isNew = false): Promise<Place> {
  const { absolute, path: plain } = placeOf(root, path)
  const landing = await landingOf(root, path)
  if (!plain) return landing
  const folder = await landingOf(root, dirname(absolute))
  const name = basename(isNew ? resolve(root, path) : absolute)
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
