import { flushSync } from 'react-dom'
import { keptFor } from './kept'

/** What somebody typed and gave up, as with Escape: Undo brings it back, as it does a change. */
interface GivenUp {
  /** False once it is back, or nobody could see it there. */
  isLeft(): boolean
  bringBack(): void
}

interface Placed extends GivenUp {
  /** In milliseconds. */
  at: number
  workspace: string
  showView(): void
}

let given: readonly Placed[] = []
let showFront = () => {}

/** How to show again the view that is in front now: what is given up was typed there. */
export function inFront(show: () => void): void {
  showFront = show
}

export function giveUp(what: GivenUp): void {
  given = [
    ...given.filter((each) => each.isLeft()),
    { ...what, at: Date.now(), workspace: keptFor(), showView: showFront },
  ]
}

/** Brings back what was given up last, if that was after `since`, in milliseconds. */
export function bringBackSince(since: number): boolean {
  const last = given.findLast((each) => each.workspace === keptFor() && each.isLeft())
  if (!last || last.at < since) return false
  given = given.filter((each) => each !== last)
  // What is out of sight can't take the keyboard.
  flushSync(last.showView)
  last.bringBack()
  return true
}
