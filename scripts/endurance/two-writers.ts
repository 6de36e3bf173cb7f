import { anyWords, type Random } from './random'
import { type Fields, type RecordFile, type Records, TRANSCRIPT } from './shared-records'

const SPEAKERS = ['Speaker 1', 'Speaker 2', 'Speaker 3']

/** Changes records by chance, each time with words that nobody else has. */
export class Writer {
  private last = 0

  constructor(
    /** One digit. */
    private readonly number: number,
    private readonly random: Random,
  ) {}

  begin(file: RecordFile, count: number): Records {
    let records: Records = new Map()
    for (let n = 0; n < (file.isAlone ? 1 : count); n++) records = this.add(file, records)
    return records
  }

  change(file: RecordFile, before: Records): Records {
    let records = before
    for (let left = 1 + this.random.below(3); left > 0; left--) records = this.once(file, records)
    return records
  }

  private once(file: RecordFile, records: Records): Records {
    const act = this.random.next()
    if (records.size === 0 || (act < 0.2 && !file.isAlone)) return this.add(file, records)
    const key = this.random.pick([...records.keys()])
    if (act < 0.4 && !file.isAlone) return new Map([...records].filter(([each]) => each !== key))
    if (act < 0.7 && file === TRANSCRIPT) return this.nameSpeaker(records)
    const field = this.random.pick(file.fields)
    return new Map(records).set(key, { ...records.get(key), [field]: this.value(field) })
  }

  private add(file: RecordFile, records: Records): Records {
    const fields = file.fields.map((field): [string, string] => [field, this.value(field)])
    const entries = [...records]
    const place = this.random.below(entries.length + 1)
    entries.splice(place, 0, [file.key(++this.last * 10 + this.number), Object.fromEntries(fields)])
    // A transcript's lines stand in the order of their times.
    if (file === TRANSCRIPT) entries.sort(([a], [b]) => Number(a) - Number(b))
    return new Map(entries)
  }

  private value(field: string): string {
    if (field === 'speaker') return this.random.pick(SPEAKERS)
    return `${anyWords(this.random)} ${this.number}x${++this.last}`
  }

  /** One line, or all of a speaker, whose name may be new or another speaker's. */
  private nameSpeaker(records: Records): Records {
    const lines = [...records]
    const { speaker } = this.random.pick(lines)[1]
    const name =
      this.random.next() < 0.5 ? `Ana ${this.value('name').length}` : this.value('speaker')
    const share = this.random.pick([0.2, 0.6, 1, 1])
    return new Map(
      lines.map(([key, line]): [string, Fields] => [
        key,
        line.speaker === speaker && this.random.next() < share ? { ...line, speaker: name } : line,
      ]),
    )
  }
}

export type Sides<T> = readonly [old: T, ours: T, theirs: T]

interface Judgement {
  /** What isn't as either of the two meant it. */
  faults: string[]
  /** Whether both changed the same, so that somebody has to choose. */
  isClash: boolean
}

/** `either` where nobody can tell whose words came last. */
export type Picked = 'ours' | 'theirs' | 'either'

/**
 * Holds the records of a file against what two people made of them, where one side was picked for all
 * that both changed.
 */
