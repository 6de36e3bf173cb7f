/*
 * Plays one person who works in a workspace, along with an agent that writes to the same files
 * past it. New texts come from one private maker, which gives each a fresh mark and enters it in
 * the shared ledger before anything is saved. A text that is deleted or replaced through its own
 * method is entered as gone once the change went through, so a later look at the files can be held
 * against both sets. Methods that go through the workspace need open() first; the drafting and
 * moving ones write to the folder directly.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { mkdir, mkdtemp, rename, utimes, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { ConflictCopy } from '../../core/kernel/model/team'
import type { Workspace } from '../../core/kernel/model/workspace'
import { runResearch } from '../../core/records/run-research'
import { formatTranscript } from '../../core/sessions/transcript/transcript-file'
import { writeMe } from '../../core/sharing/identity'
import { editAsAgent, withNote } from './agent-editor'
import { marked, marksIn } from './marks'
import { anyWords, type Random } from './random'
import { openPlace } from './researcher'

/**
 * Six stretches with a gap of 1 between them: n = 0 runs from 0 to 4, n = 1 from 5 to 9, the last
 * from 25 to 29. Their words carry no mark, so they count neither as written nor as gone.
 */
const SEGMENTS = Array.from({ length: 6 }, (_, n) => ({
  start: n * 5,
  end: n * 5 + 4,
  speaker: null,
  text: `What she said ${n}`,
}))

/** A drive brings a change within seconds, and whoever merges for others waits longer. */
const OTHERS_WAIT_MS = 20_000
const HOUR_MS = 60 * 60_000
const OPTIONS = { isHere: async () => true, merge: true, batchMs: 5 }

/**
 * The text includes the mark at both ends, which is what lets a later cut or rewrite find it in a
 * file by plain search.
 */
export interface Written {
  mark: string
  text: string
}

export interface Taken extends Written {
  id: string
}

/** One of two people with an agent each. */
export class Person {
  /**
   * Null while the app is closed. Methods that use it with `!` throw then.
   */
  private workspace: Workspace | null = null
  /**
   * Goes on counting through close() and startAnew(), so no mark is given twice: the third text of
   * person 2 is 2.3. The number must differ between people who share a ledger.
   */
  private marks = 0

  constructor(
    readonly name: string,
    readonly root: string,
    private dataRoot: string,
    private readonly number: number,
    private readonly random: Random,
    private readonly ledger: { written: Set<string>; gone: Set<string> },
  ) {}

  async open(mergeWaitMs = OTHERS_WAIT_MS): Promise<void> {
    // Opening twice changes nothing, not even the wait: another `mergeWaitMs` takes effect only
    // after close().
    if (this.workspace) return
    await writeMe(this.dataRoot, { name: this.name, email: '' })
    const { root, dataRoot } = this
    this.workspace = await openPlace({ root, dataRoot }, { ...OPTIONS, mergeWaitMs })
    await this.workspace.indexIdle()
  }

  /** As if the app had never been here. */
  async startAnew(): Promise<void> {
    await this.close()
    // The next open() finds an empty history under a new data folder, while the shared root stays
    // as it is. Closing comes first because the open workspace still uses the old folder.
    this.dataRoot += '-next'
  }

  async close(): Promise<void> {
    const { workspace } = this
    // Cleared before the wait, so a second close() does nothing and questions() gives an empty
    // list while the first is still under way.
    this.workspace = null
    await workspace?.close()
  }

  private newText(): Written {
    const mark = `${this.number}.${++this.marks}`
    this.ledger.written.add(mark)
    return { mark, text: marked(mark, anyWords(this.random)) }
  }

  async importSession(id: string, folder: string): Promise<void> {
    await this.workspace!.writeFile(`${folder}/session.yaml`, `id: ${id}\nname: Talk ${id}\n`)
    const transcript = formatTranscript(id, { segments: SEGMENTS })
    await this.workspace!.writeFile(`${folder}/transcript.yaml`, transcript)
  }

  async takeNote(session: string): Promise<Taken> {
    const { mark, text } = this.newText()
    const anchor = { kind: 'transcript' as const, start: 1, end: 2 }
    const note = await runResearch(this.workspace!, 'createNote', session, { anchor, text })
    return { id: note.id, mark, text }
  }

