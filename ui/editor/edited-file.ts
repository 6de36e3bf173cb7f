import { errorText } from '../../core/base/errors'
import { heldBefore } from '../../core/base/held-before'
import type { Clash } from '../../core/base/join/join-prose'
import { isProse, joinText } from '../../core/base/join/join-text'
import { isWithin, movedPath } from '../../core/base/moved-path'
import type { ChangeEvent } from '../../core/kernel/model/files'
import type { Quillmoor } from '../bridge/quillmoor'
import { chosenText, type Side } from '../kit/draft/edited'
import type { Kept } from '../kit/kept'
import { type Versions, versions } from './versions'

/** How long typing pauses before it is saved. */
const IDLE_MS = 1000
/** Between two letters of somebody who is still typing it is shorter. */
const PAUSE_MS = 500
/** Who types without a pause loses no more than this when the app dies. */
const LONGEST_MS = 5000
const SAVED_SHOWN_MS = 1500
/** How long a file that lost its end has to stay so to be taken for that, and how often it is read. */
const CUT_MS = 400
const CUT_READS = 3
/** Nobody empties a file on purpose: that takes longer to be believed. */
const EMPTY_READS = 8
/** Of what the file held lately, so many versions are known: some 30 seconds of typing. */
const MOST_HELD = 12
/** Fewer of a long text, which takes longer to compare. */
const MOST_HELD_SIGNS = 300_000

/** The text as the researcher sees it; line breaks are the file's own. */
export interface TypedText {
  read(): string
  /**
   * Puts another text in its place; undoing what was typed doesn't bring the old one back. `isBack`: the
   * researcher took something back, and wants just that.
   */
  replace(text: string, isBack?: boolean): void
}

export interface FileState {
  status: 'idle' | 'saving' | 'saved' | 'failed'
  /** Why the last save failed. */
  failure: string | null
  /** It was removed while open. */
  deleted: boolean
  /** Words that somebody else changed too: the file holds theirs until the researcher has chosen. */
  questions: readonly Clash[]
  /** Why it can't be shown. */
  problem: string | null
}

export const NEW_FILE: FileState = {
  status: 'idle',
  failure: null,
  deleted: false,
  questions: [],
  problem: null,
}

/** What an editor holds that its file doesn't: it is there again in the next one. */
export interface Unsaved {
  text: string
  /** The file's text that it was typed into. */
  base: string
}

type Chooses = (clash: Clash) => string | undefined

type Files = Pick<Quillmoor['workspace'], 'readFile' | 'editFile' | 'leaveFile' | 'wasEdited'> & {
  /** Whether what was done last to a file was to take something back. */
  wasTakenBack(path: string): Promise<boolean>
  /** Shows words beside the file that can't be put into it. */
  offer(words: string): void
}

/**
 * Keeps a file and the text typed into it the same: what is typed is saved a moment later, and what
 * others write joins it at once.
 */
export class EditedFile {
  /** The file's text, as far as is known; null until it is read. */
  private saved: string | null = null
  /** What the typed text began with: the same, but for words that are asked about. */
  private base = ''
  /** The History entry that goes on while the researcher does. */
  private stretch: string | null = null
  /** What the file held since the researcher came, each with all that others wrote since. */
  private held: string[] = []
  /** The last that came from outside was to take something back; that may be taken back, too. */
  private tookBack = false
  private idle: ReturnType<typeof setTimeout> | undefined
  private typingSince: number | null = null
  private shown: ReturnType<typeof setTimeout> | undefined
  /** One step at a time: nothing is read while something is being written. */
  private steps: Promise<unknown> = Promise.resolve()
  private writing: string | null = null
  /** What was typed when the file was removed. */
  private left: string | null = null
  private kept: Kept<Unsaved>
  private state = NEW_FILE

  constructor(
    private path: string,
    private readonly files: Files,
    private typed: TypedText,
    private readonly onState: (state: FileState) => void,
    private readonly keptAt: (path: string) => Kept<Unsaved>,
  ) {
    this.kept = keptAt(path)
  }

  open(): Promise<void> {
    return this.step(() => this.readFirst())
  }

  /** Something was typed. */
  changed(): void {
    if (this.saved === null) return
    clearTimeout(this.idle)
    this.typingSince ??= Date.now()
    const left = this.typingSince + LONGEST_MS - Date.now()
    this.idle = setTimeout(() => this.save(), Math.min(IDLE_MS, Math.max(0, left)))
  }

  /** Saves what is typed now. `ends`: what is typed later is another entry of the History. */
  save(ends = false): Promise<void> {
    clearTimeout(this.idle)
    this.typingSince = null
    return this.step(async () => {
      if (this.saved !== null && this.isUnsaved(this.saved)) await this.write()
      if (ends) this.endStretch()
    })
  }

  /** Why the file doesn't hold what is typed, when saving it failed. */
  get failure(): string | null {
    return this.typed.read() === this.saved ? null : this.state.failure
  }

