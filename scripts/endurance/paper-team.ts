import type { MergeConflict, MergePick } from '../../core/kernel/model/team'
import { withoutDeleted, withoutReturned } from '../../core/sharing/merge/deleted-here'
import { mergeHeld } from '../../core/sharing/merge/merge-held'
import type { HeldText } from '../../core/sharing/merge/pasts'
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

/** What everybody made of every text: who knows all this needs to ask nobody. */
class Truth {
  private count = 0

  constructor(private readonly random: Random) {}

  /** For each text, the one that somebody wrote it over. */
  readonly before = new Map<string, string | null>()
  readonly gone = new Set<string>()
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
}

/** A Mac with the app, an agent and a drive's program, without a disk. */
class PaperMac {
  readonly disk = new Map<string, string>()
  private readonly synced = new Map<string, string>()
  /** Files that nobody here has changed since. */
  private readonly brought = new Set<string>()
  /** For files whose copy is gone: since when it was there, and until when others may merge it. */
  private readonly merged = new Map<string, { since: number; until: number }>()
  private readonly held = new Map<string, HeldText[]>()
  private readonly since = new Map<string, number>()
  private turn = 0
  isOpen = true
  /** Turns for which it is offline. */
  offline = 0

  constructor(
    readonly name: string,
    private readonly place: number,
    private readonly truth: Truth,
    private readonly random: Random,
    private readonly found: PaperFindings,
  ) {}

  sync(cloud: Cloud): boolean {
    let isMoved = false
    for (const path of new Set([
      ...cloud.files.keys(),
      ...this.disk.keys(),
      ...this.synced.keys(),
    ])) {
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
          this.brought.add(path)
        } else if (isMine && !(theirs !== undefined && isTheirs)) put(cloud.files, path, mine)
        else {
          put(this.disk, path, theirs)
          this.brought.add(path)
          if (theirs === undefined) this.noteMerged(path)
        }
      }
      put(this.synced, path, cloud.files.get(path))
    }
    return isMoved
  }

  /** What the app does when files changed. */
  look(turn: number): void {
    this.turn = turn
    if (!this.isOpen) return
    for (const [path, text] of this.disk)
      if (!path.includes('~')) {
        this.see(path, text)
        this.takeOut(path, text)
      }
    for (const [path, theirs] of [...this.disk]) {
      const [file, owner] = path.split('~')
      const ours = this.disk.get(file!)
      if (!owner || ours === undefined) continue
      const since = this.since.get(path) ?? turn
      this.since.set(path, since)
      const merged = mergeHeld(file!, this.heldOf(file!), ours, theirs)
      const wait = !merged.isUnsure ? 0 : (merged.open > 0 ? 2 : 1) * (OTHERS_WAIT + this.place)
      if (turn - since < wait) continue
      const picks: Record<string, MergePick> = {}
      for (const conflict of merged.conflicts) picks[conflict.key] = this.decide(conflict)
      const { text } = mergeHeld(file!, this.heldOf(file!), ours, theirs, picks)
      this.disk.delete(path)
      this.noteMerged(path)
      this.write(file!, text, theirs)
    }
  }

  private noteMerged(copy: string): void {
    const [file, since] = [copy.split('~')[0]!, this.since.get(copy)]
    if (since === undefined) return
    const before = this.merged.get(file)
    const first = before && this.turn <= before.until ? Math.min(since, before.since) : since
    this.merged.set(file, { since: first, until: this.turn + OTHERS_WAIT })
  }

  private heldOf(file: string): HeldText[] {
    const held = this.held.get(file) ?? []
    this.held.set(file, held)
    return held
  }

  private see(file: string, text: string): void {
    const held = this.heldOf(file)
    if (held.at(-1)?.text !== text)
      held.push({ text, by: this.brought.has(file) ? 'drive' : 'unknown', at: this.turn })
  }

  private takeOut(file: string, text: string): void {
    const held = this.heldOf(file)
    const hasCopy = [...this.disk.keys()].some((path) => path.startsWith(`${file}~`))
    if (hasCopy || held.at(-1)!.by !== 'drive') return
    const merge = this.merged.get(file)
    const before = held.slice(0, -1)
    const left =
      merge && this.turn <= merge.until
        ? withoutReturned(file, before, text, merge.since)
        : withoutDeleted(file, before, text, this.turn)
    if (left !== null) this.write(file, left)
  }

  private write(file: string, text: string, copy?: string): void {
    const before = this.disk.get(file)
    if (before !== undefined) this.see(file, before)
    this.disk.set(file, text)
    this.brought.delete(file)
    const held = this.heldOf(file)
    if (copy !== undefined) held.push({ text: copy, by: 'copy', at: this.turn })
    if (held.at(-1)?.text !== text) held.push({ text, by: 'here', at: this.turn })
  }

  /** As an agent writes, past the app. */
  private past(file: string, text: string): void {
    this.disk.set(file, text)
    this.brought.delete(file)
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

  /** The researcher in the app, or the agent past it. */
  work(): void {
    const isNote = this.random.next() < 0.6
    const file = isNote ? NOTES : PLAN
    const old = this.disk.get(file) ?? (isNote ? 'notes:\n' : '# Plan\n')
    const parts = isNote
      ? old.split(/^(?= {2}- id)/m).slice(1)
      : old.split('\n').filter((line) => marksIn(line).length > 0)
    const save = (text: string) => this.write(file, text)
    const chance = this.random.next()
    if (chance < 0.6 || parts.length === 0 || !this.isOpen) {
      const text = this.truth.newText()
      const id = `note-${marksIn(text)[0]!.padStart(10, '0')}`
      const added = isNote
        ? `${old.replace('notes: []', 'notes:')}  - id: ${id}\n    text: ${text}\n`
        : withParagraph(old, text, this.random)
      if (!this.isOpen || this.random.next() < 0.2) this.past(file, added)
      else save(added)
      return
    }
    const part = this.random.pick(parts)
    const [mark] = marksIn(part)
    if (chance < 0.8)
      save(
        old.replace(/^.*$/gm, (line) =>
          marksIn(line)[0] === mark ? line.replace(/\bt\d+x\b.*/, this.truth.newText(mark)) : line,
        ),
      )
    else {
      save(isNote ? old.replace(part, '') : old.replace(`${part}\n\n`, ''))
      this.truth.gone.add(mark!)
      this.truth.deleted.add(mark!)
    }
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

/** A team whose members change the same two files in whatever order, until all is synced. */
export function playPaperTeam({
  seed,
  turns,
  members = 3,
}: {
  seed: number
  turns: number
  members?: number
}): PaperFindings {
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
  const cloud: Cloud = { files: new Map(), copies: 0 }
  const names = ['Ana', 'Ben', 'Cara', 'Dan'].slice(0, members)
  const macs = names.map((name, place) => new PaperMac(name, 3 * place, truth, random, found))
  let turn = 0
  for (; turn < turns; turn++)
    for (const mac of macs) {
      if (random.next() < 0.1) mac.work()
      if (random.next() < (mac.isOpen ? 0.01 : 0.3)) mac.isOpen = !mac.isOpen
      if (mac.offline-- <= 0 && random.next() < 0.02) mac.offline = random.below(12)
      if (mac.offline <= 0 && random.next() < 0.9) mac.sync(cloud)
      mac.look(turn)
    }
  for (let quiet = 0; quiet < 3 * OTHERS_WAIT; turn++) {
    let isMoved = false
    for (const mac of macs) {
      mac.isOpen = true
      isMoved = mac.sync(cloud) || isMoved
      mac.look(turn)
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
