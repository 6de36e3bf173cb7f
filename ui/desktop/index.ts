import { listenToKeys } from './keyboard'
import { listenToPresses } from './presses'

export { Desktop } from './Desktop'
export { withKeys } from './keys'
export { MenuBar } from './MenuBar'

/** Before the page's own listeners, which an open menu must keep out. */
export function startDesktop(): void {
  listenToKeys()
  listenToPresses()
}
