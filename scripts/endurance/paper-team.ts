import type { MergeConflict, MergePick } from '../../core/kernel/model/team'
import type { HeldText } from '../../core/sharing/merge/known-start'
import { mergeHeld } from '../../core/sharing/merge/merge-held'
import { mergeText } from '../../core/sharing/merge/merge-text'
import { heldOf, Origins, pastOf, type Said } from '../../core/sharing/merge/origins'
import { anyWords, Random } from './random'

export interface PaperFindings {
  written: number
  copies: number
  asked: number
  lost: string[]
  doubled: string[]
  /** Deleted or written anew, and there all the same. */
  returned: string[]
  /** Asked though one side was only an earlier version of the other. */
  needless: string[]
}

const NOTES = 'notes.yaml'
const PLAN = 'plan.md'

/** In turns: a drive brings something to everybody who is online much sooner. */
const OTHERS_WAIT = 8

/** Whoever takes back a merge does so soon. */
const REGRETTED = 5

/** Two may take out the same text: it is back once both took that back. */
class TakenOut {
  private readonly times = new Map<string, number>()

  has = (mark: string): boolean => (this.times.get(mark) ?? 0) > 0

  add(mark: string, times = 1): void {
    this.times.set(mark, (this.times.get(mark) ?? 0) + times)
  }

  takeBack(mark: string): void {
    this.add(mark, -1)
  }
}

/** What everybody made of every text: who knows all this needs to ask nobody. */
class Truth {
  private count = 0

  constructor(private readonly random: Random) {}

  /** For each text, the one that somebody wrote it over. */
  readonly before = new Map<string, string | null>()
  readonly gone = new TakenOut()
  readonly deleted = new Set<string>()
  /** Two may be asked the same, and answer differently. */
  readonly kept = new Set<string>()

  newText(over: string | null = null): string {
    const mark = `t${++this.count}x`
    this.before.set(mark, over)
    if (over) this.gone.add(over)
    return `${mark} ${anyWords(this.random)}.`
  }

  /** Whether two people made something else of one text, or one deleted what the other changed. */
  areAtOdds(mine: string[], yours: string[]): boolean {
    const [a, b] = [mine, yours].map((marks) => marks.map((mark) => this.originsOf(mark)))
    if (a!.length === 0 || b!.length === 0) {
      const roots = new Set([...this.deleted].map((mark) => this.originsOf(mark).at(-1)))
      return [...a!, ...b!].some((marks) => roots.has(marks.at(-1)) && !this.deleted.has(marks[0]!))
    }
    const isApart = (one: string[], other: string[]) =>
      one.at(-1) === other.at(-1) && !one.includes(other[0]!) && !other.includes(one[0]!)
    return a!.some((one) => b!.some((other) => isApart(one, other)))
  }

  private originsOf(mark: string): string[] {
    const before = this.before.get(mark)
    return [mark, ...(before ? this.originsOf(before) : [])]
  }
}

const marksIn = (text: string): string[] => text.match(/\bt\d+x\b/g) ?? []

interface Cloud {
  files: Map<string, string>
  copies: number
  /** By machine, what it says of where its versions came from. */
  said: Map<string, readonly Said[]>
}

interface Edit {
  file: string
  before: string
  after: string
  takeBack(): void
}

/** A merge of a copy, as long as nobody took it back. */
interface Merge {
  turn: number
  file: string
  copy: string
  before: string
  merged: string
  theirs: string
}

/** A Mac with the app, an agent and a drive's program, without a disk. */
class PaperMac {
  readonly disk = new Map<string, string>()
  private readonly synced = new Map<string, string>()
  /** What each file held here, the oldest first. */
  private readonly held = new Map<string, { hash: string; at: number }[]>()
  private readonly texts = new Map<string, string>()
  private readonly said: Said[] = []
  /** As much of it as stands in the folder. */
  private published: readonly Said[] = []
  private known: ReadonlyMap<string, readonly Said[]> = new Map()
  private readonly knownCopies = new Set<string>()
  private readonly since = new Map<string, number>()
  private merges: Merge[] = []
  private turn = 0
  /** Copies whose merge somebody took back, by what is in them. */
  private readonly declined = new Set<string>()
  /** What was in copies that others took away. */
  private readonly goneCopies = new Map<string, string>()
  private last: Edit | null = null
  isOpen = true
  /** Turns for which it is offline. */
  offline = 0

