export const now = (): string => new Date().toISOString()

/** The researcher's day, `YYYY-MM-DD`: late in the evening not yet the next one. */
export function today(): string {
  const date = new Date()
  const pad = (n: number) => String(n).padStart(2, '0')
  return `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`
}

/** Whether a value is a day that exists, written `YYYY-MM-DD`. */
export const isDay = (value: unknown): value is string =>
  typeof value === 'string' &&
  /^\d{4}-\d{2}-\d{2}$/.test(value) &&
  !Number.isNaN(Date.parse(value)) &&
  new Date(value).toISOString().slice(0, 10) === value

/** Whole seconds as `m:ss`, or `h:mm:ss` from an hour on. */
export function clock(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds))
  const pad = (n: number) => String(n).padStart(2, '0')
  const hours = Math.floor(whole / 3600)
  const minutes = Math.floor((whole % 3600) / 60)
  return hours > 0 ? `${hours}:${pad(minutes)}:${pad(whole % 60)}` : `${minutes}:${pad(whole % 60)}`
}

/** A recording's length, to the nearest second; false while nobody knows it. */
export const formatDuration = (seconds: number | null): string | false =>
  seconds !== null && clock(Math.round(seconds))

/** Seconds as records keep them. */
export const hundredths = (seconds: number): number => Math.round(seconds * 100) / 100

/** A typed time in seconds (`754`, `12:34.5`, `1:02:03`, wide as `１：０２`), or null. */
export function parseTime(text: string): number | null {
  const parts = text.normalize('NFKC').trim().split(':')
  const last = parts.length - 1
  if (last > 2) return null
  let seconds = 0
  for (const [index, part] of parts.entries()) {
    if (!(index === last ? /^\d+(\.\d+)?$/ : /^\d+$/).test(part)) return null
    seconds = seconds * 60 + Number(part)
  }
  return seconds
}
