import { isWithin } from '../../../core/base/moved-path'
import { basename } from '../../../core/base/text'
import { type View, viewKey } from '../../../core/kernel/model/navigation'
import type { PlacedView } from '../../kit/view'
import {
  emptyHistory,
  forget,
  movedKey,
  type PlaceHistory,
  rekey,
  visit,
  type WindowPlace,
} from './place-history'

/** An open file, or an open view with the place it was last sent to. */
export interface Tab extends WindowPlace {
  /** What the window knows it by, where that isn't the key: a moved view goes on as it is. */
  mount?: string
}

export const mountOf = ({ key, mount = key }: Tab): string => mount

export interface Tabs {
  /** In the order they were opened. */
  open: readonly Tab[]
  /** Key of the tab in front; null at Home. */
  front: string | null
  history: PlaceHistory
}

/** Home is no place: from there, Back leads to the page that it took the place of. */
export const stepBack = ({ front }: Tabs): -1 | 0 => (front === null ? 0 : -1)

export const canGoBack = (tabs: Tabs): boolean => tabs.history.index + stepBack(tabs) >= 0

export const noTabs: Tabs = { open: [], front: null, history: emptyHistory }

export const tabPlaceOf = (what: PlacedView | { file: string }): WindowPlace =>
  'file' in what ? { key: what.file } : { key: viewKey(what), view: what }

/**
 * What each tab is called. Files of one name say which folder theirs is, `SKILL.md · hello`, and a
 * report that it is one: it begins with its Study's name.
 */
export function tabNames(open: readonly Tab[]): string[] {
  return open.map(({ key, view }) => {
    if (view) {
      const { id, title } = view
      const isShared = open.some((tab) => tab.key !== key && tab.view?.title === title)
      return isShared && id === 'research.report' ? `${title} · Report` : title
    }
    const name = basename(key)
    const others = open.flatMap((tab) =>
      !tab.view && tab.key !== key && basename(tab.key) === name ? [folders(tab.key)] : [],
    )
    if (others.length === 0) return name
    const own = folders(key)
    const at = own.findIndex((folder, depth) => others.every((other) => other[depth] !== folder))
    return `${name} · ${own[at] ?? (own.toReversed().join('/') || '/')}`
  })
}

/** Those a file lies in, the nearest first. */
const folders = (path: string): string[] => path.split('/').slice(0, -1).toReversed()

const identity = ({ id, ref, title }: View): View => ({ id, ref, title })

/** Brings a place's tab to the front, opened at the end if need be. */
export function show(tabs: Tabs, place: WindowPlace): Tabs {
  const at = tabs.open.findIndex(({ key }) => key === place.key)
  const open =
    at < 0
      ? [...tabs.open, mounted(tabs.open, place)]
      : place.view?.at
        ? tabs.open.with(at, { ...tabs.open[at], ...place })
        : tabs.open
  return { ...tabs, open, front: place.key }
}

/** Another tab may have had this key before it moved. */
function mounted(open: readonly Tab[], place: WindowPlace): Tab {
  const taken = new Set(open.map(mountOf))
  let mount = place.key
  while (taken.has(mount)) mount += '+'
  return mount === place.key ? place : { ...place, mount }
}

/** Shows a place and remembers it for Back. */
export const showPlace = (tabs: Tabs, place: WindowPlace): Tabs => ({
  ...show(tabs, place),
  history: visit(tabs.history, place),
})

/** Brings an open tab to the front, where its view stands. */
export function select(tabs: Tabs, { key, view }: Tab): Tabs {
  const place = view ? { key, view: identity(view) } : { key }
  return { ...tabs, front: key, history: visit(tabs.history, place) }
}

/** Its right neighbour comes to the front, else the last tab. */
export function closeTab(tabs: Tabs, key: string): Tabs {
  const at = tabs.open.findIndex((tab) => tab.key === key)
  if (at < 0) return tabs
  const left = { ...tabs, open: tabs.open.toSpliced(at, 1) }
  if (tabs.front !== key) return left
  const next = left.open[at] ?? left.open.at(-1)
  return next ? select(left, next) : { ...left, front: null }
}

/** Closes a file that is gone, or all files of a folder. Back would offer to write it anew. */
export function closeFiles(tabs: Tabs, path: string): Tabs {
  const isIts = ({ key, view }: WindowPlace) => !view && isWithin(path, key)
  const left = tabs.open.filter(isIts).reduce((left, { key }) => closeTab(left, key), tabs)
  return { ...left, history: forget(left.history, isIts) }
}

/**
 * Closes all pages of a record that is gone, and nobody goes back to them. What it had been made from, as a
 * Session from a Document, is shown in its place.
 */
export function closeRecord(tabs: Tabs, { ref }: Pick<View, 'ref'>, from?: View): Tabs {
  const isIts = ({ view }: WindowPlace) => view?.ref === ref
  let left = tabs
  for (const { key } of tabs.open.filter(isIts)) {
    const isShown = from && left.open.some((tab) => tab.key === viewKey(from))
    if (from && !isShown) left = retarget(left, key, from)
    else left = closeTab(from && left.front === key ? showPlace(left, tabPlaceOf(from)) : left, key)
  }
  return { ...left, history: forget(left.history, isIts) }
}

/** A view now shows something else, as after a rename; its tab keeps its place. */
export function retarget(tabs: Tabs, from: string, view: PlacedView): Tabs {
  const to = viewKey(view)
  const isOpen = tabs.open.some(({ key }) => key === from)
  // Two tabs of one key would be one view mounted twice.
  const others = from === to || !isOpen ? tabs.open : tabs.open.filter(({ key }) => key !== to)
  return {
    open: others.map((tab) =>
      tab.key === from
        ? { ...tab, key: to, view, ...(from !== to && { mount: mountOf(tab) }) }
        : tab,
    ),
    front: tabs.front === from ? to : tabs.front,
    history: rekey(
      tabs.history,
      (key) => (key === from ? to : key),
      (place) =>
        place.key === from
          ? { ...identity(view), ...(place.view?.at && { at: place.view.at }) }
          : place.view,
    ),
  }
}

/** Files follow a renamed file or folder, and so do views of something that goes by its folder. */
export function moveFiles(tabs: Tabs, from: string, to: string): Tabs {
  const views = tabs.open.flatMap(({ key, view }) => {
    // A target can name two things, as a Study and one of its Sessions.
    const ref = view?.ref
      .split('::')
      .map((part) => (part.includes('/') ? movedKey(part, from, to) : part))
      .join('::')
    return view && ref !== undefined && ref !== view.ref ? [{ key, view: { ...view, ref } }] : []
  })
  return moveKeys(
    views.reduce((now, { key, view }) => retarget(now, key, view), tabs),
    from,
    to,
  )
}

function moveKeys(tabs: Tabs, from: string, to: string): Tabs {
  const move = (key: string) => movedKey(key, from, to)
  const moved = new Set(tabs.open.map(({ key }) => key).filter((key) => move(key) !== key))
  const taken = new Set([...moved].map(move))
  return {
    // A tab of the new name shows a file that is gone.
    open: tabs.open
      .filter(({ key }) => moved.has(key) || !taken.has(key))
      .map((tab) => (moved.has(tab.key) ? { ...tab, key: move(tab.key) } : tab)),
    front: tabs.front === null ? null : move(tabs.front),
    history: rekey(tabs.history, move),
  }
}
