import { SEEN_MS } from './second-press'

type Place = Element | null

/** The dialog that the last Enter went to, or none; undefined once something else was pressed. */
let last: Place | undefined
/** Which one has the keyboard, and since when. */
let keyboard: { place: Place; since: number } = { place: null, since: 0 }

const placeOf = (target: EventTarget | null): Place =>
  target instanceof Element ? target.closest('dialog') : null

function isMeant(place: Place, at: number): boolean {
  if (last === undefined || place === last) return true
  return place !== keyboard.place || at - keyboard.since > SEEN_MS
}

/**
 * Enter pressed again means what had the keyboard at the first one. It presses no button of a dialog that
 * opened since, which nobody has read, nor what lay below one that closed.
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
      const { key, target, timeStamp, repeat, isComposing } = event
      if (key !== 'Enter' || isComposing) return forget()
      // `keyboard.ts` knows where one that is held down began.
      if (repeat) return
      const place = placeOf(target)
      if (isMeant(place, timeStamp)) {
        last = place
        return
      }
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    first,
  )
}
