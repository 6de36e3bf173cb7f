const AT_ONCE = 16

/**
 * Does the same for many things, some at a time: a Study has hundreds of files. A
 * failure stops it once those under way have ended.
 */
export async function inGroups<T, R>(
  items: readonly T[],
  work: (item: T) => Promise<R>,
): Promise<R[]> {
  const done: R[] = []
  for (let start = 0; start < items.length; start += AT_ONCE) {
    const results = await Promise.allSettled(items.slice(start, start + AT_ONCE).map(work))
    for (const result of results) {
      if (result.status === 'rejected') throw result.reason
      done.push(result.value)
    }
  }
  return done
}
