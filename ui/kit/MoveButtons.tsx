import { type MouseEvent as ReactMouseEvent, useLayoutEffect, useRef } from 'react'
import { IconButton } from './Button'

interface MoveButtonsProps {
  /** Of what they move, where a list has many. */
  name?: string
  /** Id of an element that says it, where it stands beside them. */
  describedBy?: string
  position: number
  count: number
  /** -1 where the arrows lead to them. */
  tabIndex?: number
  onMove(position: number): void
}

/** What the pointer moved last, while it stays where it was. */
let inHand: { button: HTMLButtonElement; x: number; y: number } | null = null
const STILL_PX = 4

/** The second press means the same thing, whatever came to lie under the pointer. */
function goOn(event: MouseEvent): void {
  const { clientX: x, clientY: y, target, detail, type } = event
  if (!inHand || detail === 0) return
  const { button } = inHand
  if (Math.hypot(x - inHand.x, y - inHand.y) > STILL_PX || !button.isConnected) inHand = null
  if (!inHand || button.contains(target as Node)) return
  event.preventDefault()
  event.stopImmediatePropagation()
  if (type === 'click') button.click()
}
for (const type of ['click', 'dblclick'] as const) addEventListener(type, goOn, { capture: true })
addEventListener(
  'pointermove',
  ({ clientX: x, clientY: y }) => {
    if (inHand && Math.hypot(x - inHand.x, y - inHand.y) > STILL_PX) inHand = null
  },
  { passive: true },
)

// Who goes on with the keyboard keeps it on the buttons.
addEventListener(
  'keydown',
  () => {
    inHand = null
  },
  { capture: true },
)

/** Move something up or down among its neighbours, as often as they are pressed. */
export function MoveButtons({
  name,
  describedBy,
  position,
  count,
  tabIndex,
  onMove,
}: MoveButtonsProps) {
  const up = useRef<HTMLButtonElement>(null)
  const down = useRef<HTMLButtonElement>(null)
  const pressed = useRef<HTMLButtonElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: it stands in another place now
  useLayoutEffect(() => {
    const button = pressed.current
    pressed.current = null
    if (!button) return
    button.scrollIntoView({ block: 'nearest' })
    // At the end of the list there is only the way back.
    const way = button.disabled ? (button === up.current ? down : up).current : button
    if (!inHand) way?.focus()
  }, [position])

  const press = (by: number) => (event: ReactMouseEvent<HTMLButtonElement>) => {
    const { currentTarget: button, clientX: x, clientY: y, detail } = event
    if (detail > 0) inHand = { button, x, y }
    pressed.current = button
    onMove(position + by)
  }
  const labels = (way: string) =>
    name ? { label: `Move ${name} ${way}`, title: `Move ${way}` } : { label: `Move ${way}` }
  return (
    <>
      <IconButton
        ref={up}
        icon="chevron-down"
        size={14}
        className="qm-turned"
        {...labels('up')}
        aria-describedby={describedBy}
        disabled={position <= 0}
        tabIndex={tabIndex}
        onClick={press(-1)}
      />
      <IconButton
        ref={down}
        icon="chevron-down"
        size={14}
        {...labels('down')}
        aria-describedby={describedBy}
        disabled={position >= count - 1}
        tabIndex={tabIndex}
        onClick={press(1)}
      />
    </>
  )
}
