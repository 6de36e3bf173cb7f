import { join } from 'node:path'
import { basename, dirname, sameText } from '../../base/text'
import { SOURCE_FILE } from '../../documents/model/source'
import { entriesInside, lookInside } from '../../kernel/inside'
import { ANALYSIS_FILE } from '../../quant/model/analysis-records'
import { DATASET_FILE, SCHEMA_FILE } from '../../quant/model/dataset-records'
import { isConflictCopy, STUDY_CODEBOOK, STUDY_FILE, SUMMARY_FILE } from '../../records/model/paths'
import { SESSION_FILE } from '../../sessions/model/session'
import { TRANSCRIPT_FILE } from '../../sessions/model/transcript'
import { mergeWork } from '../merge/merge-work'
import type { ConflictHost } from './conflict-host'
import { type CopyName, computerName, conflictCopyName } from './conflict-names'
import { heldTexts } from './held-texts'
import type { SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'

/** Only the app makes files of these names, so a second one beside it is a drive's. */
const APP_NAMED = [
  ANALYSIS_FILE,
  DATASET_FILE,
  SCHEMA_FILE,
  SESSION_FILE,
  SOURCE_FILE,
  STUDY_CODEBOOK,
  STUDY_FILE,
  SUMMARY_FILE,
  TRANSCRIPT_FILE,
]

const MEANWHILE_MS = 60 * 60_000

/** Nearly no file has such a name, which is known before anything is read. */
export const isNamedLikeCopy = (path: string, machine: string, drive: string | null): boolean =>
  conflictCopyName(basename(path), () => true, machine, drive) !== null

export interface FoundCopy extends CopyName {
  /** It may also be a file of somebody's own: only they can tell. */
  isDoubtful: boolean
}

const namesIn = async (root: string, folder: string): Promise<string[]> =>
  (await entriesInside(root, folder).catch(() => [])).map(({ name }) => name)

/**
 * A drive's copy of a file, with the original's Workspace path. `early` is what may turn out to be
 * one: a drive brings a copy and what replaced its text in any order. `isLate` when it had its time.
 */
export async function findCopy(
  host: ConflictHost,
  seen: SeenVersions,
  path: string,
  isLate: boolean,
): Promise<FoundCopy | 'early' | null> {
  const { root, drive } = host
  const [folder, name] = [dirname(path), basename(path)]
  const machine = await computerName()
  if (!isNamedLikeCopy(path, machine, drive)) return null
  const names = await namesIn(root, folder)
  const others = names.filter((each) => !sameText(each, name))
  const named = (wanted: string) => others.find((each) => sameText(each, wanted))
  const copy = conflictCopyName(name, (wanted) => named(wanted) !== undefined, machine, drive)
  if (!copy) return isLate || (await isOwnFile(host, seen, path)) ? null : 'early'
  const original = join(folder, named(copy.original)!)
  const [ours, theirs] = await Promise.all(
    [original, path].map((each) => readSmallText(root, each)),
  )
  if (typeof ours !== 'string' || typeof theirs !== 'string') return null
  const isCertain = copy.isCertain || isConflictCopy(path) || APP_NAMED.includes(basename(original))
  const isRelated = await mergeWork('related', path, ours, theirs, isCertain)
  if (isCertain && !isRelated) return null
  if (isCertain && !isLate && (await isStillThere(host, seen, original, theirs))) return 'early'
  if (isCertain) return { ...copy, original, isDoubtful: false }
  const kind = await kindOf(host, seen, { original, path, ours, theirs }, isRelated, isLate)
  if (kind === 'early') return isLate ? null : kind
  return kind && { ...copy, original, isDoubtful: kind === 'doubtful' }
}

/**
 * Whether an original holds what was put beside it, or went on from there: merged now, the copy would
 * be gone when the drive writes its own version over the original.
 */
async function isStillThere(
  host: ConflictHost,
  seen: SeenVersions,
  original: string,
  copy: string,
): Promise<boolean> {
  const held = await heldTexts(host, seen, original)
  const place = held.findLastIndex(({ text }) => text === copy)
  return place >= 0 && held.slice(place + 1).every(({ by }) => by === 'here' || by === 'copy')
}

/** Whether a drive has put a copy of a file beside it that wasn't looked at yet. */
export async function hasNewCopy(
  { root, drive }: Pick<ConflictHost, 'root' | 'drive'>,
  seen: SeenVersions,
  path: string,
): Promise<boolean> {
  const machine = await computerName()
  const isIt = (name: string) => sameText(name, basename(path))
  for (const name of await namesIn(root, dirname(path)))
    if (conflictCopyName(name, isIt, machine, drive))
      if ((await seen.list(join(dirname(path), name))).length === 0) return true
  return false
}

interface Pair {
  original: string
  path: string
  ours: string
  theirs: string
}

/**
 * `plan 2.md` may be a drive's copy, or a second plan that somebody began with the first. A drive
 * makes its copy because something else took the place of its text in the original.
 */
async function kindOf(
  host: ConflictHost,
  seen: SeenVersions,
  { original, path, ours, theirs }: Pair,
  isRelated: boolean,
  isLate: boolean,
): Promise<'copy' | 'doubtful' | 'early' | null> {
  if (await isOwnFile(host, seen, path)) return null
  const held = await heldTexts(host, seen, original)
  const place = held.findLastIndex(({ text }) => text === theirs)
  const next = held.slice(place + 1).find(({ by }) => by !== 'copy')
  if (place >= 0 && next?.by === 'drive') return 'copy'
  // Kept by somebody who then went on with the original.
  if (place >= 0 && next?.by === 'here') return null
  // What took its place is still to be looked at.
  if (place >= 0 && !next && ours !== theirs) return isLate ? 'copy' : 'early'
  if (!isRelated) return null
  const timeOf = async (file: string) => (await lookInside(host.root, file))?.mtimeMs ?? 0
  const written = await timeOf(path)
  // A duplicate to go on with, unless the original is only now to change or has only now come to it.
  if (ours === theirs && written >= (await timeOf(original))) return 'early'
  const versions = await seen.list(original)
  const changes = versions.length > 0 ? versions.map(({ at }) => at) : [Date.now()]
  if (place >= 0 || changes.some((at) => Math.abs(at - written) < MEANWHILE_MS)) return 'copy'
  // Two that were there when this machine came are two files.
  const isNew = versions[0] && versions[0].at < Date.now() - MEANWHILE_MS
  return isNew ? 'doubtful' : null
}

/** A drive's copy was never a file of its own, and nobody made it in the app. */
async function isOwnFile(
  { history, teammates }: ConflictHost,
  seen: SeenVersions,
  path: string,
): Promise<boolean> {
  if ((await seen.list(path)).length > 0 && !(await seen.isGone(path))) return true
  const madeHere = (await history.list().catch(() => [])).some(
    ({ undoes, undoneBy, files, moves }) =>
      !undoes &&
      !undoneBy &&
      (files.some((file) => file.path === path && file.before === null) ||
        moves.some(({ to }) => to === path)),
  )
  if (madeHere) return true
  const present = await teammates()
  return present.some(({ changes }) => changes.some((mark) => mark.path === path))
}
