import { lastingRef } from '../../../core/sessions/model/session'
import { ErrorPanel } from '../../kit/states'
import { useTabTitle } from '../../kit/use-tab-title'
import { ofOneSession } from './of-one-session'
import { SessionPage } from './SessionPage'
import { useSession } from './use-session'

/** One Session: its recording, its transcript and the Notes on them. */
export const SessionView = ofOneSession((props) => {
  const data = useSession(props)
  const { data: session, error } = data.session
  useTabTitle(props, session?.name)
  // What is written goes to the Session shown, whichever its id means by then, and wherever it lies.
  if (session)
    return <SessionPage {...props} target={lastingRef(session)} data={data} session={session} />
  return (
    <section className="qm-view" hidden={!props.visible}>
      {error && (
        <div className="qm-view-text">
          <ErrorPanel title="Can't show this Session" message={error} />
        </div>
      )}
    </section>
  )
})
