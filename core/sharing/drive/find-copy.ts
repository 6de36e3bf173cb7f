import { join } from 'node:path'
import { basename, dirname, sameText } from '../../base/text'
import { SOURCE_FILE } from '../../documents/model/source'
import { entriesInside, lookInside } from '../../kernel/inside'
import { ANALYSIS_FILE } from '../../quant/model/analysis-records'
import { DATASET_FILE, SCHEMA_FILE } from '../../quant/model/dataset-records'
import { type CopyName, conflictCopyName, isConflictCopy } from '../../records/model/copy-names'
import { STUDY_CODEBOOK, STUDY_FILE, SUMMARY_FILE } from '../../records/model/paths'
import { SESSION_FILE } from '../../sessions/model/session'
import { TRANSCRIPT_FILE } from '../../sessions/model/transcript'
import { sha256 } from '../../system/hash'
import { mergeKind } from '../merge/merge-kind'
import { mergeWork } from '../merge/merge-work'
import { computerName } from './computer-name'
import type { ConflictHost } from './conflict-host'
import type { SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'
import { standsAgain, undoneMerge } from './undone-merges'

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
const SECONDS_MS = 2000

/** Nearly no file has such a name, which is known before anything is read. */
export const isNamedLikeCopy = (path: string, machine: string, drive: string | null): boolean =>
  mergeKind(path) !== null && conflictCopyName(basename(path), () => true, machine, drive) !== null

export interface FoundCopy extends CopyName {
  /** It may also be a file of somebody's own: only they can tell. */
  isDoubtful: boolean
}

const namesIn = async (root: string, folder: string): Promise<string[]> =>
  (await entriesInside(root, folder).catch(() => [])).map(({ name }) => name)

/**
 * A drive's copy of a file, with the original's Workspace path. `early` is what may turn out to be
 * one: a drive brings a copy and what replaced its text in any order. `isLate` when it had its time,
 * and `isLeft` when what it may be a copy of came only after that.
 */
export async function findCopy(
  host: ConflictHost,
  seen: SeenVersions,
  path: string,
  isLate: boolean,
  isLeft = false,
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
  if (isCertain && !isLate && (await isStillThere(host, ours, theirs))) return 'early'
  if (isCertain) return { ...copy, original, isDoubtful: false }
  if (!isLeft && (await isOwnFile(host, seen, path))) return null
  const kind = await kindOf(host, seen, { original, path, ours, theirs }, isRelated, isLate)
  if (!kind && isLeft && isRelated) return { ...copy, original, isDoubtful: true }
  if (kind === 'early') return isLate ? null : kind
  if (!kind) return null
  const isDoubtful = kind === 'doubtful' || (await wasWrittenHere(host, path, theirs))
  return { ...copy, original, isDoubtful }
}

/**
 * Ana's text was put beside the plan, which still holds it, or what she made of it since. Merged now, her
 * copy would be gone when the drive puts Ben's text over the plan a moment later.
 */
async function isStillThere({ origins }: ConflictHost, ours: string, theirs: string) {
  return ours === theirs || (await origins.comesFrom(ours, theirs)) === true
}

/** The files beside one that may be a drive's copies of it, by their names. */
export async function copiesBeside(
  { root, drive }: ConflictHost,
  path: string,
  machine: string,
): Promise<string[]> {
  const isIt = (name: string) => sameText(name, basename(path))
  const names = await namesIn(root, dirname(path))
  const copies = names.filter((name) => conflictCopyName(name, isIt, machine, drive))
  return copies.map((name) => join(dirname(path), name))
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
  const wasThere = await seen.has(original, theirs)
  if (ours !== theirs && (wasThere || (await host.origins.isSaid(theirs)))) {
    // Ana kept a duplicate and went on with the plan, or the drive put her text aside for Ben's.
    const isBefore = await host.origins.comesFrom(ours, theirs)
    // Merged already: the copy is about to go, or Ana takes back the merge and only the copy is back yet.
    const side = isBefore && (await host.origins.mergedAs(theirs, ours))
    const undone = side && (await undoneMerge(host.history, original, sha256(theirs)))
    if (undone && (await standsAgain(host, undone, original, ours))) return 'copy'
    if (side && !isLate) return 'early'
    // The plan held it before a merge. Ana went back to it, and it was put aside; or it is a duplicate.
    if (side) return side === 'copy' ? 'copy' : 'doubtful'
    if (isBefore !== null) return isBefore ? null : 'copy'
    if (!isLate) return 'early'
  }
  if (!isRelated) return null
  const timeOf = async (file: string) => (await lookInside(host.root, file))?.mtimeMs ?? 0
  const written = await timeOf(path)
  if (ours === theirs) {
    // Ana's text was put aside, and Ben's is about to take its place.
    if (!isLate) return 'early'
    // Ana made a duplicate to go on with. Some drives keep the time of a file in whole seconds.
    if (written >= (await timeOf(original)) - SECONDS_MS) return 'early'
  }
  const versions = await seen.list(original)
  const changes = versions.length > 0 ? versions.map(({ at }) => at) : [Date.now()]
  if (wasThere || changes.some((at) => Math.abs(at - written) < MEANWHILE_MS)) return 'copy'
  // Two that were there when this machine came are two files.
  const isNew = versions[0] && versions[0].at < Date.now() - MEANWHILE_MS
  return isNew ? 'doubtful' : null
}

/** Ana duplicated the plan in the Finder, and went on in the duplicate at once. */
async function wasWrittenHere({ history }: ConflictHost, path: string, text: string) {
  const hash = sha256(text)
  return (await history.list().catch(() => [])).some(
    ({ undoes, files }) =>
      !undoes && files.some((file) => file.path === path && file.after === hash),
  )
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
