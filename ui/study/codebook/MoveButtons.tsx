/*
 * Draws the up and down buttons for one item of a list and hands onMove the neighbouring position,
 * counted from 0: of 3 items, position 0 can't go up and position 2 can't go down.
 */
import { IconButton } from '../../kit/Button'

export const MoveButtons = ({
  name,
  position,
  count,
  onMove,
}: {
  name: string
  position: number
  count: number
  onMove(position: number): void
}) => (
  <>
    <IconButton
      icon="chevron-down"
      size={14}
      className="qm-turned"
      label={`Move ${name} up`}
      title="Move up"
      disabled={position === 0}
      onClick={() => onMove(position - 1)}
    />
    <IconButton
      icon="chevron-down"
      size={14}
      label={`Move ${name} down`}
      title="Move down"
      disabled={position === count - 1}
      onClick={() => onMove(position + 1)}
    />
  </>
)
