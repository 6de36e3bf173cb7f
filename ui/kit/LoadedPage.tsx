import type { ReactNode } from 'react'
import { ErrorPanel } from './states'
import { ViewPage } from './ViewPage'

/**
 * A view's page, once its data is read. While a reload fails, the reason stands in its place;
 * the page itself is only hidden, with all that is typed, run or chosen in it.
 */
export const LoadedPage = <T,>({
  data,
  error,
  title,
  visible,
  children,
}: {
  data: T | null
  error: string | null
  /** Says what can't be shown. */
  title: string
  visible: boolean
  children(data: T, visible: boolean): ReactNode
}) => (
  <>
    {(error || !data) && (
      <ViewPage visible={visible}>{error && <ErrorPanel title={title} message={error} />}</ViewPage>
    )}
    {data && children(data, visible && !error)}
  </>
)
