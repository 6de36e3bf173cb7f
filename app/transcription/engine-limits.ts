import { availableParallelism } from 'node:os'
import { plural } from '../../core/base/text'

const MINUTE_MS = 60_000
const LEAST_MINUTES = 5
const UNKNOWN_MINUTES = 60

/** Both engines of a job together take at most half of the machine. */
export function threads(processors = availableParallelism()): { words: number; speakers: number } {
  const all = Math.min(8, Math.max(2, Math.floor(processors / 2)))
  const words = Math.max(1, Math.round(all / 3))
  return { words, speakers: Math.max(1, all - words) }
}

/** Telling speakers apart may take as long as the recording plays. */
export const speakerTimeLimit = (duration: number | null): number =>
  Math.max(
    LEAST_MINUTES * MINUTE_MS,
    duration === null ? UNKNOWN_MINUTES * MINUTE_MS : duration * 1000,
  )

export const formatMinutes = (ms: number): string => plural(Math.round(ms / MINUTE_MS), 'minute')
