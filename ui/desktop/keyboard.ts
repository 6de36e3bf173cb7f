import { COMMANDS } from '../../app/bridge/channels/commands'
import { focusableIn } from '../kit/focusable'
import { isEditing, isTyping, takeBack } from '../kit/own-undo'
import { isTypedIn } from '../kit/use-view-keys'
import { isMac, keyName, matches } from './keys'
import { choose, desktopState } from './link'
import { menuTakesKey } from './menu-keys'
import { type DrawnCommand, itemsWithKeys } from './menu-state'
import { dismiss, openBarMenu, openMenu } from './open-menu'
import { opensPalette } from './palette-key'

const inTerminal = (): boolean => Boolean(document.activeElement?.closest('.xterm'))

/** A box or picker of the desktop has to be answered before the menus work again. */
const answerAwaited = (): boolean => desktopState().open.length > 0

function chosenByKey(event: KeyboardEvent): DrawnCommand | undefined {
  const terminal = inTerminal()
  const items = desktopState().menus.flatMap((menu) => itemsWithKeys(menu.items))
  const by = (asInTerminal: boolean) =>
    items.find(({ key = '' }) => matches(key, event, { terminal: asInTerminal }))
  // What works in a terminal works everywhere, unless the keys mean something else there.
  const item = terminal ? by(true) : (by(false) ?? by(true))
  // A terminal leaves the editing keys alone, so there they come through the menu.
  return item?.disabled || (item?.native && !terminal) ? undefined : item
}

let pressedOn: EventTarget | null = null

function runShortcut(event: KeyboardEvent): boolean {
  const item = answerAwaited() ? undefined : chosenByKey(event)
  if (!item) return false
  // By way of the menu it would come after what is typed next, and take that; after Escape, it would
  // open the editor again.
  if (item.key === COMMANDS['edit.undo'].key && isEditing()) return takeBack()
  // Held down, a key goes on only in the text it was pressed in: nobody could follow the rest.
  if (event.repeat && !(event.target === pressedOn && isTypedIn(pressedOn as Element))) return true
  if (!opensPalette(item.key)) choose(item.id)
  return true
}

/** The browser knows nothing of what was taken back here. */
const redoes = (event: KeyboardEvent): boolean =>
  (matches('Cmd+Shift+Z', event) || (!isMac() && matches('Ctrl+Y', event))) &&
  isTyping(document.activeElement) &&
  takeBack(true)

/** Alt with a menu's first letter, or F10, as on most desktops; macOS types signs with Alt. */
function opensMenuBar({ key, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent): boolean {
  if (isMac() || answerAwaited() || ctrlKey || metaKey || shiftKey) return false
  const { menus } = desktopState()
  const place = altKey
    ? menus.findIndex(({ label }) => label[0]?.toLowerCase() === key.toLowerCase())
    : key === 'F10'
      ? 0
      : -1
  if (place < 0 || !menus[place]) return false
  openBarMenu(place, true)
  return true
}

/** Keys of the browser that mean something in a page: editing, searching and the size of the text. */
const KEPT = /^([ACFGVXYZ0]|Minus|Equal|Numpad\w+|Backspace|Delete|Enter|Home|End|Arrow\w+)$/
const KEPT_WITH_SHIFT = /^([GVZ]|Equal|Backspace|Delete|Enter|Home|End|Arrow\w+)$/

/** What else Chromium does by itself, such as opening a browser window on Ctrl+N. */
function belongsToBrowser(event: KeyboardEvent): boolean {
  const name = keyName(event)
  // macOS hides the app with it, or all others.
  if (isMac() && event.metaKey && name === 'H') return false
  if (isMac() ? event.metaKey : event.ctrlKey)
    return !(event.shiftKey ? KEPT_WITH_SHIFT : KEPT).test(name)
  if (event.altKey && !isMac()) return /^(Arrow(Left|Right)|Home|[DEF])$/.test(name)
  // With Shift, F10 opens the menu of what has the focus.
  return /^F([15-9]|1[0-2])$/.test(name) && !(name === 'F10' && event.shiftKey)
}

/** Of a group of radio buttons Tab leads to the chosen one only. */
const isPassedBy = (field: HTMLElement, others: readonly HTMLElement[]): boolean =>
  field.matches('[type=radio]:not(:checked)') &&
  others.some(
    (other) =>
      other.matches('[type=radio]:checked') &&
      other.getAttribute('name') === field.getAttribute('name'),
  )

/** Tab goes round inside a dialog; the browser would lead it out of the page and back. */
function staysInDialog(event: KeyboardEvent): boolean {
  const dialog = document.activeElement?.closest('dialog:modal')
  if (event.key !== 'Tab' || !dialog) return false
  const inside = focusableIn(dialog).filter((field, _, all) => !isPassedBy(field, all))
  const [end, start] = event.shiftKey ? [inside[0], inside.at(-1)] : [inside.at(-1), inside[0]]
  if (document.activeElement !== end) return false
  start?.focus()
  return true
}

/** Enter and Space held down belong to what they were pressed on, not to the dialog that this opened. */
function isHeldOver({ key, repeat, target }: KeyboardEvent): boolean {
  if (!repeat) pressedOn = target
  return repeat && (key === 'Enter' || key === ' ') && target !== pressedOn
}

const taken = (event: Event): void => {
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** Starts listening. It comes before the page's own listeners, which an open menu must keep out. */
export function listenToKeys(): void {
  addEventListener(
    'keydown',
    (event) => {
      if (event.isComposing) return
      if (isHeldOver(event) || menuTakesKey(event)) taken(event)
      // Otherwise the terminal would send the key to its program.
      else if (inTerminal() && runShortcut(event)) taken(event)
    },
    { capture: true },
  )
  addEventListener('keydown', (event) => {
    if (event.isComposing || event.defaultPrevented) return
    const terminal = inTerminal()
    const handled =
      !terminal &&
      (staysInDialog(event) || redoes(event) || runShortcut(event) || opensMenuBar(event))
    if (handled || belongsToBrowser(event)) event.preventDefault()
  })
  addEventListener('blur', () => openMenu() && dismiss())
  addEventListener('resize', () => openMenu() && dismiss())
}
