import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isListed } from '../../../core/kernel/model/history'
import type { Workspace } from '../../../core/kernel/model/workspace'
import type { Repository } from '../../../core/sharing/git/repository'
import { clone, sync } from '../record-plays'
import { openPlace } from '../researcher'
import { filesIn } from './facts'
import { TO_IMPORT, writeFiles, writeStage } from './files'
import type { Action } from './plays'

/** A Workspace that goes back to how it began after each action, unless there was a fault. */
export class Stage {
  private constructor(
    private readonly home: string,
    public workspace: Workspace,
    private readonly team: { own: Repository; mate: Repository } | null,
  ) {}

  static async open(isShared: boolean): Promise<Stage> {
    const home = await mkdtemp(join(tmpdir(), 'quillmoor-actions-'))
    const own = isShared ? await clone(home, 'workspace') : null
    await writeStage(join(home, 'workspace'))
    await writeFiles(join(home, 'imports'), TO_IMPORT)
    if (own) await sync(own, 'ours')
    const team = own && { own, mate: await clone(home, 'mate') }
    return new Stage(home, await Stage.openIn(home), team)
  }

  private static openIn = (home: string) =>
    openPlace({ root: join(home, 'workspace'), dataRoot: join(home, 'data') }, { watch: false })

  async reopen(): Promise<void> {
    await this.workspace.close()
    this.workspace = await Stage.openIn(this.home)
  }

  act = ({ act }: Action) => act(this.workspace, join(this.home, 'imports'))

  /** As an agent does with the tool: another program, which opens the Workspace for that alone. */
  async actAsAgent({ name, act }: Action): Promise<void> {
    const tool = await Stage.openIn(this.home)
    const request = { actor: 'agent' as const, label: `Agent: ${name}` }
    await tool.history
      .action(request, () => act(tool, join(this.home, 'imports')))
      .finally(() => tool.close())
  }

  files = () => filesIn(this.workspace.root)

  /** What the researcher did since and hasn't taken back, or has done again, the latest first. */
  async since(known: ReadonlySet<string>): Promise<string[]> {
    const entries = (await this.workspace.history.list()).filter(
      (entry) => !known.has(entry.id) && isListed(entry),
    )
    const isUndo = (id?: string): boolean => {
      const entry = entries.find((each) => each.id === id)
      return entry?.undoes !== undefined && !isUndo(entry.undoes)
    }
    return entries.filter(({ id, undoneBy }) => !undoneBy && !isUndo(id)).map(({ id }) => id)
  }

  async known(): Promise<Set<string>> {
    return new Set((await this.workspace.history.list()).map(({ id }) => id))
  }

  async undo(...entries: string[]): Promise<void> {
    for (const id of entries) {
      const outcome = await this.workspace.undo(id)
      if (!outcome.undone) throw new Error(`undo asks about ${outcome.conflicts[0]!.path}`)
    }
  }

  /** Who takes something out once more may be asked about what cites it, and was written just now. */
  async redo(...undos: string[]): Promise<void> {
    for (const id of undos) {
      const outcome = await this.workspace.undo(id)
      if (outcome.undone) continue
      const other = outcome.conflicts.find(({ reason }) => reason !== 'in-use')
      if (other) throw new Error(`undoing the undo asks about ${other.path}`)
      await this.workspace.undo(id, { force: true })
    }
  }

  /** Undoes them, unless the first is asked about. */
  async canUndo([first, ...others]: readonly string[]): Promise<boolean> {
    if (first === undefined || !(await this.workspace.undo(first)).undone) return false
    await this.undo(...others)
    return true
  }

  /** Gives what `look` finds while they are undone. */
  async undoAndRedo<T>(entries: readonly string[], look: () => Promise<T>): Promise<T> {
    const known = await this.known()
    await this.undo(...entries)
    const found = await look()
    const undos = await this.workspace.history.list()
    await this.redo(...undos.filter(({ id }) => !known.has(id)).map(({ id }) => id))
    return found
  }

  /** Sends what there is, and gives what a teammate has then; recordings stay where they are. */
  async share(): Promise<Map<string, string>> {
    const { own, mate } = this.team!
    await sync(own, 'ours')
    await sync(mate, 'ours')
    return filesIn(mate.root)
  }

  /** The latest commit that the team has. */
  sent = (): Promise<string | null> => this.team!.own.ask('rev-parse', 'origin/main')

  async close(): Promise<void> {
    await this.workspace.close()
    await rm(this.home, { recursive: true, force: true, maxRetries: 3 })
  }
}
