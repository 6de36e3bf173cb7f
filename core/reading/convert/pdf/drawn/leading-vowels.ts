import type { Sign } from './drawn-signs'

/** Vowels that stand before the letter behind which they are typed and spoken. */
const LEADS =
  /^[\u093f\u09bf\u09c7\u09c8\u0a3f\u0abf\u0b47\u0bc6-\u0bc8\u0d46-\u0d48\u0dd9-\u0ddb\u1031\u17c1-\u17c3]$/u

/** The strokes that join a letter to the next one. */
const JOINS = '[\u094d\u09cd\u0a4d\u0acd\u0b4d\u0d4d\u0dca]'
const ENDS_JOINED = new RegExp(`${JOINS}$`, 'u')
const JOINED_LETTERS = new RegExp(`^(?:\\p{L}[\u093c\u09bc]?${JOINS})*\\p{L}[\u093c\u09bc]?`, 'u')

export const mayLead = ({ text }: Sign): boolean => LEADS.test(text)

/** Some programs draw it first, and don't say what it belongs to: it then stands behind the last letter. */
export const leads = (vowel: Sign, before: Sign | undefined): boolean =>
  mayLead(vowel) && (!before || vowel.x > before.end - vowel.size / 5)

/** The signs of a line from left to right, where only a vowel that was drawn first stands alone. */
export function withVowelsBehind(signs: readonly Sign[]): Sign[] {
  const whole: Sign[] = []
  let vowel: Sign | null = null
  /** Of the first letter behind it. */
  let start = Number.POSITIVE_INFINITY
  for (const sign of signs) {
    if (vowel && (mayLead(sign) || !/^\p{L}/u.test(sign.text))) {
      whole.push(vowel)
      vowel = null
    }
    if (mayLead(sign)) {
      vowel = sign
      start = sign.x
      continue
    }
    const x = vowel ? Math.min(start, sign.x) : sign.x
    start = Number.POSITIVE_INFINITY
    if (!vowel || ENDS_JOINED.test(sign.text)) whole.push({ ...sign, x })
    else {
      const behind = vowel.text
      const text = sign.text.replace(JOINED_LETTERS, (letters) => letters + behind)
      whole.push({ ...sign, x, text: text.normalize('NFC') })
      vowel = null
    }
  }
  return vowel ? [...whole, vowel] : whole
}
