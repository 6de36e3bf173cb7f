import { readdir, rmdir } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { basename, comparePlain } from '../../base/text'
import { readMapping } from '../../base/yaml'
import { entriesInside, entryInside, isTakenInside, pathInside } from '../../kernel/inside'
import { STUDIES, STUDY_FILE, studyOf } from '../../records/model/paths'
import type { ConflictHost } from './conflict-host'
import type { FoundCopy } from './find-copy'
import type { SeenVersions } from './seen-versions'
import { readSmallText } from './small-text'

const LEFT = { from: null, isCertain: true, isDoubtful: false }

/**
 * Ana takes Notes in a Study while Ben renames it: the drive leaves just her file at the old place.
 * Gives it as a copy of the one that went along; what is new, such as a Session, is moved after the
 * others. `isLate` when the drive had its time to bring the rest.
 */
export async function leftBehind(
  host: ConflictHost,
  seen: SeenVersions,
  path: string,
  isLate: boolean,
): Promise<FoundCopy | 'early' | 'moved' | null> {
  const study = studyOf(path)
  const home = study && (await movedTo(host, seen, study))
  if (!study || !home) return null
  if (!isLate) return 'early'
  const original = home + path.slice(study.length)
  if (await isTakenInside(host.root, original))
    return { ...LEFT, original, drive: host.drive ?? '' }
  const [from, to] = await wholeFolder(host.root, path, original)
  const entries = await host.history.listWithMerges()
  const isTakenBack = entries.some(
    ({ undoneBy, moves }) => undoneBy && moves.some((move) => move.from === from && move.to === to),
  )
  if (isTakenBack) return null
  const label = `Move ${basename(from)} into the renamed Study`
  await host.history.action({ actor: 'you', label, owner: 'teammate' }, () => host.rename(from, to))
  await clearAway(host.root, study)
  return 'moved'
}

/** Where a Study is that was here: its file went there, with its id. */
async function movedTo(
  { root, drive, auto }: ConflictHost,
  seen: SeenVersions,
  study: string,
): Promise<string | null> {
  if (!drive || !auto) return null
  const file = `${study}/${STUDY_FILE}`
  if (await isTakenInside(root, file)) return null
  const id = await lastId(seen, file)
  if (!id) return null
  // Two may have renamed it: then all machines take the same.
  const studies = (await entriesInside(root, STUDIES)).map(({ name }) => name)
  for (const name of studies.sort(comparePlain)) {
    const text = await readSmallText(root, `${STUDIES}/${name}/${STUDY_FILE}`)
    if (text !== null && readMapping(text).id === id) return `${STUDIES}/${name}`
  }
  return null
}

async function lastId(seen: SeenVersions, file: string): Promise<unknown> {
  for (const { hash } of (await seen.list(file)).reverse()) {
    const { id } = readMapping((await seen.text(file, hash)) ?? '')
    if (id) return id
  }
  return null
}

/** The uppermost folder, or else the file, that didn't go along. */
async function wholeFolder(root: string, from: string, to: string): Promise<[string, string]> {
  const [old, wanted] = [from.split('/'), to.split('/')]
  let depth = 3
  while (depth < old.length && (await isTakenInside(root, wanted.slice(0, depth).join('/'))))
    depth++
  return [old.slice(0, depth).join('/'), wanted.slice(0, depth).join('/')]
}

/** The files that are still in the renamed Studies that `removed` were in. */
export async function stragglers(
  host: ConflictHost,
  seen: SeenVersions,
  removed: readonly string[],
): Promise<string[]> {
  const files: string[] = []
  for (const study of new Set(removed.map(studyOf))) {
    if (!study || !(await isTakenInside(host.root, study))) continue
    if (!(await movedTo(host, seen, study))) continue
    await clearAway(host.root, study)
    const entries = await readdir(await pathInside(host.root, study), {
      withFileTypes: true,
      recursive: true,
    }).catch(() => [])
    for (const entry of entries)
      if (entry.isFile()) files.push(relative(host.root, join(entry.parentPath, entry.name)))
  }
  return files
}

/** Empty folders would still show as a Study. */
export async function clearAway(root: string, folder: string): Promise<void> {
  const entries = await entriesInside(root, folder).catch(() => [])
  for (const entry of entries)
    if (entry.isDirectory()) await clearAway(root, `${folder}/${entry.name}`)
  const place = await entryInside(root, folder)
  await rmdir(place).catch(() => undefined) // something is in it
}
