export interface TypedCount {
  text: string
  /** From 1. */
  line: number
}

const NUMBER = '(?:two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|\\d{1,3})'
const PEOPLE = '(?:participants|people|users|interviewees|respondents|customers|admins|of\\s+them)'

/** Not the end of “sixty-two” or “1,200”. */
const BEGIN = '(?<![\\w-]|\\d[.,])'

/** From the most telling form to the plainest, so that `3 of 8 users` is found whole. */
const FORMS = [
  /(?<![\d/])\d{1,3} ?\/ ?\d{1,3}(?![\d/])/g,
  new RegExp(
    `${BEGIN}${NUMBER}(?:\\s+(?:out\\s+)?of(?:\\s+the)?\\s+${NUMBER})?\\s+${PEOPLE}\\b`,
    'gi',
  ),
  new RegExp(`${BEGIN}\\d{1,3}\\s+(?:out\\s+)?of(?:\\s+the)?\\s+\\d{1,3}\\b`, 'gi'),
]

/** Counts written into prose by hand: they go stale, where derived ones don't. */
export function typedCounts(text: string): TypedCount[] {
  const counts: TypedCount[] = []
  for (const [index, line] of text.split('\n').entries()) {
    if (/^\s*(?:```|~~~)/.test(line)) continue
    const taken: [start: number, end: number][] = []
    for (const form of FORMS) {
      for (const match of line.matchAll(form)) {
        const start = match.index
        const end = start + match[0].length
        if (taken.some(([from, to]) => start < to && from < end)) continue
        taken.push([start, end])
        counts.push({ text: match[0], line: index + 1 })
      }
    }
  }
  return counts
}
