/** In Persian and Indian words, signs that nobody sees part or join two letters. */
const SIGN = String.raw`[\p{L}\p{M}\u200c\u200d\d.'’_-]`
/** A name's shape: up to four words, such as `Speaker 1`, and what a bracket says of them: `Bo Ray (Guest)`. */
export const NAME = String.raw`\p{L}${SIGN}*(?: ${SIGN}+){0,3}(?: \([^():]{1,40}\))?`

/** The wide colon of Japanese and Chinese needs no blank behind it. */
const PREFIX = new RegExp(`^(${NAME})\\s*(?::\\s+|：\\s*)(\\S.*)$`, 'su')

/** Most lines have none, and are read at once. */
export const hasColon = (line: string): boolean => line.includes(':') || line.includes('：')

export interface Spoken {
  speaker: string | null
  text: string
}

/** Takes the speaker off the front of `Moderator: Hello`. */
export function withSpeaker(text: string): Spoken {
  if (!hasColon(text)) return { speaker: null, text }
  const [, speaker, words] = PREFIX.exec(text) ?? []
  return speaker && words ? { speaker, text: words.trim() } : { speaker: null, text }
}

/** Those names that speak more than once: who writes "Note: see below" does it once. */
export function takingTurns(names: Iterable<string | null | undefined>): Set<string> {
  const seen = new Set<string>()
  const again = new Set<string>()
  for (const name of names) if (name) (seen.has(name) ? again : seen).add(name)
  return again
}

const ALONE = new RegExp(`^(${NAME})\\s*[:：]$`, 'u')

/** `Ana:`, above her words */
export const loneName = (line: string): string | undefined => ALONE.exec(line)?.[1]

/**
 * Lines in which a name that stands above its words is put before them; their numbers stay. Some programs
 * write a name, too, where they understood nothing.
 */
export function withNamesBeside(lines: readonly string[], known: ReadonlySet<string>): string[] {
  const again = takingTurns(lines.map((line) => loneName(line) ?? withSpeaker(line).speaker))
  const speakers = new Set([...again, ...known])
  const beside = [...lines]
  let above: number | null = null
  for (const [index, line] of lines.entries()) {
    if (!line) continue
    if (above !== null) beside[above] = ''
    if (above !== null && !loneName(line) && !speakers.has(withSpeaker(line).speaker ?? ''))
      beside[index] = `${lines[above]} ${line}`
    above = speakers.has(loneName(line) ?? '') ? index : null
  }
  if (above !== null) beside[above] = ''
  return beside
}
