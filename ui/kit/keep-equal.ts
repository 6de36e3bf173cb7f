type Plain = Record<string, unknown>

const isPlain = (value: object): value is Plain => Object.getPrototypeOf(value) === Object.prototype

/**
 * The new answer with the old one's parts put in wherever they are equal. What
 * didn't change keeps its identity, so it isn't drawn again after a reload.
 * `now` is used up: copying it would take longer than drawing.
 */
export function keepEqual<T>(old: unknown, now: T): T {
  if (old === now || typeof old !== 'object' || typeof now !== 'object' || !old || !now) return now
  let same = true
  if (Array.isArray(now)) {
    if (!Array.isArray(old)) return now
    for (let at = 0; at < now.length; at++) {
      const part = now[at]
      if (typeof part === 'object') now[at] = keepEqual(old[at], part)
      if (now[at] !== old[at]) same = false
    }
    return (same && old.length === now.length ? old : now) as T
  }
  if (!isPlain(old) || !isPlain(now)) return now
  let keys = 0
  for (const key in now) {
    const part = (now as Plain)[key]
    if (typeof part === 'object') (now as Plain)[key] = keepEqual(old[key], part)
    if ((now as Plain)[key] !== old[key] || !(key in old)) same = false
    keys++
  }
  for (const _ in old) keys--
  return (same && keys === 0 ? old : now) as T
}