  constructor(
    readonly name: string,
    private readonly place: number,
    private readonly truth: Truth,
    private readonly random: Random,
    private readonly found: PaperFindings,
    private readonly clock: { now: number },
    private readonly plan: Required<PaperPlan>,
  ) {}

  /** A drive keeps no order: `takes` tells what comes now. */
  sync(cloud: Cloud, takes: (path: string) => boolean = () => true): boolean {
    let isMoved = false
    for (const path of new Set([
      ...cloud.files.keys(),
      ...this.disk.keys(),
      ...this.synced.keys(),
    ])) {
      if (!takes(path)) continue
      const [mine, theirs, before] = [this.disk, cloud.files, this.synced].map((files) =>
        files.get(path),
      )
      if (mine !== theirs) {
        isMoved = true
        const [isMine, isTheirs] = [mine !== before, theirs !== before]
        if (isMine && isTheirs && mine !== undefined && theirs !== undefined) {
          const copy = `${path}~${this.name}~${++cloud.copies}`
          for (const files of [this.disk, cloud.files, this.synced]) files.set(copy, mine)
          this.disk.set(path, theirs)
        } else if (isMine && !(theirs !== undefined && isTheirs)) put(cloud.files, path, mine)
        else {
          if (theirs === undefined && path.includes('~')) this.goneCopies.set(path, mine!)
          put(this.disk, path, theirs)
        }
      }
      put(this.synced, path, cloud.files.get(path))
    }
    if (takes('origins')) {
      cloud.said.set(this.name, this.published)
      this.known = new Map(cloud.said)
    }
    return isMoved
  }

  /** What the app does when files changed. */
  look(turn: number, isAsked = false): void {
    this.turn = turn
    if (!this.isOpen) return
    for (const [path, text] of this.disk) if (!path.includes('~')) this.notice(path, text)
    for (const [path, text] of this.disk)
      if (path.includes('~')) {
        this.texts.set(text, text)
        this.knownCopies.add(path)
      }
    for (const [path, theirs] of [...this.disk]) {
      const [file, owner] = path.split('~')
      const ours = this.disk.get(file!)
      if (!owner || ours === undefined) continue
      const isBack = this.goneCopies.get(path) === theirs || this.isTakenBack(theirs)
      if (isBack) this.declined.add(path)
      if (this.declined.has(path) && !isAsked) continue
      const pair = `${path} ${ours}`
      const since = this.since.get(pair) ?? turn
      this.since.set(pair, since)
      const held = this.heldOf(file!, theirs)
      const merged = mergeHeld(file!, held, ours, theirs)
      const isOwn = owner === this.name
      const wait =
        isOwn && !merged.isUnsure ? 0 : (merged.open > 0 ? 2 : 1) * (OTHERS_WAIT + this.place)
      if (turn - since < wait) continue
      const picks: Record<string, MergePick> = {}
      for (const conflict of merged.conflicts) picks[conflict.key] = this.decide(conflict)
      const { text } = mergeHeld(file!, held, ours, theirs, picks)
      this.disk.delete(path)
      this.declined.delete(path)
      this.merges.push({ turn, file: file!, copy: path, before: ours, merged: text, theirs })
      this.write(file!, text, [ours, theirs])
    }
    this.published = [...this.said]
  }

  private heldOf(file: string, theirs: string): HeldText[] {
    const held = [...(this.held.get(file) ?? []), { hash: theirs, at: this.clock.now }]
    return heldOf(this.origins().past(held), this.texts)
  }

  private isTakenBack(copy: string): boolean {
    const past = this.origins().past([{ hash: copy, at: this.clock.now }])
    return past.findLast(({ hash }) => hash === copy)!.isPutBack === true
  }

  private origins(): Origins {
    const others = [...this.known].filter(([name]) => name !== this.name)
    return new Origins([...this.said, ...others.flatMap(([, said]) => said)])
  }

  /** Whoever wrote it: it took the place of another text. */
  private notice(file: string, text: string): void {
    const last = this.held.get(file)?.at(-1)?.hash
    this.see(file, text)
    if (last === undefined || last === text || this.isPutAside(file, last)) return
    this.said.push({ hash: text, from: [last], at: ++this.clock.now, isSeen: true })
  }

