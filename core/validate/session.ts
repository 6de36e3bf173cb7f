/*
 * Checks a Session's session.yaml and reports each problem at the key it concerns. `checkedRecord`
 * gives the record together with a place to report at, or nothing, and then the check ends. That
 * pair goes through the id, name, kind and attributes in turn, and a null `recording` decides
 * whether the transcript's origin or the recording is looked at last. Helpers report and return
 * instead of throwing, so one wrong field doesn't hide the problems of the next.
 */
import { asMapping, isMapping, type Mapping } from '../base/mapping'
import { dirname } from '../base/text'
import type { FileCheck, Validator } from '../kernel/model/module'
import { parsedFile } from '../kernel/parsed-files'
import { textOf } from '../records/files/record-fields'
import { duplicateSessions } from '../sessions/list-sessions'
import { isSpeakerCount, MAX_SPEAKERS, SESSION_ID } from '../sessions/model/session'
import { recordingOf } from '../sessions/recording/recording-state'
import { sessionParser } from '../sessions/session-file'
import type { CheckedPlace } from './checked-place'
import { keeperOf } from './lookups'
import {
  asJson,
  type Checked,
  checkChoice,
  checkedRecord,
  isFileName,
  isFilled,
  liesAt,
} from './record'

export const sessionFile: Validator = {
  id: 'research.session',
  matches: liesAt('studies/*/sessions/*/session.yaml'),
  async check(file) {
    const session = checkedRecord(
      file,
      'session.yaml must be a mapping with id, name and recording.',
    )
    if (!session) return
    const { record, place } = session
    await checkId(file, session)
    if (!textOf(record.name))
      place.error(
        'name',
        'name must be a non-empty text.',
        'Set `name:` to the Session name shown in the app.',
      )
    checkChoice(
      session,
      'kind',
      ['stakeholder', null],
      'kind is `stakeholder` for a stakeholder interview, or left out for a research Session.',
      'A stakeholder Session is cited apart and never adds to a session count.',
    )
    checkAttributes(session)
    // A missing `recording` and one without a value count the same here. Anything else, even an
    // empty text, goes to `checkRecording`, which asks for a mapping.
    if (record.recording == null) await checkTranscriptOrigin(file, session)
    else await checkRecording(file, session)
  },
}

/**
 * The form comes first: an id that isn't of the right form ends the check, so uniqueness is asked
 * for well-formed ids alone.
 */
async function checkId(file: FileCheck, { record, place }: Checked): Promise<void> {
  const { id } = record
  if (typeof id !== 'string' || !SESSION_ID.test(id)) {
    place.error(
      'id',
      `Session id ${asJson(id)} must be S followed by digits, e.g. S07.`,
      'Never change an existing id; the app assigns ids on import.',
    )
    return
  }
  // Duplicates are looked up by Session folder, not by id. When this folder isn't among them,
  // `keeper` is false and `keeperOf` isn't asked at all. The error goes to the later copy and
  // names the Session that keeps the id.
  const duplicates = await duplicateSessions(file.ws)
  const keeper = duplicates.has(dirname(file.path)) && (await keeperOf(file.ws, id, duplicates))
  if (keeper)
    place.error(
      'id',
      `Session id ${id} is also used by ${keeper}, imported first, which keeps it.`,
      'Session ids are unique across the Workspace: give this copy the next free id (Give new id in its Session view).',
    )
}

/**
 * Attributes are optional, so a missing or null value passes without a word.
 */
function checkAttributes({ record, place }: Checked): void {
  const { attributes } = record
  if (attributes == null) return
  if (!isMapping(attributes)) {
    place.error(
      'attributes',
      'attributes must be a mapping, e.g. `segment: SMB`.',
      'Write one `name: value` line per attribute, indented under `attributes:`.',
    )
    return
  }
  // Reports through `at` land below `attributes`, so the keys passed on are the attribute names
  // themselves.
  const at = place.at('attributes')
  // Runs apart from the check of values, so one key can fail both: `email` holding a list is
  // reported as personal data and as not being a single value.
  checkPersonalData(attributes, at)
  // Booleans, null, lists and nested mappings are refused; an empty text passes.
  for (const [key, value] of Object.entries(attributes))
    if (typeof value !== 'string' && typeof value !== 'number')
      at.error(key, `attribute ${key} must be a single text or number value.`)
}

