/*
 * Reads Documents from a workspace, from the text of `source.yaml` up to the full record.
 * `parseSource` checks each field by itself, `sourceMeta` gets its result for a folder, and
 * `sourceAt` adds what the folder and its Study tell. `listSources` does this for the folders of
 * one Study; `readSource` first resolves a folder path or an id to one folder. Both run in a
 * `readPass`, so a Study's folder listing is shared between the steps of one call.
 */
import { basename, compareTitles, sameText } from '../../base/text'
import { type Mapping, readMapping } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile, readPass, sharedInPass } from '../../kernel/parsed-files'
import { SOURCE_FORMATS } from '../../reading/model/formats'
import { textOrEmpty } from '../../records/files/read-text'
import { textOf } from '../../records/files/record-fields'
import { subfolders } from '../../records/files/subfolders'
import { SourceError } from '../../records/model/errors'
import { pathForm, studyOfPath } from '../../records/model/paths'
import { CONFIDENCE, SOURCES } from '../../records/model/provenance'
import type { StudyName } from '../../records/model/records'
import { findStudy, listStudies, readStudy } from '../../records/studies/list-studies'
import { documentKindOf } from '../model/document-kinds'
import { SOURCE_AREA, SOURCE_FILE, SOURCE_TEXT, type SourceRecord } from '../model/source'

/**
 * Ten digits or lowercase letters behind `src-`. `readSource` takes a `ref` of this form for an id
 * and any other for a path.
 */
export const SOURCE_ID = /^src-[0-9a-z]{10}$/
const SOURCE_PATH = pathForm(`studies/*/${SOURCE_AREA}/*`)

/** What a `source.yaml` says. Missing, broken or odd files read as empty. */
interface SourceMeta
  extends Pick<
    SourceRecord,
    | 'id'
    | 'kind'
    | 'format'
    | 'stakeholder'
    | 'date'
    | 'imported'
    | 'source'
    | 'confidence'
    | 'author'
    | 'skill'
    | 'rationale'
  > {
  /**
   * Null where the file gives no usable text; `sourceAt` then puts the folder's name in its place.
   */
  title: string | null
  /**
   * A bare name within the Document's folder, never a path with separators.
   */
  file: string | null
  original: string | null
}

/**
 * Doesn't refuse a file for an odd value: each field is judged alone, so one bad key doesn't cost
 * the others.
 */
function parseSource(text: string): SourceMeta {
  const meta: Mapping = readMapping(text)
  const { id, file, format } = meta
  // For keys with a fixed set of values. An unlisted value yields an empty object, and the key is
  // then absent from the result.
  const given = <Value extends string>(key: string, values: readonly Value[]) => {
    const value = values.find((each) => each === meta[key])
    return value === undefined ? {} : { [key]: value }
  }
  // The same for free text: `author` without usable text is absent, not null.
  const texts = (...keys: string[]) =>
    Object.fromEntries(
      keys.flatMap((key) => (textOf(meta[key]) === null ? [] : [[key, meta[key]]])),
    )
  // An id of the wrong form becomes empty and so can't match in `folderOfId`. `docs/a.pdf` as
  // `file` becomes null because of its slash. The date falls back to the day of `imported`.
  return {
    id: typeof id === 'string' && SOURCE_ID.test(id) ? id : '',
    title: textOf(meta.title),
    kind: documentKindOf(meta.kind),
    file: typeof file === 'string' && file && !/[\\/]/.test(file) ? file : null,
    original: textOf(meta.original),
    format: SOURCE_FORMATS.find((each) => each === format) ?? 'md',
    stakeholder: textOf(meta.stakeholder),
    date: dayOf(meta.date) ?? dayOf(meta.imported),
    ...texts('imported', 'author', 'skill', 'rationale'),
    ...given('source', SOURCES),
    ...given('confidence', CONFIDENCE),
  }
}

/**
 * Reads the first ten characters when they look like a day: `2026-03-14T09:30:00Z` gives
 * `2026-03-14`, while `March 2026` gives null.
 */
const dayOf = (value: unknown): string | null =>
  /^\d{4}-\d{2}-\d{2}/.exec(typeof value === 'string' ? value : '')?.[0] ?? null

const sourceParser: Parser<SourceMeta> = { name: 'source', parse: parseSource }
/**
 * Evaluated at load time and dependent on `dayOf`, a `const`, which therefore has to stand above.
 * The object is shared by all folders without a parsed file, so it is to be read, not changed.
 */
const NO_META = parseSource('')

const sourceMeta = async (workspace: ReadOnlyWorkspace, folder: string): Promise<SourceMeta> =>
  (await parsedFile(workspace, `${folder}/${SOURCE_FILE}`, sourceParser)) ?? NO_META

/**
 * Listing and lookup in the same pass ask for the same Study under the same key and share one
 * listing.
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
  const { title, file, original, ...meta } = await sourceMeta(workspace, folder)
  // Null when the meta names no file, which makes `original` null below without asking the disk.
  const path = file && `${folder}/${file}`
  // The spread comes first, so that the title, with its fallback, is added to the meta's fields. A
  // named file that is gone is still reported, with `missing: true`, so the record keeps its name.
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
    // Folders are read side by side; should one reading reject, the whole listing does.
    const sources = await Promise.all(folders.map((folder) => sourceAt(workspace, study, folder)))
    return sources.sort((a, b) => compareTitles(a.title, b.title))
  })

/** By its folder, its `source.yaml` or its id. */
export const readSource = (workspace: ReadOnlyWorkspace, ref: string): Promise<SourceRecord> =>
  readPass(workspace, async () => {
    const folder = ref.endsWith(`/${SOURCE_FILE}`) ? ref.slice(0, -SOURCE_FILE.length - 1) : ref
    // The form of the `ref` decides alone: an id that isn't found is not tried as a path.
    const found = SOURCE_ID.test(ref)
      ? await folderOfId(workspace, ref)
      : await knownFolder(workspace, folder)
    if (!found) throw new SourceError(`No such Document: ${ref}`)
    return sourceAt(workspace, await readStudy(workspace, studyOfPath(found)), found)
  })

/** Without looking at any other Document. */
async function knownFolder(workspace: ReadOnlyWorkspace, folder: string): Promise<string | null> {
  // A path of another form is turned down before any Study is looked up.
  if (!SOURCE_PATH.test(folder)) return null
  // A failed Study lookup becomes null, so that `readSource` reports the missing Document under
  // the `ref` it was given.
  const study = await findStudy(workspace, studyOfPath(folder)).catch(() => null)
  const folders = study ? await sourceFolders(workspace, study.path) : []
  // Returns the listed spelling of the folder, which the record's paths are then built from.
  return folders.find((each) => sameText(each, folder)) ?? null
}

/** The first in the order of the Studies, should a copied folder carry the same id. */
async function folderOfId(workspace: ReadOnlyWorkspace, id: string): Promise<string | null> {
  const studies = await listStudies(workspace)
  const inStudies = await Promise.all(studies.map(({ path }) => sourceFolders(workspace, path)))
  const folders = inStudies.flat()
  // The results stand in the order of `folders`, whichever file is read first, so an index in one
  // is valid in the other.
  const metas = await Promise.all(folders.map((folder) => sourceMeta(workspace, folder)))
  // No match gives index -1, which reads as undefined and becomes null.
  return folders[metas.findIndex((meta) => meta.id === id)] ?? null
}

/** The Markdown that Notes anchor to; empty when there is none. */
export const readSourceMarkdown = (workspace: ReadOnlyWorkspace, folder: string): Promise<string> =>
  textOrEmpty(workspace, `${folder}/${SOURCE_TEXT}`)
