import { join } from 'node:path'
import { builtInModules, openWorkspace } from '../../core/index'
import {
  OvertakenError,
  WorkspaceConflictError,
  WorkspacePathError,
} from '../../core/kernel/model/errors'
import type { ConflictCopy, MergePick } from '../../core/kernel/model/team'
import type { Workspace } from '../../core/kernel/model/workspace'
import { runResearch } from '../../core/records/run-research'
import { MERGE_LABEL } from '../../core/sharing/presence'
import { editAsAgent, withNote } from './agent-editor'
import { marksIn } from './marks'
import type { Random } from './random'
import { sessionIds, studyIds } from './scene'
import type { Words } from './words'

interface Place {
  name: string
  root: string
  dataRoot: string
  random: Random
  words: Words
}

/** Few places, so that both meet there. */
const SESSIONS = sessionIds.slice(0, 2)
export const TEXTS = ['studies/study-1/plan/plan.md', 'studies/study-2/plan/ideas.md']
const NOTES = 'studies/study-1/sessions/s01/notes.yaml'

/** A researcher with the app open in their own copy of a shared folder, and their agent. */
export class Teammate {
  readonly problems: string[] = []
  private readonly number: number
  /** What each of their actions wrote. */
  private readonly wrote = new Map<string, string>()

  private constructor(
    private readonly place: Place,
    private readonly workspace: Workspace,
  ) {
    this.number = place.name.charCodeAt(0)
  }

  static async join(place: Place): Promise<Teammate> {
    const options = { modules: builtInModules, dataRoot: place.dataRoot, batchMs: 5 }
    const shared = { presence: true, merge: true, mergeWaitMs: 20 }
    return new Teammate(place, await openWorkspace(place.root, { ...options, ...shared }))
  }

  get name(): string {
    return this.place.name
  }

  get root(): string {
    return this.place.root
  }

  async act(): Promise<void> {
    const { random } = this.place
    const action = random.pick([
      ...Array(5).fill(this.takeNote),
      ...Array(3).fill(this.writeProse),
      ...Array(2).fill(this.writeFinding),
      ...Array(2).fill(this.changeNote),
      ...Array(2).fill(this.correctTranscript),
      ...Array(2).fill(this.undo),
      this.deleteNote,
      this.pickOne,
    ]) as () => Promise<void>
    await this.unlessOvertaken(() => action.call(this))
  }

  /** At the top of the list of Notes, or at the end of a text, with an editor of its own. */
  async letAgentAct(): Promise<void> {
    const { random, words, root } = this.place
    if (random.next() < 0.5) return
    const path = random.next() < 0.5 ? NOTES : random.pick(TEXTS)
    const text = words.next(this.number + 100)
    const id = `note-${marksIn(text)[0]!.replace('.', 'x').padStart(10, '0')}`
    const { history } = this.workspace
    await history.action({ actor: 'agent', label: 'Agent' }, async () => {
      await history.before(path)
      editAsAgent(join(root, path), (old) =>
        path === NOTES ? withNote(old, id, text) : `${old}\n${text}\n`,
      )
      await history.after(path)
      this.wrote.set(history.currentId()!, text)
    })
  }

  /** Takes in what came, and decides what waits for them. */
  async settle(): Promise<void> {
    await this.workspace.indexIdle()
    for (const copy of await this.workspace.conflicts())
      await this.unlessOvertaken(() => this.decide(copy))
    await this.workspace.indexIdle()
  }

  leave = () => this.workspace.close()

  private async unlessOvertaken(work: () => Promise<unknown>): Promise<void> {
    try {
      await work()
    } catch (problem) {
      const isFair =
        problem instanceof WorkspaceConflictError ||
        problem instanceof WorkspacePathError ||
        problem instanceof OvertakenError ||
        /No (Note|conflict copy)/.test(`${problem}`)
      if (!isFair) this.problems.push(`${this.name}: ${problem}`)
    }
  }

  private async write(work: (text: string) => Promise<unknown>): Promise<void> {
    const text = this.place.words.next(this.number)
    try {
      await this.workspace.history.action({ actor: 'you', label: 'Write' }, async () => {
        await work(text)
        this.wrote.set(this.workspace.history.currentId()!, text)
      })
    } catch (problem) {
      this.place.words.take(text)
      throw problem
    }
  }

  private takeNote = () =>
    this.write((text) => {
      const anchor = { kind: 'transcript' as const, start: this.place.random.below(100), end: 200 }
      const session = this.place.random.pick(SESSIONS)
      return runResearch(this.workspace, 'createNote', session, { anchor, text })
    })

  private writeFinding = () =>
    this.write((narrative) =>
      runResearch(this.workspace, 'createFinding', studyIds[0]!, { headline: 'Prices', narrative }),
    )

  private writeProse = () =>
    this.write(async (text) => {
      const path = this.place.random.pick(TEXTS)
      const old = await this.workspace.readFile(path)
      const lines = old.split('\n\n')
      lines.splice(1 + this.place.random.below(lines.length), 0, text)
      await this.workspace.editFile(path, lines.join('\n\n'), null, old)
    })

  private async correctTranscript(): Promise<void> {
    const { random, words } = this.place
    const transcript = await runResearch(this.workspace, 'readTranscript', SESSIONS[0]!)
    const index = random.below(transcript!.segments.length)
    const { start: was, text: old } = transcript!.segments[index]!
    words.take(old)
    await this.write((text) =>
      runResearch(this.workspace, 'editTranscript', SESSIONS[0]!, {
        kind: 'segment',
        index,
        was,
        text,
      }),
    )
  }

  private async anyNote() {
    const { random } = this.place
    const { notes } = await runResearch(this.workspace, 'readNotes', random.pick(SESSIONS))
    return notes.length > 0 ? random.pick(notes) : null
  }

  private async changeNote(): Promise<void> {
    const note = await this.anyNote()
    if (!note) return
    this.place.words.take(note.text ?? '')
    await this.write((text) => runResearch(this.workspace, 'updateNote', note.id, { text }))
  }

  private async deleteNote(): Promise<void> {
    const note = await this.anyNote()
    if (!note) return
    this.place.words.take(note.text ?? '')
    await runResearch(this.workspace, 'deleteNote', note.id)
  }

  private async undo(): Promise<void> {
    const latest = (await this.workspace.history.list()).slice(0, 8)
    const open = latest.filter(({ undoneBy, files }) => !undoneBy && files.length > 0)
    if (open.length === 0) return
    const entry = this.place.random.pick(open)
    const outcome = await this.workspace.undo(entry.id)
    // What a merge brought in is back in the copy.
    if (outcome.undone && !entry.label.includes(MERGE_LABEL))
      this.place.words.take(this.wrote.get(entry.id) ?? '')
  }

  private async pickOne(): Promise<void> {
    const copies = await this.workspace.conflicts()
    if (copies.length > 0) await this.decide(this.place.random.pick(copies))
  }

  private async decide({ copy, conflicts }: ConflictCopy): Promise<void> {
    const picks: Record<string, MergePick> = {}
    for (const { key, ours, theirs, prose } of conflicts) {
      const pick = prose ? 'both' : this.place.random.pick(['ours', 'theirs'] as const)
      picks[key] = pick
      if (pick !== 'both') this.place.words.take(pick === 'ours' ? theirs : ours)
    }
    await this.workspace.resolveConflict(copy, picks, { merge: conflicts.length === 0 })
  }
}
