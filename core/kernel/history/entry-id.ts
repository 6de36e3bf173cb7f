import { randomBytes } from 'node:crypto'

const HOUR_MS = 60 * 60 * 1000
let previous = 0

/**
 * Milliseconds since the epoch, strictly increasing within one process, unless
 * its clock had a wrong date until now.
 */
function nextTime(): number {
  previous = Math.max(Date.now(), pastTime(previous) + 1)
  return previous
}

/** A time that has come, but for what clocks differ; 0 for others. */
export const pastTime = (time: number): number => (time < Date.now() + HOUR_MS ? time : 0)

/** Its text order is its time order; ids of one process strictly increase. */
export const newEntryId = (): string =>
  `${nextTime().toString(36).padStart(9, '0')}-${randomBytes(3).toString('hex')}`

/** The time of an event, which comes after every earlier one of this process. */
export const newEventTime = (): string => new Date(nextTime()).toISOString()

/** Milliseconds since the epoch of an entry's id, an agent run's or a log's file name; 0 for others. */
export function entryTime(name: string): number {
  const time = name.split('-', 1)[0] ?? ''
  return /^[0-9a-z]+$/i.test(time) ? Number.parseInt(time, 36) : 0
}

/** When an entry began; 0 for one from the future, made before the clock was put right. */
export const beganAt = (name: string): number => pastTime(entryTime(name))

/** By when they began. */
export function oldestFirst(names: readonly string[]): string[] {
  const sorted = names.toSorted()
  const future: string[] = []
  while (sorted.length > 0 && beganAt(sorted.at(-1)!) === 0) future.unshift(sorted.pop()!)
  return [...future, ...sorted]
}
