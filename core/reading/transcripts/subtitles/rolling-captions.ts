import { plainText } from './cue-text'

const FEWEST = 3

/** How many lines at a cue's end the next one begins with. */
function repeated(above: readonly string[], below: readonly string[]): number {
  let most = Math.min(above.length, below.length)
  while (most > 0 && below.slice(0, most).some((line, at) => line !== above.at(at - most))) most--
  return most
}

/**
 * On a screen with two lines, automatic captions roll: each line stands below first, then above, and once
 * between the two. What the cue before ended with isn't said again.
 */
export function withoutRolledLines<Cue extends { said: string[] }>(
  cues: readonly Cue[],
): readonly Cue[] {
  const texts = cues.map(({ said }) => said.map(plainText).filter(Boolean))
  const repeats = texts.map((text, at) => repeated(texts[at - 1] ?? [], text))
  const rolling = repeats.filter((count) => count > 0).length
  if (rolling < FEWEST || rolling * 2 < cues.length) return cues
  // Without the time before each word
  return cues.map((cue, at) => ({ ...cue, said: texts[at]!.slice(repeats[at]) }))
}
