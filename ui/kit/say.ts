/** Long enough for whoever looks for it; after that it would only stand in the way of reading on. */
const KEPT_MS = 20_000
/** Screen readers overlook what a region begins with. */
const NOTICED_MS = 150
/** A dialog that closes sooner takes along what it said, as the keyboard moving back cuts it off. */
const HEARD_MS = 1000

const LIVE = 'data-says'

/** What a dialog stands over can't be heard, so each has a region of its own. */
function regionOf(place: Element): Element {
  const there = place.querySelector(`:scope > [${LIVE}]`)
  if (there) return there
  const made = document.createElement('div')
  made.className = 'qm-spoken'
  made.setAttribute('aria-live', 'polite')
  made.setAttribute(LIVE, '')
  place.append(made)
  return made
}

const placeNow = (): Element =>
  [...document.querySelectorAll('dialog:modal')].at(-1) ?? document.body

/** Starts with the page: a region has to be there before there is something to say. */
export const startSaying = (): void => void regionOf(document.body)

/** Tells who doesn't see the window what happened. It is never shown: something else shows it. */
export function say(text: string): void {
  const place = placeNow()
  const isNew = !place.querySelector(`:scope > [${LIVE}]`)
  const region = regionOf(place)
  setTimeout(
    () => {
      // The dialog may have closed by then, and its region with it.
      const said = document.createElement('p')
      said.textContent = text
      const heard = region.isConnected ? region : regionOf(placeNow())
      heard.append(said)
      setTimeout(() => {
        if (!said.isConnected) regionOf(placeNow()).append(said)
      }, HEARD_MS)
      setTimeout(() => said.remove(), KEPT_MS)
    },
    isNew ? NOTICED_MS : 0,
  )
}
