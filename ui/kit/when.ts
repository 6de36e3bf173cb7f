const time = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' })
const day = new Intl.DateTimeFormat(undefined, { day: 'numeric', month: 'short' })

const isSameDay = (a: Date, b: Date): boolean => a.toDateString() === b.toDateString()

/** `14:05` for today, else `12 Nov, 09:30`. */
export function when(iso: string, now = new Date()): string {
  const at = new Date(iso)
  return isSameDay(at, now) ? time.format(at) : `${day.format(at)}, ${time.format(at)}`
}

/** In the middle of a sentence: `today at 14:05`, `12 Nov at 09:30`. */
export function whenInSentence(iso: string, now = new Date()): string {
  const at = new Date(iso)
  return `${isSameDay(at, now) ? 'today' : day.format(at)} at ${time.format(at)}`
}

/** What mostly happened just now: `14:05`, `yesterday 17:41`, `12 Nov 09:30`. */
export function whenLately(ms: number, now: number): string {
  const at = new Date(ms)
  const today = new Date(now)
  if (isSameDay(at, today)) return time.format(at)
  const yesterday = new Date(now)
  yesterday.setDate(today.getDate() - 1)
  return `${isSameDay(at, yesterday) ? 'yesterday' : day.format(at)} ${time.format(at)}`
}