  /** Whether a text, or what came from it, was put beside its file, or a merge in it taken back. */
  private isPutAside(file: string, text: string): boolean {
    const copies = [...this.disk].filter(
      ([path]) => path.startsWith(`${file}~`) && !this.knownCopies.has(path),
    )
    return copies.some(([, copy]) => {
      const held = [copy, text].map((hash) => ({ hash, at: this.clock.now }))
      const past = this.origins().past(held)
      const [one, other] = held.map(({ hash }) => past.findLast((each) => each.hash === hash)!)
      return !one!.from || pastOf([one!]).has(other!) || pastOf([other!]).has(one!)
    })
  }

  private see(file: string, text: string): void {
    const held = this.held.get(file) ?? []
    this.held.set(file, held)
    this.texts.set(text, text)
    if (held.at(-1)?.hash !== text) held.push({ hash: text, at: this.clock.now })
  }

  private write(file: string, text: string, from = [this.disk.get(file)]): void {
    const before = this.disk.get(file)
    if (before === text && from.length < 2) return
    if (before !== undefined) this.see(file, before)
    this.disk.set(file, text)
    this.see(file, text)
    const origins = from.flatMap((each) => each ?? [])
    if (origins.includes(text)) return
    this.said.push({ hash: text, from: origins, at: ++this.clock.now })
  }

  /** The copy is back then, and merged again only when somebody asks for it. */
  undoMerge(): void {
    const merge = this.merges.findLast(({ turn }) => this.turn - turn <= REGRETTED)
    this.merges = []
    const text = merge && this.disk.get(merge.file)
    if (!this.isOpen || !merge || text === undefined) return
    const { file, copy, before, merged, theirs } = merge
    const back = mergeText(file, merged, text, before)
    if (back.open > 0) return
    this.declined.add(copy)
    this.disk.set(copy, theirs)
    this.said.push({ hash: theirs, from: [theirs], at: ++this.clock.now })
    this.write(file, back.text, [before])
  }

  /** As an agent writes, past the app. */
  private past(file: string, text: string): void {
    this.disk.set(file, text)
    if (this.isOpen) this.notice(file, text)
  }

  private decide({ ours, theirs }: MergeConflict): MergePick {
    this.found.asked++
    const [mine, yours] = [marksIn(ours), marksIn(theirs)]
    if (!this.truth.areAtOdds(mine, yours)) this.found.needless.push(`${ours} | ${theirs}`)
    const pick = this.random.pick(['ours', 'theirs'] as const)
    const [kept, dropped] = pick === 'ours' ? [mine, yours] : [yours, mine]
    for (const mark of kept) this.truth.kept.add(mark)
    for (const mark of dropped) if (!kept.includes(mark)) this.truth.gone.add(mark)
    return pick
  }

  /** The researcher in the app, or an agent: with hooks, the History knows what it wrote. */
  work(): void {
    const isNote = this.random.next() < 0.6
    const file = isNote ? NOTES : PLAN
    const old = this.disk.get(file) ?? (isNote ? 'notes:\n' : '# Plan\n')
    const parts = isNote
      ? old.split(/^(?= {2}- id)/m).slice(1)
      : old.split('\n').filter((line) => marksIn(line).length > 0)
    const isPast = this.random.next() < (this.isOpen ? this.plan.past : this.plan.pastClosed)
    const save = (text: string, takeBack: () => void) => {
      if (isPast) return this.past(file, text)
      this.write(file, text)
      this.last = { file, before: old, after: text, takeBack }
    }
    const chance = this.random.next()
    if (chance < 0.6 || parts.length === 0 || !this.isOpen) {
      const text = this.truth.newText()
      const [mark] = marksIn(text)
      const id = `note-${mark!.padStart(10, '0')}`
      const added = isNote
        ? `${old.replace('notes: []', 'notes:')}  - id: ${id}\n    text: ${text}\n`
        : withParagraph(old, text, this.random)
      save(added, () => this.truth.gone.add(mark!))
      return
    }
    const part = this.random.pick(parts)
    const [mark] = marksIn(part)
    const { gone, deleted } = this.truth
    if (chance < 0.8) {
      const text = this.truth.newText(mark)
      const changed = old.replace(/^.*$/gm, (line) =>
        marksIn(line)[0] === mark ? line.replace(/\bt\d+x\b.*/, text) : line,
      )
      save(changed, () => {
        gone.add(marksIn(text)[0]!)
        gone.takeBack(mark!)
      })
    } else {
      gone.add(mark!)
      deleted.add(mark!)
      save(isNote ? old.replace(part, '') : old.replace(`${part}\n\n`, ''), () => {
        gone.takeBack(mark!)
        deleted.delete(mark!)
      })
    }
  }

