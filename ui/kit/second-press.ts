/** A press that comes sooner is the second half of a double click, of however slow a hand. */
const DOUBLE_MS = 800
/** What has lain under the pointer for this long was seen before it was pressed. */
export const SEEN_MS = 500
/** Of rows that do the same and have changed places, people see it later. */
const READ_FIRST = { control: '[data-read-first]', ms: 1000 }
/** Of these each press is meant, also where the next one comes to lie under the pointer. */
const PRESSED_ON = '[data-press-on]'
const LOOK_MS = 100
/** After that a press is one of its own. */
const FORGOTTEN_MS = 15_000
const STILL_PX = 8

interface Press {
  control: Element | null
  x: number
  y: number
  at: number
}

/** The last press that counted, while the pointer stays there. */
let last: Press | null = null
/** What lies under the pointer since then. */
let under: { control: Element | null; since: number } = { control: null, since: 0 }
let looking = 0
let pointer = { x: 0, y: 0 }
/** The press that is under way followed soon, in the same place. */
let isAgain = false
/** It came down on something that nobody meant, and does nothing. */
let isAstray = false

/** Whether this is the second half of a double click. A key presses a button too, but has no place. */
export const isPressedAgain = ({ type, detail }: Pick<UIEvent, 'type' | 'detail'>): boolean =>
  isAgain && !isByKey({ type, detail }) && !last?.control?.matches(PRESSED_ON)

const isByKey = ({ type, detail }: Pick<UIEvent, 'type' | 'detail'>): boolean =>
  type === 'click' && detail === 0

/**
 * What a press is for. Not what can have the focus: of rows and lines only one can, the one that was
 * pressed last.
 */
const CONTROL = [
  'a[href], button, input, select, textarea, summary, tr[tabindex], [contenteditable="true"]',
  ...['button', 'option', 'treeitem', 'menuitem'].map((role) => `[role=${role}]`),
  'dialog, [popover]',
].join()

/** A text has no control: within its page or dialog, each press there is as good as another. */
const controlAt = (target: EventTarget | null): Element | null =>
  target instanceof Element ? target.closest(CONTROL) : null

function forget(): void {
  last = null
  clearInterval(looking)
}

function remember(press: Press): void {
  forget()
  last = press
  pointer = press
  under = { control: press.control, since: press.at }
  looking = window.setInterval(() => {
    if (performance.now() - press.at > FORGOTTEN_MS) return forget()
    const control = controlAt(document.elementFromPoint(pointer.x, pointer.y))
    if (control !== under.control) under = { control, since: performance.now() }
  }, LOOK_MS)
}

function isMeant({ control, at }: Press, before: Press): boolean {
  if (control === before.control) return true
  const seenMs = control?.matches(READ_FIRST.control) ? READ_FIRST.ms : SEEN_MS
  const isSeen = control === under.control && at - under.since > seenMs
  if (isSeen && at - before.at > DOUBLE_MS) return true
  return Boolean(control?.matches(PRESSED_ON) && before.control?.matches(PRESSED_ON))
}

const isAway = ({ clientX: x, clientY: y }: MouseEvent): boolean =>
  last !== null && Math.hypot(x - last.x, y - last.y) > STILL_PX

function press(event: PointerEvent | MouseEvent): void {
  const { type, target, clientX: x, clientY: y, timeStamp: at } = event
  if (type === 'pointerdown') {
    // A finger gets there without a move, and a context menu opens under the pointer.
    if (isAway(event) || event.button !== 0) forget()
    const now = { control: controlAt(target), x, y, at }
    isAgain = last !== null && at - last.at < DOUBLE_MS
    isAstray = last !== null && !isMeant(now, last)
    // Who goes on pressing gets through after a while.
    if (!isAstray && !isAgain && event.button === 0) remember(now)
  }
  if (!isAstray || isByKey(event)) return
  event.stopImmediatePropagation()
  if (type !== 'pointerdown') event.preventDefault()
}

/**
 * Many people double-click everything, and press again when nothing seems to happen. Such a press means
 * what lay there at the first one, and not what came under the pointer meanwhile: it would answer a
 * question that nobody has read, close the dialog that just opened, or do the same to the next row.
 *
 * Of the window's listeners only the one of `MoveButtons.tsx` comes before: there it moves the row on.
 */
export function listenForSecondPress(): void {
  const first = { capture: true, passive: false }
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup'] as const)
    addEventListener(type, press, first)
  for (const type of ['click', 'dblclick'] as const) addEventListener(type, press, first)
  // Who goes elsewhere, scrolls or types has seen what is there.
  addEventListener('pointermove', (event) => {
    pointer = { x: event.clientX, y: event.clientY }
    if (isAway(event)) forget()
  })
  addEventListener('wheel', forget, { capture: true, passive: true })
  addEventListener(
    'keydown',
    // What a menu does to a text comes as a key without a name.
    ({ key }) => key && forget(),
    { capture: true },
  )
}
