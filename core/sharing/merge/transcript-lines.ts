import { matchLines } from '../../base/join/lcs'
import { asMapping, type Mapping } from '../../base/yaml'
import { dataText, type Lists, type YamlValue } from './yaml-values'

/** A speaker's name; null for somebody unnamed, undefined in a list of something else. */
type Name = unknown

const speakerOf = ({ value }: YamlValue): Name => asMapping(value)?.speaker
const wordsOf = (line: YamlValue): string => String(asMapping(line.value)?.text ?? dataText(line))

/**
 * The lines of a transcript with every speaker called as both call them in the end. Naming a speaker
 * changes hundreds of lines, in which a colleague corrects words, so who speaks there is settled first.
 * `choose` tells between two names for one speaker.
 */
export function withNamesSettled(
  [old, ...sides]: Lists,
  choose: (speaker: Name, first: Name, second: Name) => Name,
): Lists {
  const [first, second] = sides.map((side) => speakersIn(old, side)) as [Speakers, Speakers]
  const names = new Map<Name, Name>()
  const nameOf = (speaker: Name): Name => {
    if (names.has(speaker)) return names.get(speaker)
    names.set(speaker, speaker) // two may have merged the same speakers, each into the other one
    const name = choose(speaker, first.given.get(speaker), second.given.get(speaker))
    const isOther = [first, second].some(
      ({ given }) => given.get(speaker) === name && given.get(name) === name,
    )
    names.set(speaker, isOther ? nameOf(name) : name)
    return names.get(speaker)
  }
  for (const speaker of first.given.keys()) nameOf(speaker)
  const named = ({ lines, speakerIn, isGiven }: Speakers): YamlValue[] =>
    lines.map((line) => {
      const speaker = speakerIn(line)
      const name = names.has(speaker) ? names.get(speaker) : speaker
      // Merged into another speaker by somebody who didn't know of this line.
      const isKept = isGiven(line) && speaker === speakerOf(line) && names.has(name)
      return isKept ? line : spokenBy(line, name)
    })
  const before = old.map((line) => spokenBy(line, names.get(speakerOf(line))))
  return [before, named(first), named(second)]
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
  for (const [was, now] of matchLines(old.map(wordsOf), lines.map(wordsOf))) {
    const speaker = speakerOf(old[was]!)
    before.set(lines[now]!, speaker)
    heard.get(speaker)!.push(speakerOf(lines[now]!))
  }
  const speaking = new Set(lines.map(speakerOf))
  // Who has a line left is still called so, whoever the others were given to.
  const given = new Map(
    [...heard].map(([speaker, names]) => [
      speaker,
      speaking.has(speaker) ? speaker : nameInMost(names, speaker),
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

/** Smaller stretches, each from a line that begins at the same time in all: between those, some were joined or split. */
export function lineByLine(lists: Lists): Lists[] {
  const starts = lists.map((list) => list.map(({ value }) => String(asMapping(value)?.start)))
  const [inFirst, inSecond] = [starts[1]!, starts[2]!].map(
    (side) => new Map(matchLines(starts[0]!, side)),
  )
  const found: Lists[] = []
  let from = [0, 0, 0]
  const addUntil = (to: number[]) => {
    const part = lists.map((list, side) => list.slice(from[side], to[side])) as unknown as Lists
    const lines = part[0].map(
      (_, at) => part.map((list) => list.slice(at, at + 1)) as unknown as Lists,
    )
    const isPaired = part.every(({ length }) => length === lines.length) && lines.every(isOneLine)
    found.push(...(isPaired ? lines : [part]))
    from = to
  }
  for (const place of lists[0].keys()) {
    const [one, other] = [inFirst!.get(place), inSecond!.get(place)]
    if (one !== undefined && other !== undefined) addUntil([place, one, other])
  }
  addUntil(lists.map(({ length }) => length))
  return found
}

/** Whether one line became two versions of it: with another time and other words, it's another. */
export function isOneLine(lists: Lists): boolean {
  if (lists.some((list) => list.length !== 1)) return false
  const [old, first, second] = lists.map(([record]) => record!.value as Mapping)
  const isOld = ({ start, text }: Mapping) => start === old!.start || text === old!.text
  return isOld(first!) && isOld(second!)
}