  async deleteNote({ id, mark }: Taken): Promise<void> {
    await runResearch(this.workspace!, 'deleteNote', id)
    // Entered only after the deletion went through: if that throws, the mark still counts as one
    // that has to be there.
    this.ledger.gone.add(mark)
  }

  async changeNote({ id, mark, text }: Taken): Promise<void> {
    const changed = this.newText()
    // The old text goes along with the new one, so `text` must be what the note holds now. The new
    // mark isn't handed back, which leaves the caller's `Taken` out of date afterwards.
    await runResearch(this.workspace!, 'updateNote', id, { text: changed.text }, { text })
    this.ledger.gone.add(mark)
  }

  async correct(session: string, index: number): Promise<void> {
    const transcript = await runResearch(this.workspace!, 'readTranscript', session)
    // Read right before the edit, so that it names the segment by index, start and present words
    // together. An index beyond the last segment throws here.
    const { start: was, text: from } = transcript!.segments[index]!
    const edit = { kind: 'segment' as const, index, was, text: this.newText().text, from }
    await runResearch(this.workspace!, 'editTranscript', session, edit)
  }

  async find(study: string): Promise<void> {
    const finding = { headline: 'Prices', narrative: this.newText().text }
    await runResearch(this.workspace!, 'createFinding', study, finding)
  }

  /** A paragraph at the end. */
  async write(path: string): Promise<Written> {
    const written = this.newText()
    // The old text ends with a line break, so the one in front makes a blank line: `# Text` is
    // followed by an empty line and then the paragraph.
    await this.edit(path, (old) => `${old}\n${written.text}\n`)
    return written
  }

  async cut(path: string, { mark, text }: Written): Promise<void> {
    // The search takes in the blank line after the paragraph, so another paragraph has to follow
    // it.
    await this.edit(path, (old) => old.replace(`${text}\n\n`, ''))
    this.ledger.gone.add(mark)
  }

  async rewrite(path: string, { mark, text }: Written): Promise<void> {
    const written = this.newText()
    await this.edit(path, (old) => old.replace(text, written.text))
    this.ledger.gone.add(mark)
  }

  private async edit(path: string, change: (old: string) => string): Promise<void> {
    // Null stands for a file that can't be read, and differs from an empty one: it starts with a
    // heading and is written without `over`. Otherwise `over` tells which text the change was made
    // from.
    const old = await this.workspace!.readFile(path).catch(() => null)
    const text = change(old ?? '# Text\n')
    await this.workspace!.writeFile(path, text, old === null ? {} : { over: old })
  }

  /** Past the app, which may be closed. */
  draftNote(file: string): void {
    const { mark, text } = this.newText()
    // The mark 1.4 becomes `note-00000001x4`: no dot, filled up to ten characters, and as unique
    // as the mark itself.
    const id = `note-${mark.replace('.', 'x').padStart(10, '0')}`
    editAsAgent(join(this.root, file), (old) => withNote(old, id, text))
  }

  draft(path: string): void {
    editAsAgent(join(this.root, path), (old) => `${old}\n${this.newText().text}\n`)
  }

  /** Files of its own, below a folder. */
  draftNew(folder: string, count: number): void {
    // Numbering starts at 0.md on each call, so every call needs a folder of its own: a second one
    // in the same folder would write over marks that still count as there.
    mkdirSync(join(this.root, folder), { recursive: true })
    for (let n = 0; n < count; n++)
      writeFileSync(join(this.root, folder, `${n}.md`), `# Text\n\n${this.newText().text}\n`)
  }

  /** As an agent without hooks does beside the open app: one paragraph goes, another is written anew. */
  async reworkPast(path: string, gone: Written, old: Written): Promise<void> {
    const written = this.newText()
    // Both changes land in one edit. As in cut(), the paragraph that goes must have another after
    // it.
    editAsAgent(join(this.root, path), (text) =>
      text.replace(`${gone.text}\n\n`, '').replace(old.text, written.text),
    )
    for (const { mark } of [gone, old]) this.ledger.gone.add(mark)
    await this.workspace!.indexIdle()
  }

