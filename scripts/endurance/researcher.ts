/*
 * Acts as one person in one copy of the Workspace, doing random things and keeping account of
 * them. Each new text carries a mark of its own, which goes into the Ledger once the change has
 * succeeded. Changes made through the app also remember their history entry, so that a later undo
 * knows which mark it took back. The agent's edits go straight to the files and have no such
 * entry. Marks that are in `written` but not in `gone` are the ones that should still be found.
 */
import { join } from 'node:path'
import { builtInModules, type OpenOptions, openWorkspace } from '../../core/index'
import type { Workspace } from '../../core/kernel/model/workspace'
import { runResearch } from '../../core/records/run-research'
import { editAsAgent, withNote } from './agent-editor'
import { marked, marksIn } from './marks'
import type { Random } from './random'
import { notesOf, sessionIds, studyIds, textNames } from './scene'

/** What everybody wrote, and what somebody then took back or didn't pick. */
export interface Ledger {
  /**
   * A mark that is taken back stays in here and is added to `gone` as well.
   */
  written: Set<string>
  gone: Set<string>
}

/** Where somebody works, and what decides what they do. */
export interface Place {
  /**
   * Begins every mark, so it must differ between people who share a Ledger.
   */
  number: number
  root: string
  dataRoot: string
  random: Random
  ledger: Ledger
}

/** A researcher with an agent, in their own copy of a shared Workspace. */
export class Researcher {
  private marks = 0
  /**
   * From history entry to mark, for changes that this researcher hasn't tried to undo yet.
   */
  private readonly entries = new Map<string, string>()

  readonly number: number
  readonly root: string
  protected readonly random: Random
  protected readonly ledger: Ledger

  constructor(
    { number, root, random, ledger }: Place,
    protected workspace: Workspace,
  ) {
    this.number = number
    this.root = root
    this.random = random
    this.ledger = ledger
  }

  close = () => this.workspace.close()

  /**
   * The third text of researcher 2 is marked 2.3, with its phrase repeated one to six times. The
   * count rises even if the change then fails, so no mark is used twice.
   */
  private newText(): { mark: string; text: string } {
    const mark = `${this.number}.${++this.marks}`
    return { mark, text: marked(mark, 'she would rather call '.repeat(1 + this.random.below(6))) }
  }

  /**
   * The id is read inside the action, once the work is done, while the entry is still the current
   * one.
   */
  private async act(work: () => Promise<unknown>): Promise<string> {
    const { history } = this.workspace
    return history.action({ actor: 'you', label: 'Act' }, async () => {
      await work()
      return history.currentId()!
    })
  }

  private anySession = () => this.random.pick(sessionIds.slice(0, 4))

  /** Something the researcher does in the app. */
  work(): Promise<void> {
    // Nine places to pick from: taking a Note and writing have two each, the rest one. What is
    // picked has lost its object, hence the `call`.
    const often = [this.takeNote, this.takeNote, this.write, this.write]
    const works = [this.change, this.remove, this.undo, this.find, this.correct]
    return this.random.pick([...often, ...works]).call(this)
  }

  private async takeNote(): Promise<void> {
    const { mark, text } = this.newText()
    const anchor = { kind: 'transcript' as const, start: this.random.below(100), end: 200 }
    const session = this.anySession()
    const entry = await this.act(() =>
      runResearch(this.workspace, 'createNote', session, { anchor, text }),
    )
    // Reached only if the action succeeded; a change that throws leaves its mark out of both
    // accounts.
    this.entries.set(entry, mark)
    this.ledger.written.add(mark)
  }

  private async find(): Promise<void> {
    const { mark, text } = this.newText()
    const finding = { headline: 'Prices', narrative: text }
    const entry = await this.act(() =>
      runResearch(this.workspace, 'createFinding', studyIds[0]!, finding),
    )
    this.entries.set(entry, mark)
    this.ledger.written.add(mark)
  }

