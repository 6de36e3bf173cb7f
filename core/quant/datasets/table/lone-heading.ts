import type { Rows } from '../../../reading/tables/csv'
import { norm } from '../../model/answers'

/** A question above the headers of its options, alone in its row. */
export interface LoneHeading {
  text: string
  /** The first of its columns, and the one behind the last. */
  from: number
  end: number
}

/** So many respondents tell what is answered in a column. */
const ENOUGH_ROWS = 100
/** The points from 0 to 10. */
const MOST_ANSWERS = 11

/**
 * A title stands alone above the headers, too: but not where the columns from there on hold the same
 * few answers, as an x or their own header.
 */
export function loneHeading([above = [], headers = [], ...rows]: Rows): LoneHeading | undefined {
  const from = above.findIndex(Boolean)
  const some = rows.slice(0, ENOUGH_ROWS)
  const answersIn = (column: number) => {
    const option = norm(headers[column] ?? '')
    const given = some.map((row) => norm(row[column] ?? '')).filter(Boolean)
    return new Set(given.map((answer) => (answer === option ? 'x' : answer)))
  }
  const shared = new Set<string>()
  let end = from
  for (; headers[end]; end++) {
    const given = answersIn(end)
    const known = [...given].filter((answer) => shared.has(answer)).length
    const isAlike = known === given.size || (known > 0 && shared.size > 1)
    if (shared.size > 0 && !isAlike) break
    for (const answer of given) shared.add(answer)
    if (shared.size > MOST_ANSWERS) break
  }
  return from > 0 && end - from > 1 ? { text: above[from]!, from, end } : undefined
}
