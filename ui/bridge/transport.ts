import {
  type MainMessage,
  type PageMessage,
  packValues,
  unpackValues,
} from '../../app/bridge/channels/envelope'
import { isKind } from '../../core/base/errors'
import type { UnreadableFile } from '../../core/kernel/model/unreadable-files'
import { openLane } from './link'

export type StopListening = () => void
type AnyListener = (...args: never[]) => void

interface Caller {
  resolve(value: unknown): void
  reject(problem: Error): void
  onUnreadable?: OnUnreadable
}

/** Hears of the files behind an answer that can't be read now. */
export type OnUnreadable = (files: readonly UnreadableFile[]) => void

const waiting = new Map<number, Caller>()
/** Requests that no view makes by itself, and when each was sent, in milliseconds. */
const acts = new Map<Promise<unknown>, number>()
const listeners = new Map<string, Set<{ listener: AnyListener }>>()
const savers = new Set<{ save: () => unknown }>()
let nextId = 0
let workspace = 0
let isAway = false

/** The number of the Workspace that requests are meant for now. */
export const workspaceNow = (): number => workspace

/** The last that was heard of the Workspace's folder is that it isn't there. */
export const isFolderAway = (): boolean => isAway

const post = openLane('bridge', (text) => receive(JSON.parse(text)))

function receive(message: MainMessage): void {
  if ('save' in message) void saveAll().then(() => send({ saved: true }))
  else if ('error' in message) {
    isAway ||= isKind(message, 'workspace-gone')
    take(message.id)?.reject(Object.assign(new Error(message.error), { kind: message.kind }))
  } else {
    // An answer can be overtaken by the news of the next Workspace.
    workspace = Math.max(workspace, message.workspace ?? 0)
    if ('event' in message) {
      if (/^workspace:(changed|opened)$/.test(message.event)) isAway = false
      announce(message.event, unpackValues(message.args))
    } else {
      const caller = take(message.id)
      if (message.unreadable) caller?.onUnreadable?.(message.unreadable)
      caller?.resolve(unpackValues(message.result)[0])
    }
  }
}

function take(id: number) {
  const caller = waiting.get(id)
  waiting.delete(id)
  return caller
}

function announce(event: string, args: unknown[]): void {
  for (const { listener } of [...(listeners.get(event) ?? [])]) {
    try {
      listener(...(args as never[]))
    } catch (problem) {
      // One view's fault mustn't keep the others from hearing.
      reportError(problem)
    }
  }
}

export function ask(
  channel: string,
  args: unknown[],
  meantFor: number,
  onUnreadable?: OnUnreadable,
  shows = false,
): Promise<unknown> {
  const id = ++nextId
  const answer = new Promise((resolve, reject) =>
    waiting.set(id, { resolve, reject, onUnreadable }),
  )
  send({ id, channel, args: packValues(args), workspace: meantFor, shows })
  if (!shows) {
    acts.set(answer, Date.now())
    const end = () => void acts.delete(answer)
    answer.then(end, end)
  }
  return answer
}

/**
 * Waits for what somebody did until `time`, such as the save of a field that was just left, and gives when
 * the last of it was done; 0 where there was nothing. Nothing is waited for that takes longer than
 * `patienceMs`, as an import does.
 */
export async function actsDone(time: number, patienceMs: number): Promise<number> {
  let last = 0
  const ended = () => {
    last = Date.now()
  }
  const isMeant = (sent: number) => sent <= time && sent > Date.now() - patienceMs
  const meant = [...acts].flatMap(([answer, sent]) =>
    isMeant(sent) ? answer.then(ended, ended) : [],
  )
  const patience = new Promise((end) => setTimeout(end, patienceMs))
  if (meant.length > 0) await Promise.race([Promise.all(meant), patience])
  return last
}

export const tell = (channel: string, args: unknown[], meantFor: number): void =>
  send({ channel, args: packValues(args), workspace: meantFor })

const send = (message: PageMessage): void => post(JSON.stringify(message))

export function listen(event: string, listener: AnyListener): StopListening {
  const known = listeners.get(event) ?? new Set()
  listeners.set(event, known)
  // Wrapped, so that one function that listens twice stops once.
  const entry = { listener }
  known.add(entry)
  return () => void known.delete(entry)
}

/**
 * `save` runs before the open Workspace leaves the window: another one opens, or the window
 * closes. The switch waits for it, though not for long; a closing window doesn't.
 */
export function beforeLeaving(save: () => unknown): StopListening {
  const entry = { save }
  savers.add(entry)
  return () => void savers.delete(entry)
}

async function saveAll(): Promise<void> {
  // Fields commit when they are left.
  const { activeElement } = document
  if (activeElement instanceof HTMLElement) activeElement.blur()
  await Promise.allSettled([...savers].map(async ({ save }) => save()))
}

// A page that loads again is cut off before `pagehide`; a window that closes may skip the first.
for (const leaving of ['beforeunload', 'pagehide']) addEventListener(leaving, () => void saveAll())
