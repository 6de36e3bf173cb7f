/** A name's shape: up to four words, such as `Speaker 1` or `Dr. Ana María O’Neill`. */
export const NAME = String.raw`\p{L}[\p{L}\p{M}\d.'’_-]*(?: [\p{L}\p{M}\d.'’_-]+){0,3}`

const PREFIX = new RegExp(`^(${NAME})\\s*:\\s+(\\S.*)$`, 'su')

export interface Spoken {
  speaker: string | null
  text: string
}

/** Takes the speaker off the front of `Moderator: Hello`. */
export function withSpeaker(text: string): Spoken {
  const [, speaker, words] = PREFIX.exec(text) ?? []
  return speaker && words ? { speaker, text: words.trim() } : { speaker: null, text }
}
