import { matchLines } from '../../base/join/lcs'
import { asMapping, type Mapping } from '../../base/yaml'
import { dataText, type Lists, type YamlValue } from './yaml-values'

/** A speaker's name; null for somebody unnamed, undefined in a list of something else. */
type Name = unknown

const speakerOf = ({ value }: YamlValue): Name => asMapping(value)?.speaker
const wordsOf = (line: YamlValue): string => String(asMapping(line.value)?.text ?? dataText(line))

interface NamedLines {
  /** With every speaker called as before. */
  lists: Lists
  /** A line as its speaker is called now. */
  named(line: YamlValue): YamlValue
}

/**
 * Takes apart who speaks in a transcript and what is said: naming a speaker changes hundreds of lines, in
 * which a colleague corrects words. `choose` tells between two names for one speaker.
 */
export function apartFromNames(
  [old, ...sides]: Lists,
  choose: (speaker: Name, first: Name, second: Name) => Name,
): NamedLines {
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
  return {
    lists: [old, first.lines, second.lines],
    named: (line) =>
      names.has(speakerOf(line)) ? spokenBy(line, names.get(speakerOf(line))) : line,
  }
}

const spokenBy = (line: YamlValue, speaker: Name): YamlValue =>
  speaker === speakerOf(line) ? line : { value: { ...(line.value as object), speaker }, node: null }

interface Speakers {
  /** What this side calls each speaker. */
  given: ReadonlyMap<Name, Name>
  /** This side's, with each speaker called as before. */
  lines: YamlValue[]
}

function speakersIn(old: YamlValue[], side: YamlValue[]): Speakers {
  const heard = new Map(old.map((line) => [speakerOf(line), [] as Name[]]))
  const before = new Map<YamlValue, Name>()
  for (const [was, now] of matchLines(old.map(wordsOf), side.map(wordsOf))) {
    const speaker = speakerOf(old[was]!)
    before.set(side[now]!, speaker)
    heard.get(speaker)!.push(speakerOf(side[now]!))
  }
  // Some lines may have been given to another speaker: the name in most of them stands in the middle.
  const given = new Map(
    [...heard].map(([speaker, names]) => [
      speaker,
      names.length > 0 ? names.sort()[names.length >> 1] : speaker,
    ]),
  )
  const speakers = new Map([...given].map(([speaker, name]) => [name, speaker]))
  const speakerIn = (line: YamlValue): Name => {
    const name = speakerOf(line)
    if (before.has(line) && given.get(before.get(line)) === name) return before.get(line)
    return given.get(name) === name || !speakers.has(name) ? name : speakers.get(name)
  }
  return { given, lines: side.map((line) => spokenBy(line, speakerIn(line))) }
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
