import { speakerLabel } from './transcript'

/** A stretch of one voice. */
export interface SpeakerTurn {
  /** Seconds from the start of the recording. */
  start: number
  end: number
  /** A number for the voice. */
  speaker: number
}

/** Gives what is typical of the voice in some stretches of the recording. */
export type VoicePrint = (turns: readonly SpeakerTurn[]) => ArrayLike<number>

/** Voices this alike are one person's. */
const MERGE = 0.6
/** Less alike than this, even somebody who speaks only once is a person of their own. */
const DIFFERENT = 0.4
/** Whoever speaks less is no person of their own. */
const MIN_SECONDS = 3
/** So is who speaks less than this and less than their share, while more than two remain … */
const SCRAP_SECONDS = 120
/** … and when two remain. */
const LAST_SCRAP_SECONDS = 30
const SCRAP_SHARE = 0.1
/** Of speech is enough to know a voice. */
const PRINT_SECONDS = 90

interface Group {
  turns: SpeakerTurn[]
  print: ArrayLike<number>
}

const seconds = (turns: readonly SpeakerTurn[]): number =>
  turns.reduce((total, { start, end }) => total + end - start, 0)

/** The cosine of two prints; 0 when one of them says nothing. */
function similarity(a: ArrayLike<number>, b: ArrayLike<number>): number {
  let product = 0
  let squaresA = 0
  let squaresB = 0
  for (let k = 0; k < Math.min(a.length, b.length); k++) {
    product += a[k]! * b[k]!
    squaresA += a[k]! ** 2
    squaresB += b[k]! ** 2
  }
  return squaresA && squaresB ? product / Math.sqrt(squaresA * squaresB) : 0
}

/** The longest turns, up to about as much speech as a print needs. */
function longest(turns: readonly SpeakerTurn[]): SpeakerTurn[] {
  const length = ({ start, end }: SpeakerTurn) => end - start
  const taken: SpeakerTurn[] = []
  let total = 0
  for (const turn of turns.toSorted((a, b) => length(b) - length(a) || a.start - b.start)) {
    if (total >= PRINT_SECONDS) break
    taken.push(turn)
    total += length(turn)
  }
  return taken
}

/** How often each group begins to speak after somebody else. */
function countRuns(groups: readonly Group[]): Map<Group, number> {
  const turns = groups.flatMap((group) => group.turns.map(({ start }) => ({ start, group })))
  turns.sort((a, b) => a.start - b.start)
  const runs = new Map<Group, number>()
  for (const [index, { group }] of turns.entries())
    if (turns[index - 1]?.group !== group) runs.set(group, (runs.get(group) ?? 0) + 1)
  return runs
}

/**
 * Joins what a diarizer took for different voices. `count` is how many people
 * speak, or null; the turns come back with new numbers, in the order in which
 * the voices are first heard.
 */
export function regroupSpeakers(
  turns: readonly SpeakerTurn[],
  embed: VoicePrint,
  count: number | null,
  onProgress: (fraction: number) => void = () => undefined,
): SpeakerTurn[] {
  const prints = new Map<string, ArrayLike<number>>()
  const printOf = (of: readonly SpeakerTurn[]): ArrayLike<number> => {
    const taken = longest(of)
    const key = taken.map(({ start, end }) => `${start}-${end}`).join()
    const print = prints.get(key) ?? embed(taken)
    prints.set(key, print)
    return print
  }

  const byNumber = new Map<number, SpeakerTurn[]>()
  for (const turn of turns) {
    const own = byNumber.get(turn.speaker)
    if (own) own.push(turn)
    else byNumber.set(turn.speaker, [turn])
  }
  const groups: Group[] = [...byNumber.values()].map((own) => ({ turns: own, print: printOf(own) }))
  const first = groups.length
  const total = seconds(turns)

  const merge = (one: Group, other: Group) => {
    groups.splice(groups.indexOf(one), 1)
    groups.splice(groups.indexOf(other), 1)
    const joined = [...one.turns, ...other.turns]
    groups.push({ turns: joined, print: printOf(joined) })
    onProgress((first - groups.length) / Math.max(1, first - 1))
  }
  const nearest = (group: Group) => {
    let best: { group: Group; likeness: number } | null = null
    for (const other of groups) {
      if (other === group) continue
      const likeness = similarity(group.print, other.print)
      if (!best || likeness > best.likeness) best = { group: other, likeness }
    }
    return best!
  }
  const isScrap = (spoken: number) =>
    spoken < MIN_SECONDS ||
    (spoken < (groups.length > 2 ? SCRAP_SECONDS : LAST_SCRAP_SECONDS) &&
      spoken < SCRAP_SHARE * total)

  /** Whom to give to the nearest voice next: the one who speaks least of those who may go. */
  const nextMinor = (): Group | undefined => {
    const runs = countRuns(groups)
    return groups
      .map((group) => ({ group, spoken: seconds(group.turns) }))
      .filter(({ group, spoken }) => isScrap(spoken) || runs.get(group)! < 2)
      .sort((a, b) => a.spoken - b.spoken)
      .find(({ group, spoken }) => isScrap(spoken) || nearest(group).likeness >= DIFFERENT)?.group
  }

  while (groups.length > (count || 1)) {
    const pair = mostAlike(groups)
    if (!pair || pair.likeness < MERGE) break
    merge(pair.one, pair.other)
  }
  while (groups.length > (count || 1)) {
    const minor = nextMinor()
    if (!minor) break
    merge(minor, nearest(minor).group)
  }
  while (count && groups.length > count) {
    const quietest = groups.reduce((least, group) =>
      seconds(group.turns) < seconds(least.turns) ? group : least,
    )
    merge(quietest, nearest(quietest).group)
  }

  const firstHeard = (group: Group) =>
    group.turns.reduce((earliest, { start }) => Math.min(earliest, start), Number.POSITIVE_INFINITY)
  return groups
    .sort((a, b) => firstHeard(a) - firstHeard(b))
    .flatMap((group, speaker) => group.turns.map((turn) => ({ ...turn, speaker })))
    .sort((a, b) => a.start - b.start)
}

