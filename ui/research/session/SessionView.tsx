import { ErrorPanel } from '../../kit/states'
import type { ViewProps } from '../../kit/view'
import { SessionPage } from './SessionPage'
import { useSession } from './use-session'

/** One Session: its recording, its transcript and the Notes on them. */
export function SessionView(props: ViewProps) {
  const data = useSession(props.target)
  const { data: session, error } = data.session
  if (session) return <SessionPage {...props} data={data} session={session} />
  return (
    <section className="qm-view" hidden={!props.visible}>
      {error && (
        <div className="qm-view-text">
          <ErrorPanel title="Can't show this Session" message={error} />
        </div>
      )}
    </section>
  )
}
