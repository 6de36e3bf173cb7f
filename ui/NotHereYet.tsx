import { Empty } from './kit/states'
import { ViewPage } from './kit/ViewPage'
import type { ViewProps } from './kit/view'

/** Stands in for a view that is still being built. */
export const NotHereYet = ({ visible }: ViewProps) => (
  <ViewPage visible={visible}>
    <Empty title="Not here yet">
      <p>This page is still being built. Its files are under Files and can be edited there.</p>
    </Empty>
  </ViewPage>
)
