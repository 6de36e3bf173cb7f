import { lcs, matchLines, type Pair } from '../../base/join/lcs'
import { asMapping, type Mapping } from '../../base/yaml'
import { dataText, type Lists, type YamlValue } from './yaml-values'

/** A speaker's name; null for somebody unnamed, undefined in a list of something else. */
type Name = unknown

const speakerOf = ({ value }: YamlValue): Name => asMapping(value)?.speaker
const wordsOf = (line: YamlValue): string => String(asMapping(line.value)?.text ?? dataText(line))

interface NamedLines {
  /** With every speaker called as both call them in the end. */
  lists: Lists
  /** A line as its speaker is called once somebody has chosen a name. */
  named(line: YamlValue): YamlValue
}

/** What two names for one speaker become; who had to choose may choose otherwise. */
type Choose = (speaker: Name, first: Name, second: Name) => { name: Name; isChosen: boolean }

/**
 * Settles who speaks in a transcript before what is said there: naming a speaker changes hundreds of
 * lines, in which a colleague corrects words.
 */
export function withNamesSettled([old, ...sides]: Lists, choose: Choose): NamedLines {
  const [first, second] = sides.map((side) => speakersIn(old, side)) as [Speakers, Speakers]
  const names = new Map<Name, Name>()
  /** Other questions are the same ones whatever is chosen here, so these keep their old name until the end. */
  const chosen = new Map<Name, Name>()
  /** Those whom somebody made one with another. */
  const merged = new Set<Name>()
  const nameOf = (speaker: Name): Name => {
    if (names.has(speaker)) return names.get(speaker)
    names.set(speaker, speaker) // two may have merged the same speakers, each into the other one
    const { name, isChosen } = choose(speaker, first.given.get(speaker), second.given.get(speaker))
    const isOther = [first, second].some(
      ({ given }) => given.get(speaker) === name && given.get(name) === name,
    )
    if (isChosen) chosen.set(speaker, name)
    else names.set(speaker, isOther ? nameOf(name) : name)
    if (isOther) merged.add(speaker)
    return names.get(speaker)
  }
  for (const speaker of first.given.keys()) nameOf(speaker)
  const settled = ({ lines, speakerIn, isGiven }: Speakers): YamlValue[] =>
    lines.map((line) => {
      const speaker = speakerIn(line)
      const name = names.has(speaker) ? names.get(speaker) : speaker
      // Whoever did that didn't know of a line that the other gave to them.
      const isKept = isGiven(line) && speaker === speakerOf(line) && merged.has(speaker)
      return isKept ? line : spokenBy(line, name)
    })
  const before = old.map((line) => spokenBy(line, names.get(speakerOf(line))))
  return {
    lists: [before, settled(first), settled(second)],
    named: (line) =>
      chosen.has(speakerOf(line)) ? spokenBy(line, chosen.get(speakerOf(line))) : line,
  }
}

const spokenBy = (line: YamlValue, speaker: Name): YamlValue =>
  speaker === speakerOf(line) ? line : { value: { ...(line.value as object), speaker }, node: null }

interface Speakers {
  lines: YamlValue[]
  /** What this side calls each speaker. */
  given: ReadonlyMap<Name, Name>
  /** Who speaks in one of its lines, as that speaker was called before. */
  speakerIn(line: YamlValue): Name
  /** Whether it was another speaker's before. */
  isGiven(line: YamlValue): boolean
}

function speakersIn(old: YamlValue[], lines: YamlValue[]): Speakers {
  const heard = new Map(old.map((line) => [speakerOf(line), [] as Name[]]))
  const before = new Map<YamlValue, Name>()
  for (const [was, now] of sameLines(old, lines)) {
    const speaker = speakerOf(old[was]!)
    before.set(lines[now]!, speaker)
    heard.get(speaker)!.push(speakerOf(lines[now]!))
  }
  const speaking = new Set(lines.map(speakerOf))
  const areAll = (names: readonly Name[] = [], name: Name) =>
    names.length > 1 && names.every((each) => each === name)
  // Somebody had mixed up who asks and who answers.
  const isSwapped = (speaker: Name, [other]: readonly Name[]) =>
    other !== speaker && areAll(heard.get(speaker), other) && areAll(heard.get(other), speaker)
  // Who has a line left is still called so, whoever the others were given to.
  const given = new Map(
    [...heard].map(([speaker, names]) => [
      speaker,
      speaking.has(speaker) && !isSwapped(speaker, names) ? speaker : nameInMost(names, speaker),
    ]),
  )
  const speakers = new Map([...given].map(([speaker, name]) => [name, speaker]))
  const isGiven = (line: YamlValue) =>
    before.has(line) && given.get(before.get(line)) !== speakerOf(line)
  const speakerIn = (line: YamlValue): Name => {
    const name = speakerOf(line)
    if (before.has(line) && !isGiven(line)) return before.get(line)
    return given.get(name) === name || !speakers.has(name) ? name : speakers.get(name)
  }
  return { lines, given, speakerIn, isGiven }
}

