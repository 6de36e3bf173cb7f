import type { ReactNode } from 'react'
import { Empty, ErrorPanel } from './states'
import './list-page.css'
import { ViewPage } from './ViewPage'

interface ListPageProps {
  visible: boolean
  /** What is listed, for the message when it can't be. */
  what: string
  /** Why it can't be listed; null while all is well. */
  error: string | null
  /** Null until the first list is there. */
  list: {
    bar: ReactNode
    caption: string
    title: string
    facts?: string
    /** Each an `<ListRow>`. */
    rows: ReactNode
    /** Stands above the rows. */
    notices?: ReactNode
    /** Stands in place of the rows. */
    empty?: ReactNode
  } | null
  /** Widths of a row's cells, as a CSS grid takes them; the last is for what can be done with it. */
  columns: string
}

/** All that a Study holds of one kind, in rows whose cells line up. */
export function ListPage({ visible, what, error, list, columns }: ListPageProps) {
  if (error)
    return (
      <ViewPage visible={visible}>
        <ErrorPanel title={`Can't show these ${what}`} message={error} />
      </ViewPage>
    )
  if (!list) return <ViewPage visible={visible} />
  const { bar, caption, title, facts, notices, rows, empty } = list
  return (
    <ViewPage
      visible={visible}
      bar={bar}
      caption={caption}
      title={title}
      facts={facts}
      className="qm-list-page"
    >
      {notices}
      {empty || (
        <ul className="qm-list" style={{ gridTemplateColumns: columns }} aria-label={what}>
          {rows}
        </ul>
      )}
    </ViewPage>
  )
}

/** Nothing there yet: what belongs there, and how it gets there. */
export const EmptyList = ({ title, children }: { title: string; children: string }) => (
  <Empty title={title}>
    <p>{children}</p>
  </Empty>
)

/** The children are its cells; without `onOpen` it is nothing to press. */
export const ListRow = ({
  onOpen,
  title,
  action,
  children,
}: {
  onOpen?: () => void
  title?: string
  /** Takes the last cell's place. */
  action?: ReactNode
  children: ReactNode
}) => (
  <li>
    {onOpen ? (
      <button type="button" className="qm-list-cells" title={title} onClick={onOpen}>
        {children}
      </button>
    ) : (
      <div className="qm-list-cells" title={title}>
        {children}
      </div>
    )}
    {action}
  </li>
)
