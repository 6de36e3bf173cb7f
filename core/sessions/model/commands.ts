import type { LeftSession } from '../../sharing/model/left-recordings'
import type { FreeUpResult, RecordingTally } from './free-up'
import type { ImportInput, LooseFile, RecordingProbe } from './import'
import type { CopiedIn, LinkedRecordings } from './linked-recordings'
import type { SessionRecord } from './session'
import type { SegmentPlace, Transcript, TranscriptEdit } from './transcript'

/** Where transcription runs, and how much its first run downloads. */
export interface TranscriptionEngine {
  label: string
  /** `remote` uploads the recording. */
  locality: 'local' | 'remote'
  /** Null when nothing is missing. */
  downloadBytes: number | null
}

/** A Session's reference is its id, or its folder when the id isn't its own (`sessionRef`). */
export interface SessionCommands {
  listSessions(study: string): SessionRecord[]
  readSession(ref: string): SessionRecord
  renameSession(ref: string, name: string, from: string): SessionRecord
  setSessionAttributes(
    ref: string,
    attributes: Record<string, unknown>,
    from: Record<string, string>,
  ): SessionRecord
  setSessionStakeholder(ref: string, stakeholder: boolean): SessionRecord
  /** `YYYY-MM-DD`; an empty text or null removes it. */
  setSessionDate(ref: string, date: string | null): SessionRecord

  probeRecording(path: string): RecordingProbe
  importSession(input: ImportInput): SessionRecord
  looseFiles(study: string): LooseFile[]
  makeSession(path: string, name?: string): SessionRecord

  /** False when there is nothing to download. */
  downloadRecording(ref: string): boolean
  freeUpRecording(ref: string): void
  /** An empty reference and false clear the mark. */
  recordingPlaying(ref: string, on: boolean): void
  /** Null when the Workspace isn't in a team drive. */
  studyRecordings(study: string): RecordingTally | null
  /** How many downloads were started. */
  downloadAllRecordings(study: string): number
  freeUpAllRecordings(study: string): FreeUpResult
  linkedRecordings(): LinkedRecordings
  leftRecordings(): LeftSession[]
  deleteLeftRecordings(folders: string[]): void
  copyRecordingIn(ref: string): SessionRecord
  copyLinkedRecordingsIn(): CopiedIn

  /** The id of the job, new or already under way. */
  transcribeSession(ref: string): string
  addSpeakers(ref: string): string
  transcriptionEngine(): TranscriptionEngine | null

  /** Null when the Session has no transcript. */
  readTranscript(ref: string): Transcript | null
  editTranscript(ref: string, edit: TranscriptEdit): Transcript
  mergeSpeakers(ref: string, from: string | null, into: string | null): Transcript
  splitFromHere(ref: string, place: SegmentPlace, speaker?: string | null): Transcript
}
