/**
 * The new answer, built from the old one's parts wherever they are equal. What
 * didn't change keeps its identity, so it isn't drawn again after a reload.
 */
export function keepEqual<T>(old: unknown, now: T): T {
  if (Object.is(old, now)) return now
  if (typeof old !== 'object' || typeof now !== 'object' || !old || !now) return now
  if (Array.isArray(now)) {
    if (!Array.isArray(old)) return now
    let same = old.length === now.length
    const parts = now.map((part, index) => {
      const kept = keepEqual(old[index], part)
      same &&= kept === old[index]
      return kept
    })
    return (same ? old : parts) as T
  }
  if (!isPlain(old) || !isPlain(now)) return now
  const keys = Object.keys(now)
  let same = keys.length === Object.keys(old).length
  const parts: Record<string, unknown> = {}
  for (const key of keys) {
    parts[key] = keepEqual(old[key], now[key])
    same &&= key in old && parts[key] === old[key]
  }
  return (same ? old : parts) as T
}

const isPlain = (value: object): value is Record<string, unknown> =>
  Object.getPrototypeOf(value) === Object.prototype