  /**
   * The page or the Workspace is going: nothing can be waited for any more. Requests are carried
   * out in their order, so this may be sent while an earlier text is still being written.
   */
  async saveAtOnce(): Promise<void> {
    clearTimeout(this.idle)
    if (this.saved === null) return this.offerBegun()
    const { file, open } = this.versions(this.saved)
    if (open.length > 0) this.keep()
    const earlier = this.writing === null ? [this.saved] : [this.saved, this.writing]
    if (file === earlier.at(-1)) await this.steps
    else await this.files.leaveFile(this.path, file, this.stretch, earlier).catch(() => undefined)
  }

  /** The Workspace changed. */
  noticed(changes: readonly ChangeEvent[]): void {
    const moves = changes.flatMap(({ path: to, from }) =>
      from === undefined ? [] : [{ from, to }],
    )
    const path = moves.reduce(movedPath, this.path)
    const last = changes.findLast(
      ({ path, kind }) => path === this.path || (kind === 'removed' && isWithin(path, this.path)),
    )
    if (path !== this.path) this.movedTo(path)
    else if (last?.kind === 'removed') {
      this.endStretch()
      this.left = this.typed.read()
      this.tell({ deleted: true })
    } else if (last) this.step(() => this.takeOutside())
  }

  movedTo(path: string): void {
    const left = this.kept.read()
    this.kept.forget()
    this.path = path
    this.kept = this.keptAt(path)
    if (left) this.kept.keep(left)
    this.tell({ deleted: false })
    // Others may have written it since.
    this.step(() => this.takeOutside())
  }

  get now(): FileState {
    return this.state
  }

  /** Where it lies now. */
  get place(): string {
    return this.path
  }

  /** What stays of words that both changed: more may have been typed there since that was asked. */
  answer({ theirs }: Clash, side: Side): Promise<void> {
    return this.step(async () => {
      await this.write((clash) => (clash.theirs === theirs ? chosenText(clash, side) : undefined))
      this.endStretch()
    })
  }

  /** The file was written anew on purpose. */
  reload(): Promise<void> {
    return this.step(async () => {
      this.take(await this.files.readFile(this.path))
      this.kept.forget()
      this.tell({ questions: [] })
      this.endStretch()
    })
  }

  /** The editor goes: what it holds is saved once more. */
  async close(): Promise<void> {
    let text = this.typed.read()
    this.typed = {
      read: () => text,
      replace: (other) => {
        text = other
      },
    }
    await this.save(true)
    clearTimeout(this.shown)
  }

  private isUnsaved(saved: string): boolean {
    const text = this.typed.read()
    // Of a file that was removed, what is asked about is no reason to put it back.
    const isLeft = this.state.deleted && text === this.left
    return isLeft ? this.versions(saved).file !== saved : text !== saved
  }

  private endStretch(): void {
    this.stretch = null
    // Whoever takes something back elsewhere means it, and so does an agent that is told to.
    this.held = [this.saved ?? '']
  }

  private step(work: () => Promise<void>): Promise<void> {
    const done = this.steps.then(work)
    this.steps = done.catch(() => undefined)
    return done
  }

  private async readFirst(): Promise<void> {
    try {
      const text = await this.files.readFile(this.path)
      if (text !== '' && !isProse(this.path)) await this.begunIsDone()
      const left = this.kept.read() ?? { text, base: text }
      const typed = this.withBegun(left.text)
      this.take(text, typed)
      if (this.state.problem !== null) this.tell({ problem: null })
      if (typed !== text) await this.goOn(left.base)
    } catch (problem) {
      this.tell({ problem: errorText(problem) })
    }
  }

  /** Whoever writes before the text is there goes on behind it, but code and values could break. */
  private withBegun(text: string): string {
    const begun = this.typed.read()
    if (text === '' || begun.trim() === '') return text || begun
    if (!isProse(this.path)) {
      this.offerBegun()
      return text
    }
    const lineBreak = text.includes('\r\n') ? '\r\n' : '\n'
    const front = text.endsWith('\n') ? text : text + lineBreak
    return front + begun.replaceAll('\n', lineBreak)
  }

  /** The rest of a word that is still being typed would go into the file. */
  private async begunIsDone(): Promise<void> {
    for (let begun = ''; begun !== this.typed.read(); ) {
      begun = this.typed.read()
      await new Promise((done) => setTimeout(done, PAUSE_MS))
    }
  }

  private offerBegun(): void {
    const begun = this.typed.read()
    if (begun.trim()) this.files.offer(begun)
  }

  /** With what an earlier editor of the file left behind, or what was typed before it was read. */
  private goOn(base: string): Promise<void> {
    this.base = base
    return this.joinIn(this.saved ?? '')
  }

  private take(text: string, typed = text): void {
    this.typed.replace(typed)
    this.saved = text
    this.base = text
    this.held = [text]
  }

