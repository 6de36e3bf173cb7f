/*
 * Renders the top of a Session's page: a link to its study, its name, what is known of the
 * recording, and a warning when its folder is a copy of another Session. It reads the Session out
 * of the loaded data it is given and acts through callbacks: a changed place of the recording asks
 * for a reload, and buttons open a view or send a command. It keeps no state of its own, so what
 * it shows follows the data passed in.
 */
import { sessionRef } from '../../../core/sessions/model/session'
import { Button } from '../../kit/Button'
import { Notice } from '../../kit/states'
import type { ViewProps } from '../../kit/view'
import { StudyLink } from '../kit/StudyLink'
import { RecordingInfo } from './recording/RecordingInfo'
import { RecordingPlace } from './recording/RecordingPlace'
import { SessionDetails } from './SessionDetails'
import type { SessionData } from './use-session'

interface SessionHeaderProps
  extends Pick<ViewProps, 'target' | 'onOpenView' | 'onCommand' | 'onError'> {
  data: SessionData
  playing: boolean
}

/** Whose Session it is, and what is known about it. */
export function SessionHeader(props: SessionHeaderProps) {
  const { data, target, playing, onOpenView, onCommand, onError } = props
  // The record and its reload come from the same resource, so a reload after the recording's place
  // changed also refreshes the name and the duplicate warning.
  const { data: session, reload } = data.session
  // Until the Session is loaded nothing is rendered, so the code below can read its fields without
  // checks.
  if (!session) return null
  const { name, study, recording, duplicateOf, folder } = session
  return (
    <header className="qm-session-header">
      <p className="qm-quiet-text">
        Session · <StudyLink study={study} onOpenView={onOpenView} />
      </p>
      <div className="qm-session-title">
        <h1 className="qm-selectable">{name}</h1>
        {recording?.drive && !recording.missing && (
          <RecordingPlace
            recording={recording}
            target={target}
            playing={playing}
            onChanged={reload}
            onError={onError}
          />
        )}
        {data.offersSummary && (
          <Button
            small
            title="Session summary"
            onClick={() =>
              onOpenView({
                id: 'research.sessionSummary',
                ref: sessionRef(session),
                title: `${name} · Summary`,
              })
            }
          >
            Summary
          </Button>
        )}
        <RecordingInfo session={session} />
      </div>
      <SessionDetails session={session} onError={onError} />
      {duplicateOf && (
        <Notice tone="warning">
          <p>
            Duplicate of {duplicateOf}: this folder is a copy carrying the id another Session kept,
            so citing {duplicateOf} opens that one and this isn't counted. Give it a new id when
            it's a Session of its own; its Notes and summary keep what they cite.
          </p>
          <Button small onClick={() => onCommand('session.newId', folder)}>
            Give new id
          </Button>
        </Notice>
      )}
    </header>
  )
}
