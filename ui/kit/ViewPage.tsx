import { type ReactNode, useId } from 'react'
import { usePageFocus } from './use-page-focus'
import { useScrollOf } from './use-scroll-of'
import './view-page.css'

interface ViewPageProps {
  visible: boolean
  /** An `ActionBar`. */
  bar?: ReactNode
  /** What kind of thing this is. */
  caption?: ReactNode
  title?: ReactNode
  /** One line of facts. */
  facts?: ReactNode
  /** Stands right, behind a hairline. */
  side?: ReactNode
  className?: string
  /** Which of several things it shows: each is there again where it was being read. */
  part?: string
  children?: ReactNode
}

/** The layout of a view that reads from top to bottom. */
export function ViewPage({
  visible,
  bar,
  caption,
  title,
  facts,
  side,
  className = '',
  part = '',
  children,
}: ViewPageProps) {
  const heading = useId()
  const scroller = usePageFocus<HTMLElement>(visible)
  useScrollOf(part, scroller)
  return (
    <section className={`qm-view ${className}`.trim()} hidden={!visible}>
      {bar}
      <div className="qm-view-columns">
        {/* Without a name it would be read out with all that is in it. */}
        <section
          ref={scroller}
          className="qm-view-scroll"
          // Tab would pass a page that is still being read, and end in the terminal, which keeps it.
          tabIndex={children ? -1 : 0}
          {...(title ? { 'aria-labelledby': heading } : { 'aria-label': 'Page' })}
        >
          <div className="qm-view-text">
            {(caption || title || facts) && (
              <header className="qm-view-header">
                {caption && <p className="qm-quiet-text">{caption}</p>}
                {title && <h1 id={heading}>{title}</h1>}
                {facts && <p className="qm-quiet-text">{facts}</p>}
              </header>
            )}
            {children}
          </div>
        </section>
        {side && <aside className="qm-view-side">{side}</aside>}
      </div>
    </section>
  )
}

/** A group of content under its own heading, with the group's buttons beside it. */
export const ViewSection = ({
  label,
  actions,
  id,
  children,
}: {
  label: string
  actions?: ReactNode
  id?: string
  children: ReactNode
}) => (
  <section className="qm-view-section" aria-label={label} id={id}>
    <header>
      <h2>{label}</h2>
      {actions}
    </header>
    {children}
  </section>
)
