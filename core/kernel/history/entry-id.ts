import { randomBytes } from 'node:crypto'

let previous = 0

/** Milliseconds since the epoch, strictly increasing within one process. */
function nextTime(): number {
  previous = Math.max(Date.now(), previous + 1)
  return previous
}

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
