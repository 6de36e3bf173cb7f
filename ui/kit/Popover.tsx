import { type KeyboardEvent, type MouseEvent, type ReactNode, useLayoutEffect, useRef } from 'react'
import './popover.css'
import { isPressedAgain } from './second-press'
import { useDismiss } from './use-dismiss'

interface PopoverProps {
  open: boolean
  onClose(): void
  /** The button that opens it; it says so with `aria-expanded`. */
  trigger: ReactNode
  label: string
  /** A `menu` holds nothing but `qm-menu-item` buttons; in both, the arrow keys walk those. */
  role?: 'menu' | 'dialog'
  className?: string
  children: ReactNode
}

/** Content that floats beside its trigger; a press outside or Escape closes it. */
export function Popover({ open, onClose, trigger, children, ...box }: PopoverProps) {
  const anchor = useRef<HTMLSpanElement>(null)
  useDismiss(open, anchor, onClose)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the arrows go from the trigger to the items
    <span
      ref={anchor}
      className="qm-popover-anchor"
      onClickCapture={leaveOpen}
      onKeyDown={open ? walkItems : undefined}
    >
      {trigger}
      {open && <Box {...box}>{children}</Box>}
    </span>
  )
}

/** The second half of a double click on the trigger doesn't close what the first one opened. */
function leaveOpen(event: MouseEvent): void {
  const onTrigger = (event.target as Element).closest('.qm-popover, [aria-expanded]')
  if (isPressedAgain(event) && onTrigger?.matches('[aria-expanded]')) event.stopPropagation()
}

function Box({
  label,
  role = 'dialog',
  className = '',
  children,
}: Pick<PopoverProps, 'label' | 'role' | 'className' | 'children'>) {
  const box = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const before = document.activeElement
    box.current?.showPopover()
    if (role === 'menu') menuItems(box.current)[0]?.focus()
    else box.current?.querySelector<HTMLElement>('[data-autofocus]')?.focus()
    return () => {
      if (before instanceof HTMLElement && box.current?.contains(document.activeElement)) {
        before.focus()
      }
    }
  }, [role])
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: both of its roles take a name
    <div
      ref={box}
      popover="manual"
      className={`qm-popover ${className}`.trim()}
      role={role}
      aria-label={label}
    >
      {children}
    </div>
  )
}

const menuItems = (menu: Element | null) => [
  ...(menu?.querySelectorAll<HTMLElement>('.qm-menu-item:enabled') ?? []),
]

function walkItems(event: KeyboardEvent<HTMLElement>) {
  const items = menuItems(event.currentTarget)
  const typing = event.target instanceof HTMLInputElement
  if (items.length === 0 || (typing && !event.key.startsWith('Arrow'))) return
  // From a search field too they go on to what stands below or above it.
  const here = event.target as Element
  const lies = (where: number) => (item: HTMLElement) =>
    Boolean(here.compareDocumentPosition(item) & where)
  const to = {
    ArrowDown: items.find(lies(Node.DOCUMENT_POSITION_FOLLOWING)) ?? items[0],
    ArrowUp: items.findLast(lies(Node.DOCUMENT_POSITION_PRECEDING)) ?? items.at(-1),
    Home: items[0],
    End: items.at(-1),
  }[event.key]
  if (!to) return
  event.preventDefault()
  to.focus()
}
