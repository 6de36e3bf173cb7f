import type { ReactNode } from 'react'
import './selection-bar.css'

/** Above what scrolls around the words, which would cut it off. */
const float = (bar: HTMLElement | null) => bar?.showPopover()

/** About half its width: over words at the side, it stays over the text. */
const HALF_PX = 124

/**
 * What can be done with the words just selected. `top` and `left` are the
 * middle of their upper edge, within the scrolled content around the bar.
 */
export const SelectionBar = ({
  top,
  left,
  children,
}: {
  top: number
  left: number
  children: ReactNode
}) => (
  <div
    className="qm-selection-place"
    style={{ top, left: `clamp(${HALF_PX}px, ${left}px, 100% - ${HALF_PX}px)` }}
  >
    <div
      ref={float}
      popover="manual"
      className="qm-selection-bar"
      role="toolbar"
      aria-label="Selected words"
      // A press here must not take the selection away.
      onMouseDown={(event) => event.preventDefault()}
    >
      {children}
    </div>
  </div>
)
