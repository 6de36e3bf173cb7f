import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { basename, dirname, sameText } from '../../base/text'
import { SOURCE_FILE } from '../../documents/model/source'
import { ANALYSIS_FILE } from '../../quant/model/analysis-records'
import { DATASET_FILE, SCHEMA_FILE } from '../../quant/model/dataset-records'
import { isConflictCopy, STUDY_CODEBOOK, STUDY_FILE, SUMMARY_FILE } from '../../records/model/paths'
import { SESSION_FILE } from '../../sessions/model/session'
import { TRANSCRIPT_FILE } from '../../sessions/model/transcript'
import { quickStat } from '../../system/quick-stat'
import { mergeWork } from '../merge/merge-work'
import type { ConflictHost } from './conflict-host'
import { type CopyName, computerName, conflictCopyName } from './conflict-names'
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

/** A drive's copy of a file, with the original's Workspace path. */
export async function findCopy(
  host: ConflictHost,
  seen: SeenVersions,
  path: string,
): Promise<CopyName | null> {
  const { root, drive } = host
  const [folder, name] = [dirname(path), basename(path)]
  const machine = await computerName()
  // Nearly every file ends here, before anything is read.
  if (!conflictCopyName(name, () => true, machine, drive)) return null
  const names = await readdir(join(root, folder)).catch(() => [])
  const others = names.filter((each) => !sameText(each, name))
  const named = (wanted: string) => others.find((each) => sameText(each, wanted))
  const copy = conflictCopyName(name, (wanted) => named(wanted) !== undefined, machine, drive)
  if (!copy) return null
  const original = join(folder, named(copy.original)!)
  const [ours, theirs] = await Promise.all(
    [original, path].map((each) => readSmallText(join(root, each))),
  )
  if (typeof ours !== 'string' || typeof theirs !== 'string') return null
  const isCertain = copy.isCertain || isConflictCopy(path) || APP_NAMED.includes(basename(original))
  if (!(await mergeWork('related', path, ours, theirs, isCertain))) return null
  const isCopy = isCertain || (await isOfDrive(host, seen, { original, path, ours, theirs }))
  return isCopy ? { ...copy, original } : null
}

interface Pair {
  original: string
  path: string
  ours: string
  theirs: string
}

/**
 * `plan 2.md` may be a drive's copy, or a second plan that somebody began with the
 * first. A drive makes its copy because the original was changed at about the same time.
 */
async function isOfDrive(
  host: ConflictHost,
  seen: SeenVersions,
  { original, path, ours, theirs }: Pair,
): Promise<boolean> {
  const timeOf = async (file: string) => (await quickStat(join(host.root, file)))?.mtimeMs ?? 0
  const written = await timeOf(path)
  // The same text twice is a duplicate to go on with, unless the original has only now come to it.
  if (ours === theirs && written >= (await timeOf(original))) return false
  if (await isOwnFile(host, seen, path)) return false
  const versions = await seen.list(original)
  const changes = versions.length > 0 ? versions.map(({ at }) => at) : [Date.now()]
  return (
    (await seen.has(original, theirs)) ||
    changes.some((at) => Math.abs(at - written) < MEANWHILE_MS)
  )
}

/** A drive's copy was never a file of its own, and nobody made it in the app. */
async function isOwnFile(
  { history, teammates }: ConflictHost,
  seen: SeenVersions,
  path: string,
): Promise<boolean> {
  if ((await seen.list(path)).length > 0) return true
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
