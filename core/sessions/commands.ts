/*
 * Gathers the operations on sessions into one table typed by `SessionCommands`, where each
 * property name is the name of a command. Most entries are the imported functions themselves.
 * Three are small adapters: one turns a session ref into the folder that its function wants, and
 * two wrap their arguments into an edit object for `editTranscript`.
 */
import type { CommandsOf } from '../kernel/model/module'
import { importSession } from './import/import-recording'
import { looseFiles } from './import/loose-files'
import { makeSession } from './import/make-session'
import { probeRecording } from './import/probe-recording'
import { listSessions, readSession } from './list-sessions'
import type { SessionCommands } from './model/commands'
import { copyLinkedRecordingsIn, copyRecordingIn, linkedRecordings } from './recording/copy-in'
import { deleteLeftRecordings, leftRecordings } from './recording/left-recordings'
import {
  downloadAllRecordings,
  downloadRecording,
  freeUpAllRecordings,
  freeUpRecording,
  recordingPlaying,
  studyRecordings,
} from './recording/recording-place'
import {
  renameSession,
  setSessionAttributes,
  setSessionDate,
  setSessionStakeholder,
} from './session-details'
import { editTranscript } from './transcript/edit-transcript'
import { readTranscript } from './transcript/transcript-file'
import {
  addSpeakers,
  transcribeSession,
  transcriptionEngine,
} from './transcription/transcription-jobs'

export const sessionCommands: CommandsOf<SessionCommands> = {
  listSessions,
  readSession,
  renameSession,
  setSessionAttributes,
  setSessionStakeholder,
  setSessionDate,

  probeRecording,
  importSession,
  looseFiles,
  makeSession,

  downloadRecording,
  freeUpRecording,
  recordingPlaying,
  studyRecordings,
  downloadAllRecordings,
  freeUpAllRecordings,
  linkedRecordings,
  copyRecordingIn,
  copyLinkedRecordingsIn,
  leftRecordings,
  deleteLeftRecordings,

  transcribeSession,
  addSpeakers,
  transcriptionEngine,

  // The reader works on a folder, so the ref is resolved through `readSession` first, and a ref
  // that fails there rejects before the transcript is looked for. The inner call is the imported
  // function, not this property.
  readTranscript: async (workspace, ref) =>
    readTranscript(workspace, (await readSession(workspace, ref)).folder),
  editTranscript,
  mergeSpeakers: (workspace, ref, from, into) =>
    editTranscript(workspace, ref, { kind: 'mergeSpeakers', from, into }),
  // `speaker` follows the spread, so it wins over a field of that name in `place`.
  splitFromHere: (workspace, ref, place, speaker) =>
    editTranscript(workspace, ref, { kind: 'splitSpeaker', ...place, speaker }),
}
