import { TIME } from '../lines/clock-time'
import { takingTurns } from '../lines/named-line'
import { AHEAD, ANYBODY, mayBeName, turnsOn } from '../lines/turn'
import { isCommonName, isFirstName } from '../names/common-names'
import { countNames, HAS_SIGN, kindOf, looksLikeName, SMALL } from '../names/name-shapes'
import { factsAbove } from '../speakers/facts-above'
import { speakingNames } from '../speakers/speaking-names'

const anyOf = (names: readonly string[]): string =>
  names.map((name) => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')).join('|')

/** `Lukas; Words`, where nobody else has that name */
const ONCE = new RegExp(`^(${AHEAD}?)(${ANYBODY});\\s+(?!${SMALL})`, 'su')

/**
 * Lines in which a slip behind a speaker's name is mended: `Ana; words`, `Ana:words`, `Ana – words`. A
 * forgotten colon is sure in `Ana Ruiz Words` alone: "Ana" may as well be somebody who is spoken of.
 */
export function withoutMistypedColons(written: readonly string[]): readonly string[] {
  const lines = withUsualCapitals(withGluedNames(withSingleColons(written)))
  const turns = turnsOn(lines).filter((turn) => turn !== null)
  const usual = new Map(turns.map(({ index, name }) => [index, name]))
  const names = [
    ...new Set([...speakingNames(turns, lines)].map((name) => name.replace(/[:：]+$/, ''))),
  ]
  // Of "Ana" and "Ana Ruiz", the longer one is meant.
  names.sort((a, b) => b.length - a.length)
  const whole = names.filter((name) => /[\s\d]/.test(name))
  const roles = names.filter((name) => isCommonName(name) && !isFirstName(name) && name.length > 3)
  const slips = [
    new RegExp(`^(${AHEAD}?)(${anyOf(names)})\\s*[.,]?[:;]+\\s*(?=\\S)`, 'u'),
    new RegExp(`^(${AHEAD}?)(${anyOf(names)})\\s*[-–—]\\s+(?=\\S)`, 'u'),
    // `Interviewer. Why?`
    ...(roles.length > 0
      ? [new RegExp(`^(${AHEAD}?)(${anyOf(roles)})\\.\\s+(?=\\p{Lu})`, 'u')]
      : []),
    ...(whole.length > 0 ? [new RegExp(`^(${AHEAD}?)(${anyOf(whole)})\\s+(?=\\p{Lu})`, 'u')] : []),
  ]
  // `Ana 0:05 words`, where a name and a time stand above the others' words
  const besideTime = new RegExp(`^(${anyOf(names)})\\s+(${TIME})\\s+(?=\\S)`, 'u')
  if (names.length === 0) return lines
  const known = new Set(names)
  // Above the first turn, "P7 – session notes" is a title, and "AR – Ana, 34" tells who is who.
  const again = takingTurns(turns.map(({ name }) => name))
  const begin = turns.find(({ name }) => known.has(name) && again.has(name))?.index ?? 0
  // With a name, or a sign or time before it. Most lines begin with neither, and are left at once.
  const mayBegin = new RegExp(`^(?:${anyOf(names)}|[^\\p{L}])`, 'u')
  const mended = lines.map((line, index) => {
    const once = index > begin && line.includes(';') ? ONCE.exec(line)?.[2] : undefined
    if (once && isCommonName(once)) return line.replace(ONCE, '$1$2: ')
    if (known.has(usual.get(index) ?? '') || !mayBegin.test(line)) return line
    const isSure = usual.has(index) || index < begin
    const slip = slips.find((each, at) => (at === 0 || !isSure) && each.test(line))
    return slip ? line.replace(slip, '$1$2: ') : line.replace(besideTime, '$1 ($2) ')
  })
  return mended.some((line, index) => line !== lines[index]) ? mended : lines
}

/** `話し手：：words`. The colon of a time is none. */
const DOUBLED = /^((?:[^:：]|\d:(?=\d)){1,80})[:：]\s*：[\s：]*/u

const withSingleColons = (lines: readonly string[]): readonly string[] =>
  lines.some((line) => DOUBLED.test(line))
    ? lines.map((line) => line.replace(DOUBLED, '$1：'))
    : lines

/** A Turkish İ has two signs in small letters. */
const small = (name: string): string => name.toLowerCase().replace('\u0307', '')

/**
 * `ana: words` or `ANA: words`, among many of Ana's; above them all stays who was there. "Simply: …" and
 * "simply: …" are nobody.
 */
function withUsualCapitals(lines: readonly string[]): readonly string[] {
  const turns = turnsOn(lines)
  const begun = turns.filter((turn) => turn !== null)
  const counts = countNames(begun)
  const usual = new Map<string, string>()
  for (const name of counts.keys()) if (!usual.has(small(name))) usual.set(small(name), name)
  if (usual.size === counts.size) return lines
  const speaking = speakingNames(begun, lines)
  const facts = new Set(factsAbove(begun, lines).map(({ index }) => index))
  return lines.map((line, index) => {
    const { name = '', at = 0 } = turns[index] ?? {}
    const own = usual.get(small(name)) ?? name
    const isSlip = own !== name && speaking.has(own) && !facts.has(index)
    return isSlip ? `${line.slice(0, at)}${own}${line.slice(at + name.length)}` : line
  })
}

/** "Nutzer:innen sagen" is one word. */
const GLUED = new RegExp(`^(${AHEAD}?)(${ANYBODY}):(?!${SMALL}|[\\s\\d:/])`, 'su')

/** Who forgets the blank behind one speaker's colon does so behind that of somebody who speaks once, too. */
function withGluedNames(lines: readonly string[]): readonly string[] {
  const usual = turnsOn(lines)
  const again = takingTurns(usual.map((turn) => turn?.name))
  const names = lines.map((line, index) => {
    const name = line.includes(':') ? (GLUED.exec(line)?.[2] ?? '') : ''
    // `Ana:No, never: it was gone.`
    return !usual[index] || usual[index].name.startsWith(`${name}:`) ? name : ''
  })
  // `B3:words`, beside `B1: words`
  const signed = new Set(
    usual.flatMap((turn) => (turn && HAS_SIGN.test(turn.name) ? kindOf(turn.name) : [])),
  )
  const isSure = (name: string) =>
    again.has(name) || (HAS_SIGN.test(name) && signed.has(kindOf(name)))
  if (!names.some(isSure)) return lines
  const mayBegin = (name = '') => mayBeName(name) && looksLikeName(name)
  const parted = lines.map((line, index) =>
    mayBegin(names[index]) ? line.replace(GLUED, '$1$2: ') : line,
  )
  const turns = turnsOn(parted).filter((turn) => turn !== null)
  const speaking = speakingNames(turns, parted)
  return lines.map((line, index) => (speaking.has(names[index]!) ? parted[index]! : line))
}
