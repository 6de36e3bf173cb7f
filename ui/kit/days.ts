const spelled = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium' })

/** For a date's field: without it, a year takes six digits, and such a day is saved nowhere. */
export const LAST_DAY = '9999-12-31'

/** A day kept as `YYYY-MM-DD`, as people write it. */
export const spelledDay = (day: string): string => {
  const date = new Date(`${day}T12:00`)
  return Number.isNaN(date.getTime()) ? day : spelled.format(date)
}

/**
 * Many people type a year's last two digits: a field takes them for the year 26. Research is as old as the
 * Documents that are brought in, so “98” is of the last century.
 */
export const wholeYear = (day: string): string =>
  day.replace(/^00(?=(\d)\d-)/, (_, decade) => (decade < 8 ? '20' : '19'))
