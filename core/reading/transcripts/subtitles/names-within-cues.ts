import { withSpeaker } from '../lines/named-line'
import { withSaidColons } from '../lines/said-colons'
import { STOPS } from '../lines/sentence-ends'
import { turnOn } from '../lines/turn'
import { isCommonName } from '../names/common-names'
import { looksLikeName } from '../names/name-shapes'
import { isNobody } from '../names/nobody'

/** A cue's times and its lines. */
interface SaidCue<Times> {
  times: Times
  said: string[]
}

/** Behind these begins a sentence, and a name may. */
const END = String.raw`${STOPS};\u037e)\]）】`
/** "Dr." ends no sentence. */
const WORD = `(?:(?:\\p{L}{1,4}\\.)+|[^\\s:：${END}]+)`
const BEGINS = `(?<=^|[\\n\\u2028]|[${END}]\\P{L}?\\s*)`
const NAME = new RegExp(`${BEGINS}${WORD}(?:\\s${WORD}){0,3}$`, 'u')
const COLON = /\s?:(?:\s+|$)|：\s*/g
const LONGEST = 60

/** Of a name's places. */
const SHARE = 1 / 4
/** Of all cues. */
const NEARLY_ALL = 0.95

/** "The price: …" comes once or twice. */
const MOST_SAID = 2

/** Stands where a cue is cut in two, and between two lines of one. Nobody writes these. */
const CUT = '\ue005'
const LINE = '\u2028'

interface Place {
  name: string
  /** Where it stands, and where the words behind it begin: maybe in the next. */
  at: CuePlace
  words: CuePlace
}

interface CuePlace {
  cue: number
  sign: number
}

/**
 * Some subtitles are a transcript's text, cut wherever a cue was full: names stand within cues, and across two of
 * them, as in "… home? Ana" and "Horvat: By bike." There, each name begins a cue.
 */
export function withNamesFirstInCues<Times>(
  cues: readonly SaidCue<Times>[],
): readonly SaidCue<Times>[] {
  const texts = cues.map(({ said }) => said.join(LINE))
  const found = placesIn(texts)
  if (areWhole(texts) || !areCut(found)) return cues
  for (const { name, at, words } of found.reverse()) {
    const own = texts[at.cue]!
    const before = own.slice(0, at.sign).trimEnd()
    if (at.cue === words.cue) texts[at.cue] = `${before}${before && CUT}${own.slice(at.sign)}`
    else {
      texts[at.cue] = before
      texts[words.cue] = `${name}: ${texts[words.cue]!.slice(words.sign)}`
    }
  }
  const names = new Set(found.map(({ name }) => name))
  const asSaid = (line: string) => {
    const { speaker } = withSpeaker(line)
    const words = names.has(speaker ?? '') ? line.search(/[:：]/) + 1 : 0
    return line.slice(0, words) + withSaidColons(line.slice(words))
  }
  return texts.flatMap((text, at) =>
    text.split(CUT).map((said) => ({ ...cues[at]!, said: said.split(LINE).map(asSaid) })),
  )
}

/** Where each cue begins with a name, two may share one, each on a line: nothing is cut there. */
function areWhole(texts: readonly string[]): boolean {
  const begun = texts.filter((text) => turnOn(text.split(LINE)[0]!, 0))
  return begun.length >= NEARLY_ALL * texts.length
}

/** Below a title or a sound, such a text begins with a name, and those two who speak most stand within cues, too. */
function areCut(found: readonly Place[]): boolean {
  if ((found[0]?.at.cue ?? 2) > 1) return false
  const places = new Map<string, Place[]>()
  for (const place of found) places.set(place.name, [...(places.get(place.name) ?? []), place])
  const [first, second] = [...places.values()].sort((a, b) => b.length - a.length)
  const areWithin = (own: readonly Place[]) =>
    own.filter(({ at }) => at.sign > 0).length >= SHARE * own.length
  return first !== undefined && second !== undefined && areWithin(first) && areWithin(second)
}

/** Where names that come again stand before a colon. */
function placesIn(texts: readonly string[]): Place[] {
  const flow = texts.join('\n')
  const colons = [...flow.matchAll(COLON)].map(({ index, 0: { length } }) => {
    const before = flow.slice(Math.max(0, index - LONGEST), index)
    return { index, before, behind: index + length }
  })
  const counts = new Map<string, number>()
  for (const { before } of colons) {
    const [words = ''] = NAME.exec(before) ?? []
    const name = withoutSentence(words.replace(/\s/g, ' '))
    if (name) counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  const names = namesAmong(counts)
  const placeOf = placesOf(texts)
  return colons.flatMap(({ index, before, behind }) => {
    const plain = before.replace(/\s/g, ' ')
    const name = names.find((each) => plain.endsWith(each))
    if (!name || !BEHIND.test(before.slice(0, -name.length))) return []
    return { name, at: placeOf(index - name.length), words: placeOf(behind) }
  })
}

/** "Dr. Ana", but not "It is fast. Ana" */
const withoutSentence = (words: string): string =>
  looksLikeName(words) ? words : words.replace(/^.*\. /, '')

const BEHIND = new RegExp(`${BEGINS}$`, 'u')

/** The longest first. "Yes. Ana" is nobody, where "Ana" comes more often. */
function namesAmong(counts: ReadonlyMap<string, number>): string[] {
  const all = [...counts].filter(
    ([name, count]) => (count > MOST_SAID || isCommonName(name)) && !isNobody(name),
  )
  return all
    .filter(
      ([name, count]) => !all.some(([other, more]) => more > count && name.endsWith(` ${other}`)),
    )
    .map(([name]) => name)
    .sort((a, b) => b.length - a.length)
}

/** Tells in which cue a sign of the whole text stands. */
function placesOf(texts: readonly string[]): (sign: number) => CuePlace {
  const cues = texts.flatMap((text, cue) =>
    Array.from({ length: text.length + 1 }, (_, sign) => ({ cue, sign })),
  )
  return (sign) => cues[sign] ?? cues.at(-1)!
}
