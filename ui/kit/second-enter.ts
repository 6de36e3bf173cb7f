import { SEEN_MS } from './second-press'
import { isTypedIn } from './use-view-keys'

type Place = Element | null

/** The last Enter or Space, and the dialog that it went to, or none; undefined once something else was pressed. */
let last: { key: string; place: Place } | undefined
/** Which one has the keyboard, and since when. */
let keyboard: { place: Place; since: number } = { place: null, since: 0 }

const placeOf = (target: EventTarget | null): Place =>
  target instanceof Element ? target.closest('dialog') : null

/** In a text Space is a blank. */
const isPress = ({ key, target, isComposing }: KeyboardEvent): boolean =>
  !isComposing &&
  (key === 'Enter' || (key === ' ' && !(target instanceof Element && isTypedIn(target))))

function isMeant(key: string, place: Place, at: number): boolean {
  if (key !== last?.key || place === last.place) return true
  return place !== keyboard.place || at - keyboard.since > SEEN_MS
}

/**
 * Enter pressed again means what had the keyboard at the first one, and so does Space. It presses no button of
 * a dialog that opened since, which nobody has read, nor what lay below one that closed.
 */
export function listenForSecondEnter(): void {
  const first = { capture: true }
  const forget = () => {
    last = undefined
  }
  addEventListener('pointerdown', forget, first)
  addEventListener('wheel', forget, { capture: true, passive: true })
  addEventListener(
    'focusin',
    ({ target, timeStamp }) => {
      const place = placeOf(target)
      if (place !== keyboard.place) keyboard = { place, since: timeStamp }
    },
    first,
  )
  addEventListener(
    'keydown',
    (event) => {
      const { key, target, timeStamp, repeat } = event
      if (!isPress(event)) return forget()
      // `keyboard.ts` knows where one that is held down began.
      if (repeat) return
      const place = placeOf(target)
      if (isMeant(key, place, timeStamp)) {
        last = { key, place }
        return
      }
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    first,
  )
}
