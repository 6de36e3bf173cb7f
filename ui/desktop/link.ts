/*
 * Keeps the page's picture of the menu bar and the open dialogs, and exchanges JSON messages over
 * the `desktop` lane. What arrives changes that state, goes to the context menu listener or
 * settles a waiting query. Each change replaces the state object and then calls the watchers, so
 * readers take a fresh snapshot with `desktopState`.
 */
import type {
  DesktopQueries,
  Drawn,
  DrawnItem,
  DrawnMenu,
  FromDesktop,
  StandardItem,
  ToDesktop,
} from '../../app/bridge/channels/desktop'
import { openLane } from '../bridge/link'

/** Context menus aside, which `onContextMenu` gets. */
type DrawnDialog = Exclude<Drawn, { kind: 'menu' }>

interface OpenDrawing {
  id: number
  drawn: DrawnDialog
}

export interface DesktopState {
  mac: boolean
  menus: DrawnMenu[]
  /** What waits for the researcher, the newest last. */
  open: OpenDrawing[]
}

let state: DesktopState = { mac: false, menus: [], open: [] }
const watchers = new Set<() => void>()
const waiting = new Map<number, { resolve(value: unknown): void; reject(problem: Error): void }>()
let nextId = 0

let menuListener: ((id: number, items: DrawnItem[]) => void) | null = null

/** Context menus go to whoever keeps the open menu. */
export const onContextMenu = (listener: typeof menuListener): void => {
  menuListener = listener
}

const post = openLane('desktop', (text) => receive(JSON.parse(text)))
const send = (message: FromDesktop) => post(JSON.stringify(message))

function change(patch: Partial<DesktopState>): void {
  // A new object each time: `useSyncExternalStore` compares snapshots by identity and would miss a
  // change made in place.
  state = { ...state, ...patch }
  for (const watcher of watchers) watcher()
}

function receive(message: ToDesktop): void {
  if ('menuBar' in message) change({ menus: message.menuBar, mac: message.mac })
  else if ('draw' in message) {
    const { id, draw: drawn } = message
    // A drawing sent again under its id replaces the earlier one and becomes the newest: with 1
    // and 2 open, another 1 leaves 2, 1.
    const others = state.open.filter((drawing) => drawing.id !== id)
    if (drawn.kind === 'menu') menuListener?.(id, drawn.items)
    else change({ open: [...others, { id, drawn }] })
  } else {
    // Taken out before it settles, so a query is answered once; an answer to an unknown number
    // does nothing.
    const caller = waiting.get(message.answer)
    waiting.delete(message.answer)
    if (message.error === undefined) caller?.resolve(message.value)
    else caller?.reject(new Error(message.error))
  }
}

export const desktopState = (): DesktopState => state

export function watchDesktop(watcher: () => void): () => void {
  watchers.add(watcher)
  return () => void watchers.delete(watcher)
}

/** Asks the platform layer, which alone reads folders. */
export function query<Name extends keyof DesktopQueries>(
  name: Name,
  ...args: Parameters<DesktopQueries[Name]>
): Promise<ReturnType<DesktopQueries[Name]>> {
  // The number pairs a query with its answer, so answers may arrive in any order.
  const ask = ++nextId
  const answer = new Promise((resolve, reject) => waiting.set(ask, { resolve, reject }))
  send({ ask, query: name, args })
  return answer as Promise<ReturnType<DesktopQueries[Name]>>
}

/** Does what a standard menu item does. */
export const act = (item: StandardItem): void => send({ act: item })

export const choose = (item: number): void => send({ chosen: item })

export function closeDrawing(id: number, value: unknown): void {
  // A context menu was never in `open`, so for it only the message below matters.
  change({ open: state.open.filter((drawing) => drawing.id !== id) })
  send({ closed: id, value })
}

// Comes last, when everything that `receive` uses has been initialised.
send({ ready: true })