function nameInMost(names: Name[], otherwise: Name): Name {
  const middle = names.sort()[names.length >> 1]
  return 2 * names.filter((name) => name === middle).length > names.length ? middle : otherwise
}

/**
 * Each line by itself, with what either made of it. Where one split a line or joined some, these are one
 * part: a correction of the other would stand there twice.
 */
export function lineByLine([old, ...sides]: Lists): Lists[] {
  const [first, second] = sides.map((side) => editsOf(old, side)) as [Edits, Edits]
  const found: Lists[] = []
  for (let at = 0; at <= old.length; ) {
    found.push(...addedBy(first.added[at]!, second.added[at]!))
    if (at === old.length) break
    let end = at + 1
    while (first.isTied[end - 1] || second.isTied[end - 1]) end++
    const linesIn = ({ lines, added }: Edits) =>
      lines.slice(at, end).flatMap((own, n) => (n > 0 ? [...added[at + n]!, ...own] : own))
    found.push([old.slice(at, end), linesIn(first), linesIn(second)])
    at = end
  }
  return found
}

interface Edits {
  /** What became of each old line. */
  lines: YamlValue[][]
  /** Whether an old line was joined with the next one. */
  isTied: boolean[]
  /** New lines, by the place of the old one behind them. */
  added: YamlValue[][]
}

function editsOf(old: YamlValue[], side: YamlValue[]): Edits {
  const lines = old.map((): YamlValue[] => [])
  const isTied = old.map(() => false)
  const added = [...old, null].map((): YamlValue[] => [])
  let [place, next] = [-1, 0]
  for (const [was, now] of [...sameLines(old, side), [old.length, side.length] as const]) {
    let more = side.slice(next, now)
    const [line, before] = [lines[place]?.[0], old[place]]
    if (line && before && wordsOf(line) !== wordsOf(before)) {
      const split = countWhile(more, (each) => isPart(each, before))
      lines[place]!.push(...more.slice(0, split))
      more = more.slice(split)
      const joined = countWhile(old.slice(place + 1, was), (each) => isPart(each, line))
      isTied.fill(true, place, place + joined)
    }
    added[was]!.push(...more)
    if (was < old.length) lines[was]!.push(side[now]!)
    ;[place, next] = [was, now + 1]
  }
  return { lines, isTied, added }
}

/** Lines that begin at the same time, and between those the ones that say the same. */
function sameLines(old: YamlValue[], side: YamlValue[]): Pair[] {
  const pairs: Pair[] = []
  let [fromOld, fromSide] = [0, 0]
  const ends: Pair = [old.length, side.length]
  for (const [was, now] of [...matchLines(old.map(startOf), side.map(startOf)), ends]) {
    const between = [old.slice(fromOld, was), side.slice(fromSide, now)] as const
    for (const [a, b] of matchLines(between[0].map(wordsOf), between[1].map(wordsOf)))
      pairs.push([fromOld + a, fromSide + b])
    if (was < old.length) pairs.push([was, now])
    ;[fromOld, fromSide] = [was + 1, now + 1]
  }
  return pairs
}

/** What both added at one place stands in the order of its times. */
function addedBy(first: YamlValue[], second: YamlValue[]): Lists[] {
  const starts = [...new Set([...first, ...second].map(startOf))]
  const at = (side: YamlValue[], start: string) => side.filter((line) => startOf(line) === start)
  return starts
    .sort((a, b) => Number(a) - Number(b))
    .map((start) => [[], at(first, start), at(second, start)])
}

export const areTimed = (lists: Lists): boolean =>
  lists.every((lines) => lines.every(({ value }) => asMapping(value)?.start !== undefined))

const startOf = ({ value }: YamlValue): string => String(asMapping(value)?.start)

/** Whether a line says next to nothing that another doesn't. */
function isPart(line: YamlValue, of: YamlValue): boolean {
  const [words, all] = [line, of].map((each) => wordsOf(each).split(/\s+/)) as [string[], string[]]
  return 4 * lcs(words, all).length >= 3 * words.length
}

function countWhile<T>(items: readonly T[], isOne: (item: T) => boolean): number {
  const end = items.findIndex((item) => !isOne(item))
  return end < 0 ? items.length : end
}

/** Whether one line became two versions of it: with another time and other words, it's another. */
export function isOneLine(lists: Lists): boolean {
  if (lists.some((list) => list.length !== 1)) return false
  const [old, first, second] = lists.map(([record]) => record!.value as Mapping)
  const isOld = ({ start, text }: Mapping) => start === old!.start || text === old!.text
  return isOld(first!) && isOld(second!)
}