  /** Takes back what somebody did last here, unless the file has changed since. */
  undo(): void {
    const { last } = this
    this.last = null
    if (!this.isOpen || !last || this.disk.get(last.file) !== last.after) return
    last.takeBack()
    this.write(last.file, last.before)
  }
}

function put(files: Map<string, string>, path: string, text: string | undefined): void {
  if (text === undefined) files.delete(path)
  else files.set(path, text)
}

function withParagraph(old: string, text: string, random: Random): string {
  const paragraphs = old.trimEnd().split('\n\n')
  return `${paragraphs.toSpliced(1 + random.below(paragraphs.length), 0, text).join('\n\n')}\n\n`
}

export interface PaperPlan {
  seed: number
  turns: number
  members?: number
  /** How much of it all an agent without hooks writes, while the app is open or closed. */
  past?: number
  pastClosed?: number
  /** How often somebody takes back a merge, or their own last change. */
  undoneMerges?: number
  undone?: number
}

const USUAL = { members: 3, past: 0, pastClosed: 0, undoneMerges: 0.01, undone: 0 }

/** A team whose members change the same two files in whatever order, until all is synced. */
export function playPaperTeam(given: PaperPlan): PaperFindings {
  const plan = { ...USUAL, ...given }
  const { seed, turns, members } = plan
  const random = new Random(seed)
  const truth = new Truth(random)
  const found: PaperFindings = {
    written: 0,
    copies: 0,
    asked: 0,
    lost: [],
    doubled: [],
    returned: [],
    needless: [],
  }
  const cloud: Cloud = { files: new Map(), copies: 0, said: new Map() }
  const clock = { now: 0 }
  const names = ['Ana', 'Ben', 'Cara', 'Dan'].slice(0, members)
  const macs = names.map(
    (name, place) => new PaperMac(name, 3 * place, truth, random, found, clock, plan),
  )
  let turn = 0
  for (; turn < turns; turn++)
    for (const mac of macs) {
      if (random.next() < 0.1) mac.work()
      if (random.next() < (mac.isOpen ? 0.01 : 0.3)) {
        mac.look(turn)
        mac.isOpen = !mac.isOpen
      }
      if (mac.offline-- <= 0 && random.next() < 0.02) mac.offline = random.below(12)
      if (random.next() < plan.undoneMerges) mac.undoMerge()
      if (random.next() < plan.undone) mac.undo()
      const late = random.next() < 0.5 ? 0 : 0.3
      if (mac.offline <= 0 && random.next() < 0.9) mac.sync(cloud, () => random.next() >= late)
      mac.look(turn)
    }
  for (let quiet = 0; quiet < 3 * OTHERS_WAIT; turn++) {
    let isMoved = false
    for (const mac of macs) {
      mac.isOpen = true
      isMoved = mac.sync(cloud) || isMoved
      mac.look(turn, true)
    }
    quiet = isMoved ? 0 : quiet + 1
    if (turn > turns + 500) throw new Error('It never comes to rest')
  }
  const there = marksIn([...cloud.files.values()].join('\n'))
  const counts = new Map<string, number>()
  for (const mark of there) counts.set(mark, (counts.get(mark) ?? 0) + 1)
  for (const mark of truth.before.keys()) {
    const count = counts.get(mark) ?? 0
    if (truth.gone.has(mark) && !truth.kept.has(mark) && count > 0) found.returned.push(mark)
    if (!truth.gone.has(mark) && count === 0) found.lost.push(mark)
    if (count > 1) found.doubled.push(mark)
  }
  return { ...found, written: truth.before.size, copies: cloud.copies }
}
