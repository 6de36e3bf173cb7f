interface Known {
  /** Empty for words without an ID. */
  end: string
  /** No line has it any more: who pastes the words moves them. */
  isGone: boolean
}

/** Beyond so many, the words that were heard of first are forgotten. */
const MOST = 1000

/**
 * Which words had which ID, by Study. It outlives their editor: they may be pasted once that is closed, or
 * into the guide.
 */
const known = new Map<string, Known>()

const keyOf = (study: string, words: string): string => `${study}\n${words}`

export function rememberName(study: string, words: string, end: string, isGone = false): void {
  if (!study) return
  const key = keyOf(study, words)
  known.delete(key)
  known.set(key, { end, isGone })
  if (known.size > MOST) known.delete(known.keys().next().value!)
}

/** Empty for none. In a guide or survey, a copy means the same research question, too. */
export function recall(study: string, words: string, isShared: boolean): string {
  const found = known.get(keyOf(study, words))
  return found && (found.isGone || isShared) ? found.end : ''
}

/** Other words have this ID now: those that had it may come back, and mean another question. */
export function passOn(study: string, end: string): void {
  for (const [key, { isGone, ...found }] of known)
    if (isGone && found.end === end && key.startsWith(`${study}\n`))
      known.set(key, { ...found, isGone: false })
}
