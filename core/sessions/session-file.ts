import { basename } from '../base/text'
import { hundredths } from '../base/time'
import {
  asMapping,
  type Mapping,
  openYaml,
  printYaml,
  readMapping,
  setKey,
  topMap,
  writeYaml,
  type YamlDocument,
} from '../base/yaml'
import type { Workspace } from '../kernel/model/workspace'
import type { Parser } from '../kernel/parsed-files'
import { serially } from '../kernel/serially'
import { textOrEmpty } from '../records/files/read-text'
import { SessionError } from '../records/model/errors'
import type { RecordingProbe } from './model/import'
import {
  attributesOf,
  isSpeakerCount,
  SESSION_FILE,
  SESSION_ID,
  type SessionRecord,
} from './model/session'
import { type TranscriptFormat, transcriptFormatOf } from './model/transcript'

export const SESSION_HEADER = [
  '# One Session. `id` is stable: never change it. The recording is either `file`',
  '# (copied into this folder) or `path` (referenced where it is, outside the Workspace).',
  '# A Session imported from a text transcript has `transcript:` (the original file) instead.',
  '# `kind: stakeholder` marks a stakeholder interview: cited apart, never counted.',
  '# `attributes:` holds free labels about who took part (segment: SMB), for splitting counts.',
].join('\n')

/** What a `session.yaml` says of its recording. */
export interface RecordingEntry {
  /** In the Session's folder; or else `path`, absolute. */
  file: string | null
  path: string | null
  original: string
  kind: 'audio' | 'video'
  duration: number | null
  speakers: number | null
}

export interface SessionMeta {
  id: string
  /** Null when the folder's name serves. */
  name: string | null
  stakeholder: boolean
  recording: RecordingEntry | null
  transcript: {
    file: string
    original: string
    format: TranscriptFormat
    link: string | null
  } | null
  attributes: Record<string, string>
  imported?: string
  date: string | null
}

const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null)

function recordingEntry(value: unknown): RecordingEntry | null {
  const entry = asMapping(value)
  if (!entry) return null
  const file = textOf(entry.file) || null
  const path = file ? null : textOf(entry.path)
  if (!file && !path?.startsWith('/')) return null
  return {
    file,
    path,
    original: textOf(entry.original) ?? basename(file ?? path ?? ''),
    kind: entry.kind === 'audio' ? 'audio' : 'video',
    duration: typeof entry.duration === 'number' ? entry.duration : null,
    speakers: isSpeakerCount(entry.speakers) ? entry.speakers : null,
  }
}

function originOf(value: unknown): SessionMeta['transcript'] {
  const entry = asMapping(value)
  const file = textOf(entry?.file)
  if (!entry || !file || /[\\/]/.test(file)) return null
  const named = textOf(entry.format)
  const link = textOf(entry.link)
  return {
    file,
    original: textOf(entry.original) ?? file,
    format: (named && transcriptFormatOf(`x.${named}`)) || transcriptFormatOf(file) || 'txt',
    link: link && /^https:\/\/\S+$/i.test(link) ? link : null,
  }
}

/** The day it took place; without one, the day it was imported. */
function sessionDate(...values: unknown[]): string | null {
  for (const value of values) {
    const day = /^\d{4}-\d{2}-\d{2}/.exec(textOf(value) ?? '')
    if (day) return day[0]
  }
  return null
}

function parseSession(text: string): SessionMeta {
  const meta = readMapping(text)
  const id = textOf(meta.id)
  const name = textOf(meta.name)
  const imported = textOf(meta.imported)
  return {
    id: id && SESSION_ID.test(id) ? id : '',
    name: name?.trim() ? name : null,
    stakeholder: meta.kind === 'stakeholder',
    recording: recordingEntry(meta.recording),
    transcript: originOf(meta.transcript),
    attributes: attributesOf(meta.attributes),
    ...(imported === null ? {} : { imported }),
    date: sessionDate(meta.date, meta.imported),
  }
}

export const sessionParser: Parser<SessionMeta> = { name: 'session', parse: parseSession }

/**
 * Finding a Session means looking at the id of every other: parsing as many
 * files would take most of a second. An id that isn't written plainly, or
 * stands in a broken file, is for `sessionParser` to judge.
 */
export const idParser: Parser<string> = {
  name: 'session-id',
  parse: (text) => /^id:[ \t]+(S\d+)[ \t]*(?:#.*)?\r?$/m.exec(text)?.[1] ?? parseSession(text).id,
}

/** What a folder without a readable `session.yaml` says. */
export const NO_META: SessionMeta = parseSession('')

/** The text of a new Session's file; keys without a value are left out. */
export function newSessionFile(meta: Mapping): string {
  const given = Object.entries(meta).filter(([, value]) => value !== undefined)
  return writeYaml(Object.fromEntries(given), SESSION_HEADER, 0)
}

/** The `recording` of a new `session.yaml`. */
export const recordingMeta = (
  place: { file: string } | { path: string },
  { name, kind, duration }: Pick<RecordingProbe, 'name' | 'kind' | 'duration'>,
  speakers?: number | null,
): Record<string, unknown> => ({
  ...place,
  original: name,
  kind,
  ...(duration === null ? {} : { duration: hundredths(duration) }),
  ...(speakers ? { speakers } : {}),
})

type TopMap = NonNullable<ReturnType<typeof topMap>>

/**
 * Changes a `session.yaml` in place: its comments, key order and styles stay. `written` is what the
 * very text says that is written over: another program may have corrected it a moment ago.
 */
export const editMeta = (
  workspace: Workspace,
  session: Pick<SessionRecord, 'folder' | 'name'>,
  edit: (document: YamlDocument, meta: TopMap, written: Mapping) => void | Promise<void>,
): Promise<void> =>
  serially(workspace, async () => {
    const file = `${session.folder}/${SESSION_FILE}`
    const text = await textOrEmpty(workspace, file)
    const document = openYaml(text || newSessionFile({ name: session.name }))
    const meta = document && topMap(document)
    if (!document || !meta)
      throw new SessionError(
        `${file} is not valid YAML. Run \`quillmoor validate ${file}\` to see where.`,
      )
    await edit(document, meta, readMapping(text))
    await workspace.writeFile(file, printYaml(document, 0), { over: text })
  })

/** Adds what a `session.yaml` lacks. A name that is only the folder's was chosen by nobody. */
export const completeMeta = (
  workspace: Workspace,
  folder: string,
  meta: Mapping,
): Promise<void> => {
  const name = basename(folder)
  return editMeta(workspace, { folder, name }, (document, top, written) => {
    const given: Mapping = { ...written, name: written.name === name ? null : written.name }
    for (const [key, value] of Object.entries(meta))
      if (value !== undefined && (given[key] ?? null) === null) setKey(document, top, key, value)
  })
}
