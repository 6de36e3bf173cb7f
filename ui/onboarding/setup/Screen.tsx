import type { ReactNode } from 'react'
import { Button } from '../../kit/Button'

/** What a step shows: its content, what belongs beside it, and the way on at the foot. */
export const Screen = ({
  side,
  actions,
  children,
}: {
  side?: ReactNode
  actions: ReactNode
  children: ReactNode
}) => (
  <>
    <div className="qm-setup-content">{children}</div>
    {side && <aside className="qm-setup-side">{side}</aside>}
    <footer className="qm-setup-actions">{actions}</footer>
  </>
)

export const BackButton = ({ onPress }: { onPress(): void }) => (
  <Button kind="quiet" className="qm-apart" data-press-on onClick={onPress}>
    Back
  </Button>
)