  /** An agent drafts Notes elsewhere and moves them into place, as `mv` and the Finder do: with their old time. */
  async moveNotesIn(file: string): Promise<[Taken, Taken]> {
    const notes = [this.newText(), this.newText()].map((written) => ({
      ...written,
      id: `note-${written.mark.replace('.', 'x').padStart(10, '0')}`,
    }))
    const text = notes.reduce((all, { id, text }) => withNote(all, id, text), 'notes:\n')
    await this.moveIn(file, text)
    return notes as [Taken, Taken]
  }

  async movePlanIn(file: string): Promise<[Written, Written]> {
    const written: [Written, Written] = [this.newText(), this.newText()]
    // Gives heading, first paragraph, blank line, second paragraph. Only the first has a blank
    // line after it, as cut() needs.
    await this.moveIn(file, `# Text\n\n${written.map(({ text }) => `${text}\n`).join('\n')}`)
    return written
  }

  private async moveIn(file: string, text: string): Promise<void> {
    // The draft lies in the data folder, and a rename can't cross file systems, so that folder and
    // the root must share one.
    const draft = join(await mkdtemp(join(this.dataRoot, 'draft-')), 'draft')
    await writeFile(draft, text)
    const then = new Date(Date.now() - HOUR_MS)
    // Set before the move, since a rename keeps the file's time: it arrives looking an hour old
    // though it is new here.
    await utimes(draft, then, then)
    await mkdir(dirname(join(this.root, file)), { recursive: true })
    await rename(draft, join(this.root, file))
    await this.workspace?.indexIdle()
  }

  /** Takes back the last merge of a copy of a file. Gives whether it was made here. */
  async undoMergeOf(file: string): Promise<boolean> {
    // The first match is taken, so this relies on the history listing the newest first. Merges
    // already taken back are passed over.
    const merge = (await this.workspace!.history.list()).find(
      ({ owner, undoneBy, files }) =>
        owner === 'teammate' && !undoneBy && files.some(({ path }) => path === file),
    )
    if (merge) await this.workspace!.undo(merge.id)
    return merge !== undefined
  }

  /** The drive tells when a text was written, however late it comes. */
  async wroteLongAgo(path: string, hours: number): Promise<void> {
    const then = new Date(Date.now() - hours * HOUR_MS)
    await utimes(join(this.root, path), then, then)
  }

  questions = async (): Promise<ConflictCopy[]> => (await this.workspace?.conflicts()) ?? []

  /**
   * Gives what this person was bothered with: one entry with a label for each conflict, or the
   * bare file name for a copy that had no conflict and no good reason to be left. A declined copy
   * that holds a mark its file lacks adds nothing.
   */
  async answer(copies: readonly ConflictCopy[]): Promise<string[]> {
    const asked: string[] = []
    for (const { copy } of copies) {
      // Another merge may have settled it by now.
      const question = (await this.questions()).find((each) => each.copy === copy)
      if (!question) continue
      const { original, conflicts, declined } = question
      asked.push(...conflicts.map(({ label }) => `${original}: ${label}`))
      // Whoever took back a merge may want it after all.
      const isFair = conflicts.length > 0 || (declined && (await this.isNewIn(copy, original)))
      if (!isFair) asked.push(original)
      const picks = Object.fromEntries(conflicts.map(({ key }) => [key, 'ours' as const]))
      const merge = this.workspace!.resolveConflict(copy, picks, { merge: true })
      // A failure counts only while the copy is still there. If it is gone, another merge got to
      // it first.
      await merge.catch((problem) => {
        if (existsSync(join(this.root, copy))) throw problem
      })
    }
    return asked
  }

  /** Whether a copy holds what its file doesn't. It may be gone by now. */
  private async isNewIn(copy: string, original: string): Promise<boolean> {
    const text = await this.workspace!.readFile(copy).catch(() => null)
    const there = new Set(marksIn(await this.workspace!.readFile(original)))
    // A copy that vanished counts as new, so that losing this race isn't reported as a needless
    // question.
    return text === null || marksIn(text).some((mark) => !there.has(mark))
  }
}
