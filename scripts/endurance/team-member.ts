import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { builtInModules, openWorkspace } from '../../core/index'
import type { Workspace } from '../../core/kernel/model/workspace'
import { runResearch } from '../../core/records/run-research'
import { git } from '../../core/sharing/git/git'
import { finishGitMerge, gitMergeView } from '../../core/sharing/git/open-merge'
import { syncWorkspace } from '../../core/sharing/git/sync-workspace'
import { undoPull } from '../../core/sharing/git/undo-pull'
import type { MergeFilePicks, SyncResult } from '../../core/sharing/model/git-sync'
import { editAsAgent, withNote } from './agent-editor'
import { marked, marksIn } from './marks'
import type { Random } from './random'
import { sessionIds } from './scene'

/** What everybody wrote, and what somebody then took back or didn't pick. */
export interface Ledger {
  written: Set<string>
  gone: Set<string>
}

/** A researcher with an agent, in a clone of their own. */
export class TeamMember {
  private marks = 0
  private readonly entries = new Map<string, string>()

  private constructor(
    private readonly number: number,
    readonly root: string,
    private readonly workspace: Workspace,
    private readonly random: Random,
    private readonly ledger: Ledger,
  ) {}

  static async start(
    number: number,
    root: string,
    dataRoot: string,
    random: Random,
    ledger: Ledger,
  ): Promise<TeamMember> {
    const workspace = await openWorkspace(root, { modules: builtInModules, watch: false, dataRoot })
    return new TeamMember(number, root, workspace, random, ledger)
  }

  close = () => this.workspace.close()

  private newText(): { mark: string; text: string } {
    const mark = `${this.number}.${++this.marks}`
    return { mark, text: marked(mark, 'she would rather call '.repeat(1 + this.random.below(6))) }
  }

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
    const works = [this.takeNote, this.takeNote, this.write, this.write, this.change, this.remove]
    return this.random.pick([...works, this.undo]).call(this)
  }

  private async takeNote(): Promise<void> {
    const { mark, text } = this.newText()
    const anchor = { kind: 'transcript' as const, start: this.random.below(100), end: 200 }
    const session = this.anySession()
    const entry = await this.act(() =>
      runResearch(this.workspace, 'createNote', session, { anchor, text }),
    )
    this.entries.set(entry, mark)
    this.ledger.written.add(mark)
  }

  private async anyNote() {
    const { notes } = await runResearch(this.workspace, 'readNotes', this.anySession())
    return notes.length > 0 ? this.random.pick(notes) : null
  }

  /** Two people may do so to one Note at once. */
  private async change(): Promise<void> {
    const note = await this.anyNote()
    if (!note) return
    const { mark, text } = this.newText()
    const changed = { text: `${note.text} ${text}` }
    const entry = await this.act(() => runResearch(this.workspace, 'updateNote', note.id, changed))
    this.entries.set(entry, mark)
    this.ledger.written.add(mark)
  }

  private async remove(): Promise<void> {
    const note = await this.anyNote()
    if (!note || this.random.next() < 0.5) return
    await this.act(() => runResearch(this.workspace, 'deleteNote', note.id))
    for (const mark of marksIn(note.text)) this.ledger.gone.add(mark)
  }

  private async anyText(): Promise<string> {
    const plan = 'studies/study-1/plan'
    return `${plan}/${this.random.pick(await readdir(join(this.root, plan)))}`
  }

  /** A line somewhere in a text. */
  private async write(): Promise<void> {
    const path = await this.anyText()
    const { mark, text } = this.newText()
    const entry = await this.act(async () => {
      const old = await this.workspace.readFile(path)
      await this.workspace.writeFile(path, this.withLine(old, text), { over: old })
    })
    this.entries.set(entry, mark)
    this.ledger.written.add(mark)
  }

  private withLine(old: string, text: string): string {
    const lines = old.split('\n')
    return lines.toSpliced(1 + this.random.below(lines.length - 1), 0, text).join('\n')
  }

  private async undo(): Promise<void> {
    const [entry, mark] = this.random.pick([...this.entries, [null, null]] as const)
    if (!entry) return
    this.entries.delete(entry)
    const { undone } = await this.workspace.undo(entry).catch(() => ({ undone: false }))
    if (undone) this.ledger.gone.add(mark)
  }

  /** The agent edits files past the app, also in the middle of a Sync. */
  async agentWorks(): Promise<void> {
    const { mark, text } = this.newText()
    const isNote = this.random.next() < 0.5
    const { file } = await runResearch(this.workspace, 'readNotes', this.anySession())
    const path = isNote ? file : await this.anyText()
    const id = `note-${mark.replace('.', 'x').padStart(10, '0')}`
    try {
      editAsAgent(join(this.root, path), (old) =>
        isNote ? withNote(old, id, text) : this.withLine(old, text),
      )
      this.ledger.written.add(mark)
    } catch (problem) {
      // Git replaces the file at this moment: the agent is told that there is none.
      if ((problem as NodeJS.ErrnoException).code !== 'ENOENT') throw problem
    }
  }

  sync(): Promise<SyncResult> {
    const author = { name: `Member ${this.number}`, email: 'member@example.com' }
    return syncWorkspace({ git: 'git', root: this.root, author, privateValues: ['Berta Olsen'] })
  }

  undoPull = () => undoPull('git', this.root)

  /** Picks at random, and notes what isn't kept. */
  async finishMerge(): Promise<void> {
    const files = (await gitMergeView('git', this.root))?.files ?? []
    const picks: MergeFilePicks = {}
    const dropped: string[] = []
    for (const file of files) {
      if (file.kind !== 'items') throw new Error(`${file.path} is ${file.kind}`)
      const inFile: MergeFilePicks[string] = {}
      for (const { key, ours, theirs, prose } of file.conflicts) {
        const pick = this.random.pick(
          prose ? (['ours', 'theirs', 'both'] as const) : (['ours', 'theirs'] as const),
        )
        inFile[key] = pick
        if (pick !== 'both') dropped.push(...marksIn(pick === 'ours' ? theirs : ours))
      }
      picks[file.path] = inFile
    }
    const author = { name: `Member ${this.number}`, email: 'member@example.com' }
    await finishGitMerge('git', this.root, picks, author)
    for (const mark of dropped) this.ledger.gone.add(mark)
  }

  async state(): Promise<string> {
    const { out } = await git('git', ['rev-parse', 'HEAD^{tree}'], this.root)
    return out.trim()
  }
}
