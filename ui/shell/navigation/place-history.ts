import { movedPath } from '../../../core/base/moved-path'
import type { PlacedView, Position } from '../../kit/view'

/** Somewhere the researcher has been: a file's tab, or a view's with a position in it. */
export interface WindowPlace {
  key: string
  /** Absent for a file. */
  view?: PlacedView
}

/** Back and forward, as in a browser. A plain value: every step gives a new one. */
export interface PlaceHistory {
  /** Oldest first. */
  places: readonly WindowPlace[]
  /** The current place; -1 while there is none. */
  index: number
}

const MOST_PLACES = 100

export const emptyHistory: PlaceHistory = { places: [], index: -1 }

export const current = ({ places, index }: PlaceHistory): WindowPlace | null =>
  places[index] ?? null
export const canGoForward = ({ places, index }: PlaceHistory): boolean => index < places.length - 1

const sameAt = (a: Position | undefined, b: Position | undefined) =>
  a?.time === b?.time && a?.note === b?.note

/** Goes to a place. The current one again, without another position, adds nothing. */
export function visit(history: PlaceHistory, place: WindowPlace): PlaceHistory {
  const now = current(history)
  if (now?.key === place.key && (!place.view?.at || sameAt(now.view?.at, place.view.at))) {
    return history
  }
  const places = [...history.places.slice(0, history.index + 1), place].slice(-MOST_PLACES)
  return { places, index: places.length - 1 }
}

/** Notes where the current view stands before it is left. */
export function remember(history: PlaceHistory, position: Position | undefined): PlaceHistory {
  const now = current(history)
  if (!now?.view || !position || sameAt(position, now.view.at)) return history
  const { time, note } = position
  const at = note === undefined ? { time } : { time, note }
  return {
    ...history,
    places: history.places.with(history.index, { key: now.key, view: { ...now.view, at } }),
  }
}

/** Back (-1) or forward (1): the moved history and the place to show, which doesn't start playing. */
export function stepInHistory(
  history: PlaceHistory,
  by: number,
): [PlaceHistory, WindowPlace] | null {
  const place = history.places[history.index + by]
  return place ? [{ ...history, index: history.index + by }, settle(place)] : null
}

function settle(place: WindowPlace): WindowPlace {
  if (!place.view?.at?.play) return place
  const { play, ...at } = place.view.at
  return { ...place, view: { ...place.view, at } }
}

/** Follows a rename: places get new keys, and new views when something names itself anew. */
export function rekey(
  history: PlaceHistory,
  move: (key: string) => string,
  retitle: (place: WindowPlace) => PlacedView | undefined = ({ view }) => view,
): PlaceHistory {
  let moved = false
  const places = history.places.map((place) => {
    const key = move(place.key)
    const view = retitle(place)
    if (key === place.key && view === place.view) return place
    moved = true
    return view ? { key, view } : { key }
  })
  return moved ? collapse(places, history.index) : history
}

/** Leaves out places that show nothing any more. */
export function forget(
  history: PlaceHistory,
  isGone: (place: WindowPlace) => boolean,
): PlaceHistory {
  const { places, index } = history
  if (!places.some(isGone)) return history
  const upToNow = places.slice(0, index + 1).filter((place) => !isGone(place))
  return collapse(
    places.filter((place) => !isGone(place)),
    upToNow.length - 1,
  )
}

/** Merges neighbours that became the same place; the current one hands over to its twin. */
function collapse(places: readonly WindowPlace[], index: number): PlaceHistory {
  const kept: WindowPlace[] = []
  let at = index
  for (const [position, place] of places.entries()) {
    const last = kept.at(-1)
    if (last?.key === place.key && sameAt(last.view?.at, place.view?.at)) {
      if (position <= index) at--
    } else kept.push(place)
  }
  return { places: kept, index: Math.min(Math.max(at, 0), kept.length - 1) }
}

/** Where a file's key leads after `from` became `to`; view keys never match a path. */
export const movedKey = (key: string, from: string, to: string): string =>
  movedPath(key, { from, to })
