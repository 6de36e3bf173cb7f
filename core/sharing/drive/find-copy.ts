import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { basename, dirname, sameText } from '../../base/text'
import type { ConflictHost } from '../../kernel/neighbours'
import { CODEBOOK_FILE, NOTES_FILE, SUMMARY_FILE } from '../../records/model/paths'
import { mergeWork } from '../merge/merge-work'
import { type CopyName, computerName, conflictCopyName } from './conflict-names'
import type { SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'

/** Only the app makes files of these names, so a second one beside it is a drive's. */
const APP_NAMED = [NOTES_FILE, SUMMARY_FILE, basename(CODEBOOK_FILE)]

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
  const isCertain = copy.isCertain || APP_NAMED.includes(basename(original))
  if (!(await mergeWork('related', path, ours, theirs, isCertain))) return null
  return !isCertain && (await isOwnFile(host, seen, path)) ? null : { ...copy, original }
}

/**
 * `plan 2.md` may be a drive's copy, or a second plan that somebody began with the
 * first. A drive's copy was never a file of its own, and nobody made it in the app.
 */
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
  const present = (await teammates?.()) ?? []
  return present.some(({ changes }) => changes.some((mark) => mark.path === path))
}
