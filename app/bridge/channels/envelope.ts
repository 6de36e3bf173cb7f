import type { UnreadableFile } from '../../../core/kernel/model/unreadable-files'

/**
 * What travels between the page and the main process, as JSON. Each Workspace opened has a
 * number: the page sends the one it was last told, so that a save meant for the Workspace
 * before can't land in the one that replaced it.
 */
export type PageMessage = PageRequest | { saved: true }

export interface PageRequest {
  /** Absent when no answer is awaited. */
  id?: number
  channel: string
  args: Values
  workspace: number
  /** A view that asks again after each change shows the answer. */
  shows?: boolean
}

export type MainMessage =
  /** Another Workspace is about to open: the page saves what is being written, then says so. */
  | { save: true }
  | { id: number; result: Values; workspace?: number; unreadable?: UnreadableFile[] }
  | { id: number; error: string; kind?: unknown }
  | { event: string; args: Values; workspace?: number }

/** Values in order. JSON has no `undefined`, but an absent argument isn't null: its place is noted. */
export type Values = { list: unknown[]; absent?: number[] }

export function packValues(values: readonly unknown[]): Values {
  const list = [...values]
  while (list.length && list.at(-1) === undefined) list.pop()
  const absent = list.flatMap((value, place) => (value === undefined ? [place] : []))
  return absent.length ? { list, absent } : { list }
}

export function unpackValues({ list, absent }: Values): unknown[] {
  for (const place of absent ?? []) list[place] = undefined
  return list
}
