import type { CommandsOf } from '../kernel/model/module'
import { copyLinkedRecordingsIn, copyRecordingIn, linkedRecordings } from './copy-in'
import { editTranscript } from './edit-transcript'
import { importSession } from './import-recording'
import { looseFiles } from './loose-files'
import { makeSession } from './make-session'
import type { SessionCommands } from './model/commands'
import { probeRecording } from './probe-recording'
import {
  downloadAllRecordings,
  downloadRecording,
  freeUpAllRecordings,
  freeUpRecording,
  recordingPlaying,
  studyRecordings,
} from './recording-place'
import {
  giveNewId,
  setSessionAttributes,
  setSessionDate,
  setSessionStakeholder,
} from './session-details'
import { listSessions, readSession } from './session-records'
import { readTranscript } from './transcript-file'
import { addSpeakers, transcribeSession, transcriptionEngine } from './transcription-jobs'

export const sessionCommands: CommandsOf<SessionCommands> = {
  listSessions,
  readSession,
  giveNewId,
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

  transcribeSession,
  addSpeakers,
  transcriptionEngine,

  readTranscript: async (workspace, ref) =>
    readTranscript(workspace, (await readSession(workspace, ref)).folder),
  editTranscript,
  mergeSpeakers: (workspace, ref, from, into) =>
    editTranscript(workspace, ref, { kind: 'mergeSpeakers', from, into }),
  splitFromHere: (workspace, ref, place, speaker) =>
    editTranscript(workspace, ref, { kind: 'splitSpeaker', ...place, speaker }),
}
