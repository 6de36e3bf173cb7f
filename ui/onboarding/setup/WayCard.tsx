/*
 * Draws a whole card as one button, so a click anywhere on it calls onPress.
 */
import type { ReactNode } from 'react'
import { Icon } from '../../kit/icons/Icon'
import './way-card.css'

/** A way to go on, as large as its weight. */
export const WayCard = ({
  icon,
  title,
  text,
  onPress,
  children,
}: {
  icon: string
  title: string
  text: string
  onPress(): void
  /**
   * Placed inside the button, below the text, so it should hold nothing that can be pressed by
   * itself.
   */
  children?: ReactNode
}) => (
  <button type="button" className="qm-setup-card" onClick={onPress}>
    <span className="qm-setup-tile">
      <Icon name={icon} size={18} />
    </span>
    <span>
      <strong>{title}</strong>
      <span>{text}</span>
      {children}
    </span>
    <Icon name="chevron-right" size={14} />
  </button>
)