/** A Session imported from a text transcript has no recording, but the transcript's file. */
async function checkTranscriptOrigin(file: FileCheck, { record, place }: Checked): Promise<void> {
  // With neither a recording nor a transcript the Session gets a warning, not an error, and there
  // is no file left to look for.
  if (record.transcript == null) {
    file.warning('This Session has no recording.', {
      fix: 'Import the recording in the app (drag it onto the Study).',
    })
    return
  }
  const folder = dirname(file.path)
  // A `transcript` that is a plain text has no `file` to read, so it ends in the same error as a
  // mapping that lacks one.
  const original = asMapping(record.transcript)?.file
  // The order matters: the value must be there and be a bare file name before it is joined to the
  // folder, so `exists` isn't asked about anything else. A file that is gone is just a warning,
  // because the Session works from transcript.yaml.
  if (!isFilled(original))
    place.error('transcript', 'transcript needs `file`: the original transcript in this folder.')
  else if (!isFileName(original))
    place.error(
      ['transcript', 'file'],
      'transcript.file must be a file name in the Session folder.',
    )
  else if (!(await file.ws.exists(`${folder}/${original}`)))
    place.warning(
      ['transcript', 'file'],
      `The original transcript ${original} is not in ${folder}.`,
      'The Session still works from transcript.yaml; put the file back to keep where it came from.',
    )
}

/**
 * `file` goes before `path`: when both are filled, `path` isn't looked at. Duration, kind and
 * speakers are checked whichever of the two is given, and even when neither is.
 */
async function checkRecording(file: FileCheck, session: Checked): Promise<void> {
  const recording = asMapping(session.record.recording)
  if (!recording) {
    session.place.error('recording', 'recording must be a mapping with `file` or `path`.')
    return
  }
  const place = session.place.at('recording')
  const { file: name, path, duration } = recording
  if (isFilled(name)) {
    if (!isFileName(name))
      place.error('file', 'recording.file must be a file name in the Session folder.')
    else if (!(await file.ws.exists(`${dirname(file.path)}/${name}`)))
      await tellOfMissing(file, name, place)
  } else if (isFilled(path)) {
    // Takes `/talks/ana.mp4`, `C:\ana.mp4` and `c:/ana.mp4`, but not `ana.mp4` or `C:ana.mp4`.
    // Just the form is tested; whether a file is there isn't asked.
    if (!/^(?:\/|[a-z]:[\\/])/i.test(path))
      place.error('path', 'recording.path must be an absolute path.')
  } else {
    session.place.error(
      'recording',
      'recording needs `file` (copied into this folder) or `path` (referenced in place).',
    )
  }
  // The condition is negated as a whole so that NaN fails too, as `NaN >= 0` is false. Zero
  // passes, and null is an error because undefined alone counts as left out.
  if (duration !== undefined && !(typeof duration === 'number' && duration >= 0))
    place.error('duration', 'recording.duration must be a number of seconds.')
  // Pairs the nested mapping with its own place, so `checkChoice` reads the recording's `kind` and
  // not the Session's.
  const checked = { record: recording, place }
  checkChoice(checked, 'kind', ['video', 'audio'], 'recording.kind must be video or audio.')
  if (recording.speakers != null && !isSpeakerCount(recording.speakers))
    place.error(
      'speakers',
      `recording.speakers must be how many people speak in it, a whole number from 1 to ${MAX_SPEAKERS}.`,
      'Correct the number, or remove the line to let transcription tell by the voices.',
    )
}

/** In a team that shares through git, recordings stay with whoever imported them: no mistake. */
async function tellOfMissing(file: FileCheck, name: string, place: CheckedPlace): Promise<void> {
  const folder = dirname(file.path)
  const message = `The recording ${name} is not in ${folder}.`
  // `recordingOf` works on the recording as `sessionParser` gives it, not on the raw mapping the
  // other checks use, so the file is asked for again in that form.
  const meta = await parsedFile(file.ws, file.path, sessionParser)
  const state = await recordingOf(file.ws, folder, meta?.recording ?? null)
  // The same missing file is a warning when it is known to be elsewhere and an error otherwise.
  // With the owner Ana the advice reads "It is on Ana's Mac", without an owner "It is on another
  // Mac".
  if (state?.elsewhere)
    place.warning(
      'file',
      message,
      `It is on ${state.owner ? `${state.owner}'s` : 'another'} Mac. Leave this line as it is.`,
    )
  else place.error('file', message, 'Put the file back, or re-import the recording.')
}

/**
 * Anchored at both ends, so the whole key has to match, in any case: `First_Name`, `lastname` and
 * `e-mail` do, `company_name` and `emails` don't.
 */
const PERSONAL =
  /^(?:name|(?:full|first|last)_?name|surname|e-?mail|email_address|phone(?:_number)?|mobile|address|contact)$/i

/** Keys that say who took part. */
function checkPersonalData(labels: Mapping, place: CheckedPlace): void {
  // Judges by the key alone and doesn't read the value, so a forbidden key is reported even when
  // it is empty.
  for (const key of Object.keys(labels)) {
    if (!PERSONAL.test(key)) continue
    place.error(
      key,
      `\`${key}\` puts personal data into the Workspace, which is never allowed.`,
      `Remove the \`${key}\` field. Describe who took part with labels such as segment or role, never who they are.`,
    )
  }
}
