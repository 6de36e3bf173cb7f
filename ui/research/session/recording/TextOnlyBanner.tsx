/*
 * Draws a banner from a Session's transcript origin and timed flag, with a button to open the
 * linked page when the origin has a link. The button sends the Session's reference over the
 * bridge, not the link itself, and a failure goes to onError.
 */
import { type SessionRecord, sessionRef } from '../../../../core/sessions/model/session'
import { quillmoor } from '../../../bridge/quillmoor'
import { Button } from '../../../kit/Button'
import { Icon } from '../../../kit/icons/Icon'
import { linkHost } from './link-host'
import './recording.css'

/** Says why nothing plays on the page of a Session made from a text transcript. */
export function TextOnlyBanner({
  session,
  onError,
}: {
  session: SessionRecord
  onError(problem: unknown): void
}) {
  const { transcriptOrigin: origin, timed } = session
  // Without an origin the first fact is filtered out below, so the line begins with the one about
  // times.
  const facts = [
    origin && `Imported from ${origin.original}`,
    timed ? 'times from the file' : 'no times: lines in their order',
  ]
  return (
    <div className="qm-text-banner">
      <Icon name="file" size={16} />
      <div>
        <strong>Text transcript · no recording</strong>
        <p className="qm-quiet-text">
          {`${facts.filter(Boolean).join(' · ')}. Nothing plays; click a line to note it.`}
        </p>
      </div>
      {origin?.link && (
        <Button
          small
          title={origin.link}
          onClick={() => quillmoor.media.openRecordingLink(sessionRef(session)).catch(onError)}
        >
          Open in {linkHost(origin.link)}
        </Button>
      )}
    </div>
  )
}
