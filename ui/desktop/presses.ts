import { isPressedAgain } from '../kit/second-press'
import { dismiss, menuOpenedAt, openMenu, type Point } from './open-menu'

/** A press this short opens a menu; a longer one is on its way to an item. */
const SHORT_MS = 250

let pressedAt = 0
let lastPlace: Point = { x: 0, y: 0 }
/** The rest of the press that closed a menu belongs to nobody. */
let swallowing = false

/** The button that opened the menu is being let go: that chooses nothing. */
export const openedByThisPress = (): boolean =>
  pressedAt < menuOpenedAt() && performance.now() - menuOpenedAt() < SHORT_MS

/** Where the researcher last pointed: context menus open there. */
export const lastPress = (): Point => lastPlace

/** Starts listening; it comes before the page's own listeners. */
export function listenToPresses(): void {
  const pressed = (event: MouseEvent) => {
    if (event.type === 'pointerdown') {
      pressedAt = performance.now()
      const inside = (event.target as Element).closest('.qm-menu, .qm-menu-bar')
      swallowing = Boolean(openMenu() && !inside)
      // A double click on what opens a menu leaves it open.
      if (swallowing && !isPressedAgain(event)) dismiss()
    }
    if (!swallowing) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'] as const)
    addEventListener(type, pressed, true)

  const placed = (event: MouseEvent) => {
    // A button pressed by keyboard has no place of its own.
    const box = event.detail || event.type === 'contextmenu' ? null : document.activeElement
    const { left, bottom } = box?.getBoundingClientRect() ?? {
      left: event.clientX,
      bottom: event.clientY,
    }
    lastPlace = { x: left, y: bottom }
  }
  addEventListener('contextmenu', placed, true)
  addEventListener('click', placed, true)
}
