import { plural } from '../../../core/base/text'
import type { LeftSession } from '../../../core/sharing/model/left-recordings'

/** A whole Study may have been deleted. */
const NAMED = 3

/** `“Kim”, “Lee” and 4 others`. */
function inWords(names: readonly string[]): string {
  const more = names.length - NAMED
  const shown = names.slice(0, NAMED).map((name) => `“${name}”`)
  const all = more > 0 ? [...shown, plural(more, 'other')] : shown
  return all.join(', ').replace(/, ([^,]*)$/, ' and $1')
}

/** Whoever deleted a Session may have done so as somebody withdrew. */
export function whatIsLeft(left: readonly LeftSession[]): string {
  const [by, ...others] = new Set(left.map((each) => each.by))
  const sessions = `${left.length === 1 ? 'Session' : 'Sessions'} ${inWords(left.map(({ name }) => name))}`
  const [what, it] =
    left.flatMap(({ recordings }) => recordings).length === 1
      ? ['recording is', 'it']
      : ['recordings are', 'them']
  return `${others.length === 0 ? by : 'Your team'} deleted the ${sessions}. The ${what} still on this Mac; Sync leaves ${it} out.`
}
