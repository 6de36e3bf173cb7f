/*
 * Finds Documents on disk and builds their records. A reference to a Document is resolved either
 * by its folder, which looks into one Study, or by its id, which reads the meta of the Documents
 * in all Studies. Both ways end in `sourceAt`, which joins the parsed `source.yaml` with what the
 * folder itself tells. Listing and reading each run in a `readPass`, within which the folder
 * listing of a Study is shared.
 */
import { basename, compareTitles, sameText } from '../../base/text'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { readPass, sharedInPass } from '../../kernel/parsed-files'
import { textOrEmpty } from '../../records/files/read-text'
import { subfolders } from '../../records/files/subfolders'
import { SourceError } from '../../records/model/errors'
import { pathForm, studyOfPath } from '../../records/model/paths'
import type { StudyName } from '../../records/model/records'
import { findStudy, listStudies, readStudy } from '../../records/studies/list-studies'
import { SOURCE_AREA, SOURCE_FILE, SOURCE_TEXT, type SourceRecord } from '../model/source'
import { SOURCE_ID, sourceMeta } from './source-file'

const SOURCE_PATH = pathForm(`studies/*/${SOURCE_AREA}/*`)

/**
 * The NUL parts the prefix from the Study's path in the key; a path can't contain one, so two keys
 * can't run together.
 */
const sourceFolders = (workspace: ReadOnlyWorkspace, study: string): Promise<string[]> =>
  sharedInPass(workspace, `source-folders\0${study}`, () =>
    subfolders(workspace, `${study}/${SOURCE_AREA}`),
  )

async function sourceAt(
  workspace: ReadOnlyWorkspace,
  study: StudyName,
  folder: string,
): Promise<SourceRecord> {
  // These three are taken out of the meta because the record has them in another shape: a title
  // that is never null, and an `original` with path, name and a `missing` flag.
  const { title, file, original, ...meta } = await sourceMeta(workspace, folder)
  const path = file && `${folder}/${file}`
  // `original` is null when the meta names no file; a file that is named but gone gives an object
  // with `missing: true`.
  return {
    ...meta,
    title: title ?? basename(folder),
    folder,
    study: { id: study.id, name: study.name, path: study.path },
    original: path
      ? { path, name: original ?? basename(path), missing: !(await workspace.exists(path)) }
      : null,
    hasText: await workspace.exists(`${folder}/${SOURCE_TEXT}`),
  }
}

/** A Study's Documents by title. */
export const listSources = (workspace: ReadOnlyWorkspace, ref: string): Promise<SourceRecord[]> =>
  readPass(workspace, async () => {
    const study = await findStudy(workspace, ref)
    const folders = await sourceFolders(workspace, study.path)
    const sources = await Promise.all(folders.map((folder) => sourceAt(workspace, study, folder)))
    // Sorting in place is fine here, as `Promise.all` made this array.
    return sources.sort((a, b) => compareTitles(a.title, b.title))
  })

/** By its folder, its `source.yaml` or its id. */
export const readSource = (workspace: ReadOnlyWorkspace, ref: string): Promise<SourceRecord> =>
  readPass(workspace, async () => {
    // Cuts the file's name and the slash before it: `source.yaml` has 11 characters, so 12 go.
    const folder = ref.endsWith(`/${SOURCE_FILE}`) ? ref.slice(0, -SOURCE_FILE.length - 1) : ref
    const found = SOURCE_ID.test(ref)
      ? await folderOfId(workspace, ref)
      : await knownFolder(workspace, folder)
    if (!found) throw new SourceError(`No such Document: ${ref}`)
    // The Study is read from the path that was found, since a `ref` that is an id says nothing of
    // it.
    return sourceAt(workspace, await readStudy(workspace, studyOfPath(found)), found)
  })

/** Without looking at any other Document. */
async function knownFolder(workspace: ReadOnlyWorkspace, folder: string): Promise<string | null> {
  if (!SOURCE_PATH.test(folder)) return null
  // An unknown Study counts as an unknown Document, so the caller gets the one error of
  // `readSource` for both.
  const study = await findStudy(workspace, studyOfPath(folder)).catch(() => null)
  const folders = study ? await sourceFolders(workspace, study.path) : []
  // Gives the path as listed on disk, not as the caller spelled it, so later paths are built on
  // the real name.
  return folders.find((each) => sameText(each, folder)) ?? null
}

/** The first in the order of the Studies, should a copied folder carry the same id. */
async function folderOfId(workspace: ReadOnlyWorkspace, id: string): Promise<string | null> {
  const studies = await listStudies(workspace)
  const inStudies = await Promise.all(studies.map(({ path }) => sourceFolders(workspace, path)))
  const folders = inStudies.flat()
  // `Promise.all` keeps the order, so `metas[i]` belongs to `folders[i]`; the lookup below relies
  // on that.
  const metas = await Promise.all(folders.map((folder) => sourceMeta(workspace, folder)))
  // Without a match `findIndex` gives -1, and `folders[-1]` is undefined, hence null.
  return folders[metas.findIndex((meta) => meta.id === id)] ?? null
}

/** The Markdown that Notes anchor to; empty when there is none. */
export const readSourceMarkdown = (workspace: ReadOnlyWorkspace, folder: string): Promise<string> =>
  textOrEmpty(workspace, `${folder}/${SOURCE_TEXT}`)
