import { BRACKET, TIME } from './clock-time'
import { hasColon, takingTurns } from './named-line'
import { isSentence } from './timed-line'

/** A line that begins with what may be somebody's name. */
export interface Turn {
  /** Of its line. */
  index: number
  name: string
  /** Where on its line the name begins. */
  at: number
  /** Where the colon or bracket stands that tells, or -1 where only a time does. */
  signAt: number
  /** A time stands on the line, too. */
  isTimed: boolean
  /** Something is said on the line. */
  hasWords: boolean
}

/** Nobody's name has more words; "On a scale from 1 to 10: how easy was it?" does. */
const MOST_WORDS = 6
const LONGEST = 80

export const SPAN = `${TIME}(?:\\s*(?:-->|[-–—~→])\\s*${TIME})?`
export const IN_BRACKETS = `${BRACKET.open}${SPAN}${BRACKET.close}`
/** A time, or two, as they stand before or behind a name. */
export const STAMP = `(?:${IN_BRACKETS}|${SPAN})`
export const IS_TIME = new RegExp(`^${STAMP}$`, 'u')
export const BEGINS_WITH_TIME = new RegExp(`^(?:${STAMP}|#\\d{1,2}:\\d)`, 'u')
/** The same before whatever follows it. */
export const AHEAD = `(?:(?:${STAMP}|#[\\d:]+(?:[-.,]\\d+)?#)(?:\\s*[-–—|])?\\s+)`
/** No time, and no colon that others would see first. */
export const ANYBODY = `(?!\\s|${STAMP}(?:\\s|$))(?:(?!:\\s|：).){1,${LONGEST}}?`

const form = (shape: string) => new RegExp(`^${shape}`, 'su')
const FORMS = [
  // `0:05 Ana: words`, `Ana (0:05): words`, `Ana:`
  form(`(${AHEAD}?)(${ANYBODY})(\\s*(?:${IN_BRACKETS}\\s*)?)(:(?=\\s|$)|：)\\s*(.*)$`),
  // `Ana 0:05`, `Ana (0:05) words`
  form(`()(${ANYBODY})(\\s+${STAMP}$|\\s*${IN_BRACKETS})()(.*)$`),
  // `[Ana] 0:05 words`
  form(`(\\[)(${ANYBODY})(\\]\\s*${STAMP})()(.*)$`),
]

/** Also the question mark of Greek, which looks like a semicolon. Some write all words in quotes. */
export const ASKS = /[?？؟;\u037e]["”“»«」』]*$/

/**
 * Nobody has these in their name, but for a Hebrew title as in `ד"ר`; a program's lines do, and times, and sentences
 * that end without a blank. In "So I (Bo: Mhm.) went home" listens somebody.
 */
const NO_NAME =
  /(?<!\p{Script=Hebrew})"|"(?!\p{Script=Hebrew})|[`={}<>;。！？]|\([^)]*$|\d:\d\d|[\p{Script=Han}\p{Script=Hiragana}]\.\p{Script=Han}/u

export const mayBeName = (name: string): boolean =>
  /^(?:\p{L}|\d.*\p{L}|\+\d|#\d{1,3}$)/su.test(name) &&
  !NO_NAME.test(name) &&
  name.replace(/\s*\([^()]*\)/g, '').split(/\s+/).length <= MOST_WORDS

export function turnOn(line: string, index: number): Turn | null {
  if (!hasColon(line)) return null
  for (const shape of FORMS) {
    const [, before = '', name, behind = '', colon, words] = shape.exec(line) ?? []
    if (!name || !mayBeName(name) || (!colon && isSentence(name))) continue
    const at = before.length
    return {
      index,
      name,
      at,
      signAt: colon ? at + name.length + behind.length : before === '[' ? 0 : -1,
      isTimed: /\d/.test(before + behind),
      hasWords: Boolean(words),
    }
  }
  return null
}

const known = new WeakMap<readonly string[], readonly (Turn | null)[]>()

/** For each of the lines. Most forms of a transcript leave them as they are, and the next asks again. */
export function turnsOn(lines: readonly string[]): readonly (Turn | null)[] {
  const turns = known.get(lines) ?? lines.map((line, index) => (line ? turnOn(line, index) : null))
  known.set(lines, turns)
  return turns
}

/** Lines in which whoever takes turns stands where others look for a name. */
export function usualTurns(lines: readonly string[]): Set<number> {
  const names = turnsOn(lines).map((turn) => turn?.name)
  const again = takingTurns(names)
  return new Set(names.flatMap((name, index) => (name && again.has(name) ? [index] : [])))
}
