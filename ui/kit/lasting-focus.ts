import { canTakeFocus, FOCUSABLE, focusableIn, isShown } from './focusable'
import { isTypedIn, viewHasKeys } from './use-view-keys'

/** Where the keyboard was, told so that it can be found again once that is gone. */
interface Place {
  element: HTMLElement
  /** What the element said, which a new one in its place may say too. */
  name: string
  /** From the element outwards, each with its place among its parent's children. */
  around: { element: Element; at: number; after: Element | null }[]
  /** Where the keyboard came from. */
  before: Place | null
  /** What was pressed there brought the keyboard here. */
  isOpened: boolean
}

/** Whose own places end with them: then the one outside counts again. */
const LAYERS = 'dialog, [popover]'
/** Far enough back to lead out of an editor with many fields. */
const REMEMBERED = 30

const nameOf = (element: Element): string =>
  element.getAttribute('aria-label') ?? element.textContent?.trim().slice(0, 80) ?? ''

/** The last place in the page, and in each dialog or menu over it. */
let places = new WeakMap<Element, Place>()
/** The one that had the keyboard last. */
let lastLayer: Element = document.body
/** The keyboard is what the researcher works with now; a press elsewhere takes it along. */
let withKeys = false
/** What Enter or Space was pressed on last; null after any other key. */
let pressed: EventTarget | null = null
/** In the middle of a word: a field that goes now was taken away by somebody else. */
let isWriting = false

const layerOf = (element: Element): Element => element.closest(LAYERS) ?? document.body

function placeOf(element: HTMLElement, before: Place | null): Place {
  const around: Place['around'] = []
  for (let each: Element | null = element; each?.parentElement; each = each.parentElement)
    around.push({
      element: each,
      at: [...each.parentElement.children].indexOf(each),
      after: each.previousElementSibling,
    })
  const isOpened = before !== null && before.element === pressed
  return { element, name: nameOf(element), around, before, isOpened }
}

function cutOff(place: Place | null, after = REMEMBERED): Place | null {
  let last = place
  for (let step = 0; last && step < after; step++) last = last.before
  if (last) last.before = null
  return place
}

/** Where a place was cut off from the page: what went, and what is left around it. */
function cutOf({ around }: Place): { gone: Element; at: number; rest: Element } | null {
  const level = around.findIndex(({ element }) => isShown(element))
  const [last, rest] = [around[level - 1], around[level]]
  if (!last || !rest) return null
  // Others may have put rows above it meanwhile.
  const above = last.after ? [...rest.element.children].indexOf(last.after) : -1
  return { gone: last.element, at: above < 0 ? last.at : above + 1, rest: rest.element }
}

/** A button that gave way to the editor it opened is drawn anew after that, maybe in other words. */
function drawnAnew(place: Place): HTMLElement | undefined {
  const cut = cutOf(place)
  if (!cut) return
  const there = cut.rest.children[cut.at]
  const inPlace = there ? focusableIn(there) : []
  return (
    [...inPlace, ...focusableIn(cut.rest)].find((each) => nameOf(each) === place.name) ??
    inPlace.find((each) => each === there)
  )
}

const NO_OPENER = { before: null, isOpened: false }

/**
 * What the keyboard goes on with when its place is gone: what opened the thing that went, or else
 * what stands there now, such as the next row.
 */
function heirOf(place: Place): HTMLElement | undefined {
  const cut = cutOf(place)
  if (!cut) return
  const { gone, at, rest } = cut
  const inside = focusableIn(rest)
  // A row that went was opened by nothing: its neighbour comes next.
  let { before: opener, isOpened } = gone.matches('li, tr') ? NO_OPENER : place
  while (opener?.around.some(({ element }) => element === gone))
    ({ before: opener, isOpened } = opener)
  if (opener && canTakeFocus(opener.element) && (isOpened || rest.contains(opener.element)))
    return opener.element
  const near = rest.children[at] ?? rest.lastElementChild
  return (
    (opener ? drawnAnew(opener) : undefined) ??
    inside.find((each) => near?.contains(each) && nameOf(each) === opener?.name) ??
    inside.find((each) => near && (near.contains(each) || isAfter(each, near))) ??
    inside.at(-1)
  )
}

