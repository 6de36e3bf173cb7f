/*
 * Turns the text of a `source.yaml` into checked fields. `sourceMeta` fetches a folder's file
 * through `parsedFile` with `parseSource` as its parser, and falls back to one shared empty
 * result. `parseSource` doesn't reject a file for a bad value: each field is checked alone and
 * gives way to a default, null or no key at all.
 */
import { type Mapping, readMapping } from '../../base/yaml'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { type Parser, parsedFile } from '../../kernel/parsed-files'
import { SOURCE_FORMATS } from '../../reading/model/formats'
import { textOf } from '../../records/files/record-fields'
import { CONFIDENCE, SOURCES } from '../../records/model/provenance'
import { documentKindOf } from '../model/document-kinds'
import { SOURCE_FILE, type SourceRecord } from '../model/source'

/**
 * Tells an id from a path in `readSource`, and decides here whether an id on file counts.
 */
export const SOURCE_ID = /^src-[0-9a-z]{10}$/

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
  title: string | null
  file: string | null
  original: string | null
}

export function parseSource(text: string): SourceMeta {
  const meta: Mapping = readMapping(text)
  const { id, file, format } = meta
  // Keeps a value that is in the list; any other leaves the key out, so spreading the result adds
  // nothing.
  const given = <Value extends string>(key: string, values: readonly Value[]) => {
    const value = values.find((each) => each === meta[key])
    return value === undefined ? {} : { [key]: value }
  }
  // Keys without usable text are left out, not set to null.
  const texts = (...keys: string[]) =>
    Object.fromEntries(
      keys.flatMap((key) => (textOf(meta[key]) === null ? [] : [[key, meta[key]]])),
    )
  // A `file` with a slash or backslash, such as `../a.pdf`, reads as null, so it names something
  // directly in the folder. An unknown format reads as `md`, and a missing date as the day of the
  // import.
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
 * Takes the day off a longer time: `2026-03-14T09:30:00Z` gives `2026-03-14`. Anything but a
 * string gives null.
 */
const dayOf = (value: unknown): string | null =>
  /^\d{4}-\d{2}-\d{2}/.exec(typeof value === 'string' ? value : '')?.[0] ?? null

const sourceParser: Parser<SourceMeta> = { name: 'source', parse: parseSource }
/**
 * Runs `parseSource` while the module loads, so `dayOf` has to be declared above this line.
 * Callers share this one object and must not change it.
 */
const NO_META = parseSource('')

export const sourceMeta = async (
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<SourceMeta> =>
  (await parsedFile(workspace, `${folder}/${SOURCE_FILE}`, sourceParser)) ?? NO_META