  /** Not before what somebody else wrote at this moment has been shown. */
  private async write(choose?: Chooses, joined?: Versions): Promise<void> {
    clearTimeout(this.shown)
    this.tell({ status: 'saving', failure: null })
    try {
      await this.writeOver(choose, joined)
      this.tell({ status: 'saved', deleted: false })
      this.shown = setTimeout(() => this.tell({ status: 'idle' }), SAVED_SHOWN_MS)
    } catch (problem) {
      this.tell({ status: 'failed', failure: errorText(problem) })
    } finally {
      this.writing = null
    }
  }

  private async writeOver(choose?: Chooses, joined?: Versions): Promise<void> {
    const over = this.saved ?? ''
    const { shown, file, base, open } = joined ?? this.versions(over, choose)
    if (shown !== this.typed.read()) this.typed.replace(shown)
    if (open.length > 0) this.keep()
    this.writing = file
    try {
      if (file !== over || this.state.deleted)
        this.stretch = await this.files.editFile(this.path, file, this.stretch, over)
    } catch (problem) {
      await this.takeOutside()
      if (this.saved === null || this.saved === over) {
        this.keep()
        throw problem
      }
      return this.writeOver(choose)
    }
    this.saved = file
    this.base = base
    const most = Math.min(MOST_HELD, Math.floor(MOST_HELD_SIGNS / (file.length + 1)))
    // While something is asked about, the same is saved again and again.
    if (file !== this.held.at(-1)) this.held = [...this.held, file].slice(-Math.max(2, most))
    if (open.length > 0) this.keep()
    else this.kept.forget()
    this.tell({ questions: open })
  }

  private versions(saved: string, choose?: Chooses) {
    return versions(this.path, { base: this.base, typed: this.typed.read(), saved }, choose)
  }

  private keep(): void {
    this.kept.keep({ text: this.typed.read(), base: this.base })
  }

  private async takeOutside(): Promise<void> {
    const before = this.saved
    if (before === null) return this.readFirst()
    const text = await this.readWhole()
    if (text === null) return
    if (this.state.deleted) this.tell({ deleted: false })
    // Else it is our own save coming back.
    if (text !== before) {
      const start = await this.startOf(text)
      // An old text is either an old program's, or what the researcher wants to have back.
      const mayBeBack = this.tookBack || start !== this.held.at(-1)
      const isBack = mayBeBack && (await this.files.wasTakenBack(this.path))
      this.tookBack = isBack
      if (!isBack) this.beginWith(start, before, text)
      this.saved = text
      if (isBack) this.endStretch()
      await this.joinIn(text, isBack)
    }
    // The folder is back, or whatever else was in the way may be gone: nobody has to type for that.
    if (this.state.status === 'failed') await this.write()
  }

  /** What whoever wrote a text had before them. */
  private async startOf(text: string): Promise<string> {
    const [start, last] = [heldBefore(text, this.held), this.held.at(-1)!]
    // An agent that corrects what was just typed has read it, though the old words are back.
    const isEdited = start !== last && (await this.files.wasEdited(this.path, last, text))
    return isEdited ? last : start
  }

  /** What was typed since `start` is new to whoever wrote `text` from it, and stays. */
  private beginWith(start: string, before: string, text: string): void {
    const join = (...sides: [old: string, ours: string, theirs: string]) =>
      joinText(this.path, ...sides).value
    this.base = join(before, this.base, start)
    // Others may still write from an earlier one: with this change, they differ in what was typed.
    this.held = this.held.map((held) => join(start, held, text))
  }

  /** Null when it can't be read. Many programs empty a file before they write it, piece by piece. */
  private async readWhole(): Promise<string | null> {
    for (let reads = 1; ; reads++) {
      const text = await this.files.readFile(this.path).catch(() => null)
      const most = text === '' ? EMPTY_READS : CUT_READS
      if (text === null || reads >= most || !this.isCut(text)) return text
      await new Promise((done) => setTimeout(done, CUT_MS))
    }
  }

  /** Whether the last line is gone, or ends in the middle. */
  private isCut(text: string): boolean {
    const { saved } = this
    if (!saved || text.length >= saved.length) return false
    return text === '' || (saved.endsWith('\n') && !text.endsWith('\n'))
  }

  /** Puts what was typed together with what others made of the text that it began with. */
  private async joinIn(saved: string, isBack = false): Promise<void> {
    const joined = this.versions(saved)
    const { shown, open } = joined
    if (open.length === 0) this.base = saved
    this.typed.replace(shown, isBack)
    this.tell({ questions: open })
    // The file has to hold all the rest before more is typed there, or the two are joined once more.
    if (open.length > 0) await this.write(undefined, joined)
    else if (shown !== saved) this.changed()
  }

  private tell(changes: Partial<FileState>): void {
    this.state = { ...this.state, ...changes }
    this.onState(this.state)
  }
}
