const spelled = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium' })

/** A day kept as `YYYY-MM-DD`, as people write it. */
export const spelledDay = (day: string): string => {
  const date = new Date(`${day}T12:00`)
  return Number.isNaN(date.getTime()) ? day : spelled.format(date)
}
