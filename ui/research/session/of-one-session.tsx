import { type ComponentType, useState } from 'react'
import type { ViewProps } from '../../kit/view'

export interface SessionViewProps extends ViewProps {
  /** The Session shown is gone, and another has its id. */
  onOther(): void
}

/** A page that begins anew for another Session: a Note would go to one, beside the words of the other. */
export const ofOneSession = (Page: ComponentType<SessionViewProps>) =>
  function OneSession(props: ViewProps) {
    const [others, setOthers] = useState(0)
    return <Page key={others} {...props} onOther={() => setOthers((last) => last + 1)} />
  }