const isAfter = (element: Element, other: Element): boolean =>
  Boolean(other.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING)

const lostPlace = (): Place | undefined => {
  if (document.activeElement !== document.body) return
  const dialogs = document.querySelectorAll('dialog:modal')
  const top = dialogs[dialogs.length - 1] ?? document.body
  return places.get(isShown(lastLayer) && top.contains(lastLayer) ? lastLayer : top)
}

/** A button that waits for its work is back soon, and one that went has an heir. */
function goOn(): void {
  const settle = (): boolean => {
    // Where its dialog closed meanwhile, it is what was worked with before.
    const place = lostPlace()
    if (!place || !withKeys) return true
    const { element } = place
    if (isShown(element) && !canTakeFocus(element)) return false
    const heir = canTakeFocus(element) ? element : heirOf(place)
    // Space and Enter belong to a page with keys of its own, such as one that plays.
    if (heir && !(viewHasKeys() && layerOf(heir) === document.body))
      heir.focus({ focusVisible: true })
    return true
  }
  if (settle()) return
  const changes = new MutationObserver(() => settle() && changes.disconnect())
  changes.observe(document.body, {
    subtree: true,
    childList: true,
    attributeFilter: ['disabled', 'hidden'],
  })
  addEventListener('focusin', () => changes.disconnect(), { once: true })
}

/**
 * Keeps the keyboard where the researcher works. When what had it goes, as a button that has done
 * its work, a deleted row or an editor that closes, it gets to what opened that or to the
 * neighbour; and from a field that was left by Enter, Tab leads on to the next. No view has to do
 * anything for it.
 */
export function listenForLostFocus(): void {
  addEventListener(
    'focusin',
    ({ target }) => {
      if (!(target instanceof HTMLElement)) return
      const layer = layerOf(target)
      lastLayer = layer
      const last = places.get(layer) ?? null
      if (last?.element !== target) places.set(layer, placeOf(target, cutOff(last)))
    },
    { capture: true },
  )
  addEventListener(
    'focusout',
    ({ target, relatedTarget }) => {
      // The next blank would press the button that gets the keyboard.
      if (relatedTarget || !withKeys || isWriting || !(target instanceof HTMLElement)) return
      // A button whose work is done by the next frame has lost it all the same.
      const isBusy = target.matches(':disabled')
      // What comes in its place may take the keyboard itself.
      requestAnimationFrame(() => {
        const place = document.hasFocus() && lostPlace()
        if (place && (isBusy || !canTakeFocus(target))) goOn()
      })
    },
    { capture: true },
  )
  addEventListener(
    'pointerdown',
    ({ target }) => {
      withKeys = false
      // From there Tab goes on.
      if (target instanceof Element && !target.closest(FOCUSABLE)) places = new WeakMap()
    },
    { capture: true },
  )
  addEventListener(
    'keydown',
    (event) => {
      const { key, ctrlKey, metaKey, altKey } = event
      // Words being typed when a teammate takes their editor away must press no button.
      withKeys = key.length > 1 || ctrlKey || metaKey || !isTypedIn(document.activeElement)
      pressed = key === 'Enter' || key === ' ' ? event.target : null
      isWriting = key.length === 1 && !ctrlKey && !metaKey && isTypedIn(event.target as Element)
      if (key !== 'Tab' || ctrlKey || metaKey || altKey) return
      const place = lostPlace()
      if (!place) return
      if (canTakeFocus(place.element)) return place.element.focus({ preventScroll: true })
      const heir = heirOf(place)
      if (!heir) return
      event.preventDefault()
      heir.focus()
    },
    { capture: true },
  )
}