function mostAlike(groups: readonly Group[]) {
  let best: { one: Group; other: Group; likeness: number } | null = null
  for (const [index, one] of groups.entries())
    for (const other of groups.slice(index + 1)) {
      const likeness = similarity(one.print, other.print)
      if (!best || likeness > best.likeness) best = { one, other, likeness }
    }
  return best
}

/** Farther than this from any turn, a line is nobody's. */
const NEAR_SECONDS = 1

/** Names each line after the voice heard most during it: "Speaker 1", "Speaker 2" … */
export function assignSpeakers<Segment extends { start: number; end: number }>(
  segments: readonly Segment[],
  turns: readonly SpeakerTurn[],
): (Segment & { speaker: string | null })[] {
  const labels = new Map<number, string>()
  const around = turnsAround(turns)
  return segments.map((segment) => {
    const voice = voiceDuring(segment, around(segment))
    if (voice === null) return { ...segment, speaker: null }
    const label = labels.get(voice) ?? speakerLabel(labels.size + 1)
    labels.set(voice, label)
    return { ...segment, speaker: label }
  })
}

interface Stretch {
  start: number
  end: number
}

/** Finds the turns that can matter to a line; hours of talk have thousands that can't. */
function turnsAround(turns: readonly SpeakerTurn[]): (line: Stretch) => readonly SpeakerTurn[] {
  /** The latest end up to each turn, and the earliest start from it on. */
  const ended: number[] = []
  for (const { end } of turns) ended.push(Math.max(end, ended.at(-1) ?? end))
  const begins = turns.map(({ start }) => start)
  for (let at = turns.length - 2; at >= 0; at--) begins[at] = Math.min(begins[at]!, begins[at + 1]!)
  return ({ start, end }) =>
    turns.slice(firstOver(ended, start - NEAR_SECONDS), firstOver(begins, end + NEAR_SECONDS))
}

/** The place of the first number in a rising list that is larger. */
function firstOver(numbers: readonly number[], limit: number): number {
  let low = 0
  let high = numbers.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (numbers[middle]! > limit) high = middle
    else low = middle + 1
  }
  return low
}

function voiceDuring({ start, end }: Stretch, turns: readonly SpeakerTurn[]): number | null {
  const heard = new Map<number, number>()
  let near: number | null = null
  let distance = NEAR_SECONDS
  for (const turn of turns) {
    const overlap = Math.min(end, turn.end) - Math.max(start, turn.start)
    // Negative for a line without length that lies within the turn.
    const away = Math.max(turn.start - end, start - turn.end)
    if (overlap > 0) heard.set(turn.speaker, (heard.get(turn.speaker) ?? 0) + overlap)
    else if (away < distance) {
      near = turn.speaker
      distance = away
    }
  }
  let most = 0
  let voice: number | null = null
  for (const [speaker, time] of heard)
    if (time > most) {
      most = time
      voice = speaker
    }
  return voice ?? near
}