  /** A line of a transcript. */
  private async correct(): Promise<void> {
    // The same Session for everybody, so that corrections meet. It needs a transcript with at
    // least one segment.
    const session = sessionIds[0]!
    const transcript = await runResearch(this.workspace, 'readTranscript', session)
    const index = this.random.below(transcript!.segments.length)
    const { start: was, text: old } = transcript!.segments[index]!
    const { mark, text } = this.newText()
    const edit = { kind: 'segment' as const, index, was, text: `${old} ${text}`, from: old }
    const entry = await this.act(() => runResearch(this.workspace, 'editTranscript', session, edit))
    this.entries.set(entry, mark)
    this.ledger.written.add(mark)
  }

  /**
   * Null for a Session without Notes, as there is nothing to pick from.
   */
  private async anyNote() {
    const { notes } = await runResearch(this.workspace, 'readNotes', this.anySession())
    return notes.length > 0 ? this.random.pick(notes) : null
  }

  /** Two people may do so to one Note at once. */
  private async change(): Promise<void> {
    const note = await this.anyNote()
    if (!note) return
    const { mark, text } = this.newText()
    // Adds to the text instead of replacing it, so the marks that were in the Note stay, and one
    // Note can carry several.
    const changed = { text: `${note.text} ${text}` }
    const entry = await this.act(() =>
      runResearch(this.workspace, 'updateNote', note.id, changed, {}),
    )
    this.entries.set(entry, mark)
    this.ledger.written.add(mark)
  }

  private async remove(): Promise<void> {
    const note = await this.anyNote()
    if (!note || this.random.next() < 0.5) return
    await this.act(() => runResearch(this.workspace, 'deleteNote', note.id))
    // Everything the Note carried goes with it, also what others added.
    for (const mark of marksIn(note.text)) this.ledger.gone.add(mark)
  }

  private anyText = () => `studies/study-1/plan/${this.random.pick(textNames)}.md`

  /** A line somewhere in a text. */
  private async write(): Promise<void> {
    const path = this.anyText()
    const { mark, text } = this.newText()
    const entry = await this.act(async () => {
      const old = await this.workspace.readFile(path)
      // Hands over the text it started from along with the new one, as the file may have changed
      // since it was read.
      await this.workspace.writeFile(path, this.withLine(old, text), { over: old })
    })
    this.entries.set(entry, mark)
    this.ledger.written.add(mark)
  }

  /**
   * Never puts the line first, nor after a final line break. 'a\nb\n' splits into three parts, so
   * the place is 1 or 2, giving 'a\nX\nb\n' or 'a\nb\nX\n'. A text of one line gets it at the end.
   */
  private withLine(old: string, text: string): string {
    const lines = old.split('\n')
    return lines.toSpliced(1 + this.random.below(lines.length - 1), 0, text).join('\n')
  }

  private async undo(): Promise<void> {
    // The empty pair gives `pick` something to find when there are no entries, and otherwise a
    // chance that nothing is undone.
    const [entry, mark] = this.random.pick([...this.entries, [null, null]] as const)
    if (!entry) return
    // Forgotten before the attempt, so each entry is tried once. If the undo is refused or throws,
    // the mark isn't gone and still counts as written.
    this.entries.delete(entry)
    const { undone } = await this.workspace.undo(entry).catch(() => ({ undone: false }))
    if (undone) this.ledger.gone.add(mark)
  }

  /** The agent edits files past the app, also in the middle of a Sync. */
  async agentWorks(): Promise<void> {
    const { mark, text } = this.newText()
    const isNote = this.random.next() < 0.5
    const path = isNote ? notesOf(this.anySession()) : this.anyText()
    // Mark 2.3 becomes note-00000002x3, so the id is as unique as the mark.
    const id = `note-${mark.replace('.', 'x').padStart(10, '0')}`
    try {
      editAsAgent(join(this.root, path), (old) =>
        isNote ? withNote(old, id, text) : this.withLine(old, text),
      )
      // Comes after the edit, so a mark whose file was missing is never expected anywhere.
      this.ledger.written.add(mark)
    } catch (problem) {
      // Git replaces the file at this moment: the agent is told that there is none.
      if ((problem as NodeJS.ErrnoException).code !== 'ENOENT') throw problem
    }
  }
}

/**
 * The options come last, so they win over the modules and the data root given here.
 */
export const openPlace = (
  { root, dataRoot }: Pick<Place, 'root' | 'dataRoot'>,
  options: OpenOptions,
): Promise<Workspace> => openWorkspace(root, { modules: builtInModules, dataRoot, ...options })
