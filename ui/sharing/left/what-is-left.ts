import { plural } from '../../../core/base/text'
import type { LeftSession } from '../../../core/sharing/model/left-recordings'
import type { Sharing } from '../../../core/sharing/model/sharing'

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
export function whatIsLeft(left: readonly LeftSession[], via: Sharing['via']): string {
  const [by = null, ...others] = new Set(left.map((each) => each.by))
  const sessions = `${left.length === 1 ? 'Session' : 'Sessions'} ${inWords(left.map(({ name }) => name))}`
  const deleted =
    by === null
      ? `The ${sessions} ${left.length === 1 ? 'was' : 'were'} deleted.`
      : `${others.length === 0 ? by : 'Your team'} deleted the ${sessions}.`
  const [what, it] =
    left.flatMap(({ recordings }) => recordings).length === 1
      ? ['recording is', 'it']
      : ['recordings are', 'them']
  const where = via === 'git' ? `on this Mac; Sync leaves ${it} out` : 'in the folder'
  return `${deleted} The ${what} still ${where}.`
}
