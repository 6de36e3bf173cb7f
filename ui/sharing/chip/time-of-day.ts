/**
 * Formats a moment as a clock time, with a day before it unless it is today, in the locale and
 * time zone of the machine.
 */
const time = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' })
const day = new Intl.DateTimeFormat(undefined, { day: 'numeric', month: 'short' })

/** `14:05`, `yesterday 17:41`, `12 Nov 09:30`. */
export function timeOfDay(at: number, now: number): string {
  const clock = time.format(at)
  const date = new Date(at).toDateString()
  const before = new Date(now)
  if (date === before.toDateString()) return clock
  // Only after the test for today, since it changes `before` in place. On the 1st, day 0 rolls
  // back to the last day of the month before.
  before.setDate(before.getDate() - 1)
  return `${date === before.toDateString() ? 'yesterday' : day.format(at)} ${clock}`
}
