import { join } from 'node:path'
import { basename, dirname, sameText } from '../../base/text'
import { SOURCE_FILE } from '../../documents/model/source'
import { entriesInside, lookInside } from '../../kernel/inside'
import { ANALYSIS_FILE } from '../../quant/model/analysis-records'
import { DATASET_FILE, SCHEMA_FILE } from '../../quant/model/dataset-records'
import { type CopyName, conflictCopyName, isConflictCopy } from '../../records/model/copy-names'
import { DATASET_PATH, STUDY_CODEBOOK, STUDY_FILE, SUMMARY_FILE } from '../../records/model/paths'
import { SESSION_FILE } from '../../sessions/model/session'
import { TRANSCRIPT_FILE } from '../../sessions/model/transcript'
import { sha256 } from '../../system/hash'
import { mergeKind } from '../merge/merge-kind'
import { mergeWork } from '../merge/merge-work'
import { computerName } from './computer-name'
import type { ConflictHost } from './conflict-host'
import { type Became, copyOrFile, type Known } from './copy-or-file'
import { isLargeCopy } from './large-copy'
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
  /** Too large to be merged. */
  isLarge?: boolean
}

const namesIn = async (root: string, folder: string): Promise<string[]> =>
  (await entriesInside(root, folder).catch(() => [])).map(({ name }) => name)

/**
 * A drive's copy of a file, with the original's Workspace path; null for a file of somebody's own.
 * `isLate` when the drive had its time to bring the rest, and `cameFirst` when the copy counted as a
 * file of its own until the original came.
 */
export async function findCopy(
  host: ConflictHost,
  seen: SeenVersions,
  path: string,
  { isLate, cameFirst }: Pick<Known, 'isLate' | 'cameFirst'>,
): Promise<FoundCopy | 'early' | null> {
  if (!isNamedLikeCopy(path, await computerName(), host.drive)) return null
  const copy = await copyAt(host, path)
  const { original = '' } = copy ?? {}
  const [ours, theirs] = copy
    ? await Promise.all([original, path].map((each) => readSmallText(host.root, each)))
    : ['', '']
  const isDrivesName =
    copy?.isCertain || isConflictCopy(path) || APP_NAMED.includes(basename(original))
  if (typeof ours !== 'string' || typeof theirs !== 'string') {
    const isLarge = copy && (isDrivesName || DATASET_PATH.test(dirname(original)))
    return isLarge && (await isLargeCopy(host, original, path))
      ? { ...copy, original, isDoubtful: false, isLarge }
      : null
  }
  const what = await copyOrFile({
    isLate: () => isLate,
    cameFirst: () => cameFirst,
    hasOriginal: () => copy !== null,
    isDrivesName: () => isDrivesName,
    isOwn: () => isOwnFile(host, seen, path, theirs),
    isTeammates: async () =>
      !(await wasWrittenHere(host, path, theirs)) && host.origins.wasWrittenIn(path, theirs),
    isAlike: () => mergeWork('related', path, ours, theirs, isDrivesName),
    ...pastOf(host, seen, { original, ours, theirs }),
    ...timesOf(host, seen, { original, path }),
  })
  if (what === 'early') return what
  if (!copy || what === 'file') return null
  const isDoubtful =
    what === 'doubtful' || (what === 'likely' && (await wasWrittenHere(host, path, theirs)))
  return { ...copy, original, isDoubtful }
}

/** Which file beside it the name says that it is a copy of. */
async function copyAt({ root, drive }: ConflictHost, path: string): Promise<CopyName | null> {
  const [folder, name] = [dirname(path), basename(path)]
  const others = (await namesIn(root, folder)).filter((each) => !sameText(each, name))
  const named = (wanted: string) => others.find((each) => sameText(each, wanted))
  const isThere = (wanted: string) => named(wanted) !== undefined
  const copy = conflictCopyName(name, isThere, await computerName(), drive)
  return copy && { ...copy, original: join(folder, named(copy.original)!) }
}

/** The files beside one that may be a drive's copies of it, by their names. */
export async function copiesBeside(
  { root, drive }: ConflictHost,
  path: string,
  machine: string,
): Promise<string[]> {
  const names = await namesIn(root, dirname(path))
  const copies = names.filter((name) => isCopyBeside(name, path, machine, drive))
  return copies.map((name) => join(dirname(path), name))
}

/** Whether a name says that a file is a drive's copy of one in the same folder. */
export function isCopyBeside(copy: string, path: string, machine: string, drive: string | null) {
  const isIt = (name: string) => sameText(name, basename(path))
  return conflictCopyName(basename(copy), isIt, machine, drive) !== null
}

/** What the History and the teammates' records tell of its text. */
function pastOf(
  { history, origins }: ConflictHost,
  seen: SeenVersions,
  { original, ours, theirs }: { original: string; ours: string; theirs: string },
) {
  const stoodThere = () => seen.has(original, theirs)
  return {
    stoodThere,
    isStillThere: async () => ours === theirs || (await origins.comesFrom(ours, theirs)) === true,
    async became(): Promise<Became> {
      if (ours === theirs) return 'the same'
      if (!(await stoodThere()) && !(await origins.isSaid(theirs))) return 'unknown'
      const isBefore = await origins.comesFrom(ours, theirs)
      if (isBefore === null) return 'unsaid'
      if (!isBefore) return 'put aside'
      return (await origins.mergedAs(theirs, ours)) ? 'merged' : 'gone on with'
    },
    beganThere: async () =>
      (await stoodThere()) ||
      (await origins.beganIn(original, theirs)) ||
      (await origins.haveSameStart(ours, theirs)),
    async wentOn() {
      const undone = await undoneMerge(history, original, sha256(theirs))
      return undone !== undefined && standsAgain({ history, origins }, undone, original, ours)
    },
    wasMergedInto: async () => (await origins.mergedAs(theirs, ours)) === 'file',
  }
}

function timesOf(
  { root }: ConflictHost,
  seen: SeenVersions,
  { original, path }: { original: string; path: string },
) {
  const writtenAt = async (file: string) => (await lookInside(root, file))?.mtimeMs ?? 0
  return {
    // Some drives keep the time of a file in whole seconds.
    isNewer: async () => (await writtenAt(path)) >= (await writtenAt(original)) - SECONDS_MS,
    async isMeanwhile() {
      const [written, versions] = [await writtenAt(path), await seen.list(original)]
      const changes = versions.length > 0 ? versions.map(({ at }) => at) : [Date.now()]
      return changes.some((at) => Math.abs(at - written) < MEANWHILE_MS)
    },
    async isKnownLong() {
      const [first] = await seen.list(original)
      return first !== undefined && first.at < Date.now() - MEANWHILE_MS
    },
  }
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
  text: string,
): Promise<boolean> {
  if ((await seen.list(path)).length > 0 && !(await seen.isGone(path))) return true
  // Deleted, and back after an undo: so is a copy whose merge was taken back.
  const isBack = text !== '' && (await seen.has(path, text))
  if (isBack && !(await undoneMerge(history, path, sha256(text)))) return true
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
