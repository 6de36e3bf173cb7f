/**
 * Keeps the last answer to a long question for as long as its key is the same. One that failed is
 * asked for again.
 */
export function lastAnswer<T>(): (key: string, ask: () => Promise<T>) => Promise<T> {
  let last: { key: string; answer: Promise<T> } | null = null
  return (key, ask) => {
    if (last?.key === key) return last.answer
    const now = { key, answer: ask() }
    last = now
    now.answer.catch(() => {
      if (last === now) last = null
    })
    return now.answer
  }
}
