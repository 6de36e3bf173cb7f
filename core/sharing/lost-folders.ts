/*
 * Walks the Workspace's studies and the Sessions in each, and tells which of these folders lack
 * their record's own file. Paths stay relative to `root` throughout, so a result can go straight
 * into the next look.
 */
import { inGroups } from '../base/in-groups'
import { entriesInside, isTakenInside } from '../kernel/inside'
import { STUDIES, STUDY_FILE } from '../records/model/paths'
import { SESSION_FILE, SESSIONS } from '../sessions/model/session'

interface RecordFolder {
  folder: string
  /** The name of the record's own file in it. */
  file: string
}

export async function sessionFoldersIn(root: string): Promise<string[]> {
  const studies = await foldersIn(root, STUDIES)
  const areas = studies.map((study) => foldersIn(root, `${study}/${SESSIONS}`))
  return (await Promise.all(areas)).flat()
}

/** Studies and Sessions without a file of their own. */
export async function lostFolders(root: string): Promise<RecordFolder[]> {
  const studies = await foldersIn(root, STUDIES)
  const kinds: [folders: string[], file: string][] = [
    [studies, STUDY_FILE],
    [await sessionFoldersIn(root), SESSION_FILE],
  ]
  const lost = kinds.map(async ([folders, file]) =>
    (await withoutFile(root, folders, file)).map((folder) => ({ folder, file })),
  )
  return (await Promise.all(lost)).flat()
}

export async function withoutFile(
  root: string,
  folders: readonly string[],
  file: string,
): Promise<string[]> {
  // The answers are matched to `folders` by place below, so they have to come in the same order.
  const found = await inGroups(folders, (folder) => isTakenInside(root, `${folder}/${file}`))
  return folders.filter((_, place) => !found[place])
}

/**
 * With a folder `kim` in `studies/a/sessions`, this gives `studies/a/sessions/kim`; plain files
 * are left out.
 */
async function foldersIn(root: string, place: string): Promise<string[]> {
  // A place that can't be listed counts as empty, so one study without Sessions doesn't fail the
  // whole walk.
  const entries = await entriesInside(root, place).catch(() => [])
  return entries.flatMap((entry) => (entry.isDirectory() ? [`${place}/${entry.name}`] : []))
}
