import { Fragment, type ReactNode } from 'react'
import './states.css'
import { useMissingFiles } from './unread/page-context'

/** Never alone: a text beside it, or `title`, says the state in words. */
export const StateDot = ({
  state,
  title,
}: {
  state: 'off' | 'ok' | 'busy' | 'failed'
  title?: string
}) => <i className={`qm-state qm-state-${state}`} title={title} aria-hidden={!title} />

/** `share` from 0 to 1; null while nobody knows: then a part slides to and fro. */
export const Progress = ({ share, done = false }: { share: number | null; done?: boolean }) => (
  <div
    className={`qm-progress${done ? ' qm-progress-done' : ''}${share === null ? ' qm-progress-unknown' : ''}`}
  >
    <div style={{ width: `${(share ?? 0.3) * 100}%` }} />
  </div>
)

/** A bar across a view or pane: the text first, then what to do about it. */
export const Notice = ({
  tone = 'info',
  children,
}: {
  tone?: 'info' | 'warning' | 'danger'
  children: ReactNode
}) => (
  <div className={`qm-notice qm-notice-${tone}`} role={tone === 'danger' ? 'alert' : 'status'}>
    {children}
  </div>
)

/** Commands in a message stand between backticks, as in the command line's own texts. */
const withCode = (text: string) =>
  text.split('`').map((part, index) =>
    index % 2 === 1 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one fixed text
      <code key={index}>{part}</code>
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one fixed text
      <Fragment key={index}>{part}</Fragment>
    ),
  )

/** Stands where the content would be: what failed, and how to mend it. */
export const ErrorPanel = ({ title, message }: { title: string; message: string }) => (
  <div className="qm-error-panel" role="alert">
    <h3>{title}</h3>
    <p>{withCode(message)}</p>
  </div>
)

/**
 * An empty place says what belongs there; the children are the text and the next step. While a file
 * can't be read, nobody knows whether it is empty.
 */
export function Empty({ title, children }: { title?: string; children: ReactNode }) {
  const missing = useMissingFiles()
  if (missing.length > 0)
    return (
      <div className="qm-empty">
        <h2>This can't be read now</h2>
        <p>
          It may stand in{' '}
          {missing.map(({ path }, at) => (
            <Fragment key={path}>
              {at > 0 && ', '}
              <code>{path}</code>
            </Fragment>
          ))}
          . Above this page you see what is wrong there.
        </p>
      </div>
    )
  return (
    <div className="qm-empty">
      {title && <h2>{title}</h2>}
      {children}
    </div>
  )
}

export const Key = ({ children }: { children: string }) => <kbd className="qm-key">{children}</kbd>
