import { errorText } from '../../core/base/errors'
import { joinText } from '../../core/base/join/join-text'
import { isWithin, movedPath } from '../../core/base/moved-path'
import type { ChangeEvent } from '../../core/kernel/model/files'
import type { Quillmoor } from '../bridge/quillmoor'

/** How long typing pauses before it is saved. */
const IDLE_MS = 1000
/** Who types without a pause loses no more than this when the app dies. */
const LONGEST_MS = 5000
const SAVED_SHOWN_MS = 1500
/** How long a file that lost its end has to stay so to be taken for that, and how often it is read. */
const CUT_MS = 400
const CUT_READS = 3

/** The text as the researcher sees it; line breaks are the file's own. */
export interface TypedText {
  read(): string
  /** Puts another text in its place; undoing what was typed doesn't bring the old one back. */
  replace(text: string): void
}

export interface FileState {
  status: 'idle' | 'saving' | 'saved' | 'failed'
  /** Why the last save failed. */
  failure: string | null
  /** It was removed while open. */
  deleted: boolean
  /** What somebody else wrote, where both changed the same words. */
  theirs: string | null
  /** Why it can't be shown. */
  problem: string | null
}

export const NEW_FILE: FileState = {
  status: 'idle',
  failure: null,
  deleted: false,
  theirs: null,
  problem: null,
}

/** What an editor held when it went, if that couldn't be saved. */
export interface Unsaved {
  text: string
  /** The file's text that it was typed into. */
  base: string
  why: string
}

type Files = Pick<Quillmoor['workspace'], 'readFile' | 'editFile' | 'leaveFile'>

/**
 * Keeps a file and the text typed into it the same: what is typed is saved a moment later, and what
 * others write joins it at once.
 */
export class EditedFile {
  /** The file's text, as far as is known; null until it is read. */
  private saved: string | null = null
  /** The History entry that goes on while the researcher does. */
  private stretch: string | null = null
  private idle: ReturnType<typeof setTimeout> | undefined
  private typingSince: number | null = null
  private shown: ReturnType<typeof setTimeout> | undefined
  /** One step at a time: nothing is read while something is being written. */
  private steps: Promise<unknown> = Promise.resolve()
  private writing: string | null = null
  /** Waits until the file can be read. */
  private unsaved: Unsaved | null = null
  private state = NEW_FILE

  constructor(
    private path: string,
    private readonly files: Files,
    private typed: TypedText,
    private readonly onState: (state: FileState) => void,
  ) {}

  /** Goes on with what an earlier editor of the file left behind. */
  open(unsaved: Unsaved | null = null): Promise<void> {
    this.unsaved = unsaved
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
      if (this.saved !== null) {
        const text = this.typed.read()
        if (text !== this.saved) await this.write(text, this.saved)
      }
      if (ends) this.stretch = null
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
    if (this.saved === null) return
    const text = this.typed.read()
    const earlier = this.writing === null ? [this.saved] : [this.saved, this.writing]
    if (text === earlier.at(-1)) await this.steps
    else await this.files.leaveFile(this.path, text, this.stretch, earlier).catch(() => undefined)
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
      this.stretch = null
      this.tell({ deleted: true })
    } else if (last) this.step(() => this.takeOutside())
  }

  movedTo(path: string): void {
    this.path = path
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

  /** Takes the version that somebody else wrote after all. */
  takeTheirs(): void {
    const { theirs } = this.state
    this.forgetTheirs()
    if (theirs === null) return
    // Once what is still being saved has its own entry in the History.
    this.step(async () => this.typed.replace(theirs))
    this.save(true)
  }

  forgetTheirs(): void {
    this.tell({ theirs: null })
  }

  /** The file was written anew on purpose. */
  reload(): Promise<void> {
    return this.step(async () => {
      this.take(await this.files.readFile(this.path))
      this.stretch = null
    })
  }

  /** The editor goes: what it holds is saved once more. Gives what couldn't be. */
  async close(): Promise<Unsaved | null> {
    let text = this.typed.read()
    this.typed = {
      read: () => text,
      replace: (other) => {
        text = other
      },
    }
    await this.save(true)
    clearTimeout(this.shown)
    const { saved: base, state } = this
    if (base === null) return this.unsaved
    if (text === base || state.failure === null) return null
    return { text, base, why: state.failure }
  }

  private step(work: () => Promise<void>): Promise<void> {
    const done = this.steps.then(work)
    this.steps = done.catch(() => undefined)
    return done
  }

  private async readFirst(): Promise<void> {
    try {
      this.take(await this.files.readFile(this.path))
      if (this.state.problem !== null) this.tell({ problem: null })
      if (this.unsaved) this.takeUp(this.unsaved)
    } catch (problem) {
      this.tell({ problem: errorText(problem) })
    }
  }

  private takeUp({ text, base }: Unsaved): void {
    this.unsaved = null
    this.joinInto(text, base, this.saved ?? '')
  }

  private take(text: string): void {
    this.typed.replace(text)
    this.saved = text
  }

  /** Not before what somebody else wrote at this moment has been shown. */
  private async write(typed: string, over: string): Promise<void> {
    clearTimeout(this.shown)
    this.writing = typed
    this.tell({ status: 'saving', failure: null })
    try {
      this.saved = await this.writeOver(typed, over)
      this.tell({ status: 'saved', deleted: false })
      this.shown = setTimeout(() => this.tell({ status: 'idle' }), SAVED_SHOWN_MS)
    } catch (problem) {
      this.tell({ status: 'failed', failure: errorText(problem) })
    } finally {
      this.writing = null
    }
  }

  /** Gives what stands in the file then. */
  private async writeOver(text: string, over: string): Promise<string> {
    try {
      this.stretch = await this.files.editFile(this.path, text, this.stretch, over)
      return text
    } catch (problem) {
      await this.takeOutside()
      if (this.saved === null || this.saved === over) throw problem
      this.writing = this.typed.read()
      return this.writeOver(this.writing, this.saved)
    }
  }

  private async takeOutside(): Promise<void> {
    const before = this.saved
    if (before === null) return this.readFirst()
    const text = await this.readWhole()
    if (text === null) return
    if (this.state.deleted) this.tell({ deleted: false })
    // Our own save coming back.
    if (text === before) return
    this.saved = text
    this.joinInto(this.typed.read(), before, text)
  }

  /** Null when it can't be read. Many programs empty a file before they write it, piece by piece. */
  private async readWhole(): Promise<string | null> {
    for (let reads = 1; ; reads++) {
      const text = await this.files.readFile(this.path).catch(() => null)
      if (text === null || reads === CUT_READS || !this.isCut(text)) return text
      await new Promise((done) => setTimeout(done, CUT_MS))
    }
  }

  /** Whether the last line is gone, or ends in the middle. */
  private isCut(text: string): boolean {
    const { saved } = this
    if (!saved || text.length >= saved.length) return false
    return text === '' || (saved.endsWith('\n') && !text.endsWith('\n'))
  }

  /** Puts what was typed into `base` together with what others made of that. */
  private joinInto(typed: string, base: string, theirs: string): void {
    const { value, clashes } = joinText(this.path, base, typed, theirs)
    // The researcher's words go over theirs, which stay in the History.
    if (clashes.length > 0) this.tell({ theirs })
    this.typed.replace(value)
    if (value !== theirs) this.changed()
  }

  private tell(changes: Partial<FileState>): void {
    this.state = { ...this.state, ...changes }
    this.onState(this.state)
  }
}
