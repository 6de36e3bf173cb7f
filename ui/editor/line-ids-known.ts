/** Beyond so many, the words that were heard of first are forgotten. */
const MOST = 1000

/**
 * Which words had which ID, by Study: they may be pasted once their editor is closed, or into the guide.
 * An empty one for words without any.
 */
const known = new Map<string, string>()

const keyOf = (study: string, words: string): string => `${study}\n${words}`

export function remember(study: string, words: string, end: string): void {
  const key = keyOf(study, words)
  known.delete(key)
  known.set(key, end)
  if (known.size > MOST) known.delete(known.keys().next().value!)
}

export const recall = (study: string, words: string): string => known.get(keyOf(study, words)) ?? ''
