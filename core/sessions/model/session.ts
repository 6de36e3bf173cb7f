import { isMapping } from '../../base/mapping'
import { inOneForm } from '../../base/text'
import type { JobState } from '../../kernel/model/jobs'
import type { View } from '../../kernel/model/navigation'
import type { TranscriptFormat } from './transcript'

/** A Study's folder of Sessions. */
export const SESSIONS = 'sessions'
export const SESSION_FILE = 'session.yaml'
export const SESSION_ID = /^S(\d+)$/

/** The most people a recording may be said to have. */
export const MAX_SPEAKERS = 20

/** One research conversation, as read from its folder. */
export interface SessionRecord {
  /** `S` and a number; empty when the folder has none. */
  id: string
  /** The id this folder carries although an earlier Session keeps it. */
  duplicateOf: string | null
  name: string
  folder: string
  study: { id: string; name: string; path: string }
  /** Free labels about who took part, for splitting counts. */
  attributes: Record<string, string>
  /** A stakeholder interview is cited apart and never counted. */
  stakeholder: boolean
  recording: RecordingState | null
  transcriptOrigin: TranscriptOrigin | null
  /** False when the transcript has only line positions. */
  timed: boolean
  /** ISO time; absent when the file doesn't say. */
  imported?: string
  /** `YYYY-MM-DD`. */
  date: string | null
  hasTranscript: boolean
  transcription: SessionJob
  /** Null unless speakers are being told apart, or that failed. */
  speakers: SessionJob | null
}

export interface RecordingState {
  /** Copied into the Session's folder, or left where it lies outside the Workspace. */
  mode: 'copy' | 'reference'
  /** Workspace path of a copy, absolute path of a reference. */
  path: string
  absolutePath: string
  /** The file's name when it was imported. */
  original: string
  kind: 'audio' | 'video'
  /** Seconds. */
  duration: number | null
  /** How many people speak. */
  speakers: number | null
  /** There is no file, or only the pointer that git LFS leaves. */
  missing: boolean
  /** Says that a link stands in its place, which nobody follows. */
  leadsOut?: string
  /** It exists, but not on this machine. */
  elsewhere: boolean
  /** The teammate whose commit added the Session. */
  owner: string | null
  /** Only a git LFS pointer is here, to be pulled. */
  lfs: boolean
  place: 'here' | 'cloud' | 'downloading'
  /** The share already on disk while it downloads. */
  progress: number | null
  /** Bytes; 0 when missing. */
  size: number
  /** Milliseconds since the epoch; 0 when missing. */
  writtenAt: number
  /** The team drive that holds it, when the Workspace lies in one too. */
  drive: string | null
  /** Why its disk space can't be freed now; null when it can. */
  freeUp: string | null
}

/** The text transcript that a Session was imported from. */
export interface TranscriptOrigin {
  /** Workspace path of the kept file. */
  path: string
  original: string
  format: TranscriptFormat
  /** Where the recording can be watched, when the transcript said so. */
  link: string | null
}

export interface SessionJob {
  state: JobState | 'none'
  jobId: string | null
  progress: number | null
  detail: string | null
  error: string | null
}

type Identity = Pick<SessionRecord, 'id' | 'folder' | 'duplicateOf'>

/** What views, links and commands call a Session: its id, or its folder when the id isn't its own. */
export const sessionRef = (session: Identity): string =>
  session.id && !session.duplicateOf ? session.id : session.folder

/**
 * What its page calls a Session when it writes. A Sync may give its number to a teammate's, and a rename
 * its Study another folder: the words go to the one in which they were typed.
 */
export const lastingRef = (session: Identity & Pick<SessionRecord, 'imported'>): string =>
  [sessionRef(session), session.imported].filter(Boolean).join(IMPORTED)

const IMPORTED = ' imported '

export function splitLastingRef(ref: string): { ref: string; imported?: string } {
  const at = ref.lastIndexOf(IMPORTED)
  return at < 0 ? { ref } : { ref: ref.slice(0, at), imported: ref.slice(at + IMPORTED.length) }
}

export const sessionView = (session: Identity & Pick<SessionRecord, 'name'>): View => ({
  id: 'research.session',
  ref: sessionRef(session),
  title: session.name,
})

/** Whether it enters the counts of "n of M sessions". */
export const countsAsSession = (
  session: Pick<SessionRecord, 'id' | 'stakeholder' | 'duplicateOf'>,
): boolean => session.id !== '' && !session.stakeholder && !session.duplicateOf

export const isSpeakerCount = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 1 && (value as number) <= MAX_SPEAKERS

/** Labels and values as trimmed texts; what isn't a text or a number, or is blank, is left out. */
export function attributesOf(value: unknown): Record<string, string> {
  if (!isMapping(value)) return {}
  const clean: [string, string][] = []
  for (const [label, given] of Object.entries(value)) {
    if (typeof given !== 'string' && typeof given !== 'number') continue
    const text = inOneForm(String(given)).trim()
    if (label.trim() && text) clean.push([inOneForm(label).trim(), text])
  }
  return Object.fromEntries(clean)
}