export function judge(
  file: RecordFile,
  sides: Sides<Records>,
  joined: Records | null,
  picked: Picked,
): Judgement {
  if (!joined) return { faults: ['It can’t be read'], isClash: false }
  const [old, ours, theirs] = sides
  const speakers = new Speakers(old, ours, theirs)
  const faults: string[] = []
  let isClash = file === TRANSCRIPT && speakers.isClash
  const expect = (what: string, found: unknown, allowed: readonly unknown[]) => {
    isClash ||= allowed.length > 1
    const right = picked === 'ours' ? allowed[0] : allowed.at(-1)
    const isSpared =
      (file.spares || picked === 'either') &&
      allowed.includes(found) &&
      (found !== undefined || !file.spares)
    if (found !== right && !isSpared) faults.push(`${what} is ${found}, not ${right}`)
  }
  for (const key of new Set([...sides, joined].flatMap((side) => [...side.keys()]))) {
    const records = [old.get(key), ours.get(key), theirs.get(key)] as const
    const now = joined.get(key)
    const isOneSided = !records[1] || !records[2]
    if (file === TRANSCRIPT && speakers.isClash) continue
    if (file === TRANSCRIPT && isOneSided) {
      // Who speaks there may have another name by now, which is no change of the line.
      const lines = records.map(
        (line, side) => line && speakers.lineOf(line, side, old.get(key)?.speaker),
      )
      const left = afterBoth(lines as unknown as Sides<string | undefined>)
      expect(
        key,
        now?.text,
        left.map((line) => line?.slice(line.indexOf('\n') + 1)),
      )
    } else if (file.isWhole || isOneSided) {
      const told = (fields?: Fields) => fields && JSON.stringify(fields)
      expect(key, told(now), afterBoth([told(records[0]), told(records[1]), told(records[2])]))
    } else
      for (const field of file.fields) {
        const values = [
          records[0]?.[field] ?? '',
          records[1]![field]!,
          records[2]![field]!,
        ] as const
        const isSpeaker = file === TRANSCRIPT && field === 'speaker'
        const allowed = isSpeaker ? speakers.after(values) : afterBoth(values)
        expect(`${field} of ${key}`, now?.[field], allowed)
      }
  }
  return { faults, isClash }
}

const afterBoth = <T>([old, ours, theirs]: Sides<T>): T[] =>
  ours === theirs || theirs === old ? [ours] : ours === old ? [theirs] : [ours, theirs]

/** Who speaks in a transcript once both have named speakers, merged them, or given lines to others. */
class Speakers {
  private readonly ours: ReadonlyMap<string, string>
  private readonly theirs: ReadonlyMap<string, string>
  private readonly before: ReadonlySet<string>
  /** Two names for one speaker, or two speakers who became each other: somebody chooses. */
  readonly isClash: boolean

  constructor(old: Records, ours: Records, theirs: Records) {
    this.before = new Set([...old.values()].map(({ speaker }) => speaker!))
    this.ours = namedIn(old, ours)
    this.theirs = namedIn(old, theirs)
    this.isClash = [...this.ours].some(
      ([speaker, name]) =>
        (this.theirs.get(speaker) ?? name) !== name || this.theirs.get(name) === speaker,
    )
  }

  after([old, ours, theirs]: Sides<string>): string[] {
    const our = this.ours.get(old) === ours ? old : ours
    const their = this.theirs.get(old) === theirs ? old : theirs
    const nameOf = (speaker: string) => this.nameOf(speaker, speaker === old)
    return afterBoth([nameOf(old), nameOf(our), nameOf(their)])
  }

  /** A line with its speaker called as in the end. */
  lineOf({ speaker = '', text }: Fields, side: number, old = speaker): string {
    const names = [null, this.ours, this.theirs][side]
    const isOld = speaker === old || names?.get(old) === speaker
    return `${this.nameOf(isOld ? old : speaker, isOld)}\n${text}`
  }

  /** Whoever was merged into another speaker stays in the lines that they were given meanwhile. */
  private nameOf(speaker: string, isOld: boolean): string {
    const name = this.next(speaker)
    if (name === speaker || (!isOld && this.before.has(name))) return speaker
    return this.nameOf(name, true)
  }

  private next(speaker: string): string {
    return this.ours.get(speaker) ?? this.theirs.get(speaker) ?? speaker
  }
}

/** The names that one side gave to speakers: none of their lines has the old one. */
function namedIn(old: Records, now: Records): ReadonlyMap<string, string> {
  const left = new Set([...now.values()].map(({ speaker }) => speaker))
  const names = new Map<string, string[]>()
  for (const [key, { speaker }] of old) {
    const name = now.get(key)?.speaker
    if (name && !left.has(speaker!)) names.set(speaker!, [...(names.get(speaker!) ?? []), name])
  }
  return new Map(
    [...names].flatMap(([speaker, given]) => {
      const most = given.find(
        (name) => 2 * given.filter((each) => each === name).length > given.length,
      )
      return most ? [[speaker, most] as const] : []
    }),
  )
}
