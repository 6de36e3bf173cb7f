import type { ReactNode } from 'react'
import { ErrorPanel } from './states'
import { ViewPage } from './ViewPage'

/** A view's page, once its data is read; until then, why it can't be. */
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
}) =>
  data ? (
    children(data, visible)
  ) : (
    <ViewPage visible={visible}>{error && <ErrorPanel title={title} message={error} />}</ViewPage>
  )
