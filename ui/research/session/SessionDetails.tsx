/*
 * Shows a Session's kind, participant details, date, source and duration, and sends an edit of the
 * first three as a command of its own. No edit is kept here: the fields draw from the `session`
 * prop, so a change shows once a new record comes in. Failures go to `onError`. The participant
 * details alone wait for an answer, because their form stays open when a change is refused.
 */
import { formatDuration } from '../../../core/base/time'
import { studyRef } from '../../../core/records/model/records'
import {
  type RecordingState,
  type SessionRecord,
  sessionRef,
} from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'
import { DateField } from '../../kit/DateField'
import { PlainSelect } from '../../kit/PlainSelect'
import { succeeds } from '../../kit/succeeds'
import { ParticipantDetails } from './ParticipantDetails'
import { CopyIn } from './recording/CopyIn'
import './session-details.css'

type Attributes = SessionRecord['attributes']

/** What is known about a Session, each part to be changed where it stands. */
export function SessionDetails({
  session,
  onError,
}: {
  session: SessionRecord
  onError(problem: unknown): void
}) {
  // `imported` is compared with `date` for the date field: the date counts as imported only while
  // `imported` begins with it. With no date, or after a change to another day, it doesn't.
  const { stakeholder, date, imported, recording } = session
  const ref = sessionRef(session)
  // The page follows the change that each of these makes.
  const send = (work: Promise<unknown>) => work.catch(onError)
  // Answers true or false and doesn't reject, as `ParticipantDetails` awaits it without a catch of
  // its own. `from` goes along so that the command can tell what the editor had seen.
  const setAttributes = (next: Attributes, from: Attributes) =>
    succeeds(quillmoor.run('research', 'setSessionAttributes', ref, next, from), onError).catch(
      () => {
        // Adding it again works as a second try because the form has by then taken the current
        // attributes as its new start.
        onError('Somebody else filled in this detail meanwhile. Add it again to use yours.')
        return false
      },
    )
  return (
    <dl className="qm-details">
      <div>
        <dt>Kind</dt>
        <dd>
          <PlainSelect
            aria-label="Kind of Session"
            title="A stakeholder interview can be cited by a Finding, apart from the research Sessions, but never adds to its count"
            value={stakeholder ? 'stakeholder' : 'research'}
            onChange={({ target: { value } }) =>
              send(quillmoor.run('research', 'setSessionStakeholder', ref, value === 'stakeholder'))
            }
          >
            <option value="research">Research session</option>
            <option value="stakeholder">Stakeholder interview</option>
          </PlainSelect>
        </dd>
      </div>
      <ParticipantDetails
        attributes={session.attributes}
        study={studyRef(session.study)}
        onChange={setAttributes}
      />
      <div>
        <dt>Date</dt>
        <dd>
          <DateField
            value={date}
            imported={date !== null && imported?.startsWith(date) === true}
            onChange={(day) => send(quillmoor.run('research', 'setSessionDate', ref, day))}
          />
        </dd>
      </div>
      <div>
        <dt>Source</dt>
        <dd className={recording?.missing ? 'qm-missing' : undefined}>
          <Source session={session} />
          {recording?.mode === 'reference' && !recording.missing && (
            <CopyIn session={session} onError={onError} />
          )}
        </dd>
      </div>
      {recording && (
        <div>
          <dt>Duration</dt>
          <dd>{formatDuration(recording.duration) || 'Unknown'}</dd>
        </div>
      )}
    </dl>
  )
}

/**
 * Three cases: neither recording nor transcript file, a transcript file alone, or a recording. A
 * recording wins when both are there, so the transcript's origin is then not shown.
 */
function Source({ session: { recording, transcriptOrigin: origin } }: { session: SessionRecord }) {
  if (!recording && !origin) return <span className="qm-quiet-text">No recording</span>
  if (!recording) {
    return (
      <span title={origin?.path}>
        <bdi>{origin?.original}</bdi> <span className="qm-quiet-text">· Text transcript</span>
      </span>
    )
  }
  // A copied recording has `path` as its tooltip and a linked one `absolutePath`.
  const { original, path, absolutePath, mode, kind, missing, place } = recording
  // What is nothing special gives way first when the line gets long.
  const plain = mode === 'copy' && !missing && place === 'here'
  // Reads, for example, `Audio, copied in`; any kind other than audio is called Video.
  const where = `${kind === 'audio' ? 'Audio' : 'Video'}, ${placeOf(recording)}`
  return (
    <span title={mode === 'copy' ? path : absolutePath}>
      <bdi>{original}</bdi>
      <span className={`qm-quiet-text${plain ? ' qm-details-plain' : ''}`}> · {where}</span>
    </span>
  )
}

/**
 * The first match wins, so the order matters. A recording that is both `elsewhere` and `missing`
 * is said to be on another Mac, which tells more than `missing` would. Whether it was copied or
 * linked is told only if nothing before it applies: a copy whose place is the cloud reads `in the
 * cloud`.
 */
function placeOf({ lfs, elsewhere, owner, missing, place, mode }: RecordingState): string {
  if (lfs) return 'in git LFS, not downloaded'
  if (elsewhere) return owner ? `on ${owner}'s Mac` : 'on another Mac'
  if (missing) return 'missing'
  if (place === 'cloud') return 'in the cloud'
  if (place === 'downloading') return 'downloading from the drive'
  return mode === 'copy' ? 'copied in' : 'linked from this Mac'
}
