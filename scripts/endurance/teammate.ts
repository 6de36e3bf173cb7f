/*
 * Plays a researcher whose folder is changed from outside while they work. Each random act runs
 * inside a wrapper that forgives the errors such overtaking may bring and keeps the others in a
 * list, so that play goes on. Deciding about conflict copies records in the shared ledger which
 * marks were given up.
 */
import {
  OvertakenError,
  WorkspaceConflictError,
  WorkspacePathError,
} from '../../core/kernel/model/errors'
import type { ConflictCopy, MergePick } from '../../core/kernel/model/team'
import type { Workspace } from '../../core/kernel/model/workspace'
import { marksIn } from './marks'
import { openPlace, type Place, Researcher } from './researcher'

const OPTIONS = { isHere: async () => true, merge: true, mergeWaitMs: 20, batchMs: 5 }

/** A researcher whose folder a drive syncs. */
export class Teammate extends Researcher {
  readonly problems: string[] = []

  /**
   * The place is kept because a restart opens the same one again.
   */
  private constructor(
    private readonly place: Place,
    workspace: Workspace,
  ) {
    super(place, workspace)
  }

  static start = async (place: Place): Promise<Teammate> =>
    new Teammate(place, await openPlace(place, OPTIONS))

  /** Quits the app for a while, in which the drive and the agent go on. */
  async restart(meanwhile: () => Promise<unknown>): Promise<void> {
    // Closed before the others go on, so whatever they change meanwhile is met only by the newly
    // opened workspace.
    await this.workspace.close()
    await meanwhile()
    this.workspace = await openPlace(this.place, OPTIONS)
  }

  /** Something that a researcher does while a drive syncs. */
  async play(): Promise<void> {
    // One draw chooses the act: below 0.1 undoes a merge, from 0.1 up to 0.15 decides one copy,
    // and the rest, 85 of 100, is ordinary work.
    const chance = this.random.next()
    await this.unlessOvertaken(() => {
      if (chance < 0.1) return this.undoMerge()
      return chance < 0.15 ? this.decideOne() : this.work()
    })
  }

  /** Takes in what came, and decides what waits for them. */
  async settle(): Promise<void> {
    await this.workspace.indexIdle()
    // Each copy has its own wrapper, so one that fails doesn't keep the next from being decided.
    for (const copy of await this.workspace.conflicts())
      await this.unlessOvertaken(() => this.decide(copy))
    await this.workspace.indexIdle()
  }

  private async unlessOvertaken(work: () => Promise<unknown>): Promise<void> {
    try {
      await work()
    } catch (problem) {
      // Some of these errors are told by their message alone, so rewording "No Note" or "No
      // conflict copy" would turn them into problems.
      const isFair =
        problem instanceof WorkspaceConflictError ||
        problem instanceof WorkspacePathError ||
        problem instanceof OvertakenError ||
        /No (Note|conflict copy)/.test(`${problem}`)
      if (!isFair) this.problems.push(`${this.number}: ${problem}`)
    }
  }

  /** What it brought in is back in the copy then. */
  private async undoMerge(): Promise<void> {
    // Takes the first in the order of the list that is a teammate's and not yet undone; without
    // one, nothing happens.
    const merge = (await this.workspace.history.list()).find(
      ({ owner, undoneBy }) => owner === 'teammate' && !undoneBy,
    )
    if (merge) await this.workspace.undo(merge.id)
  }

  private async decideOne(): Promise<void> {
    const copies = await this.workspace.conflicts()
    if (copies.length > 0) await this.decide(this.random.pick(copies))
  }

  private async decide({ copy, conflicts }: ConflictCopy): Promise<void> {
    const picks: Record<string, MergePick> = {}
    for (const { key, ours, theirs, prose } of conflicts) {
      // Prose keeps both texts, so only other conflicts can add marks to the ledger.
      const pick = prose ? 'both' : this.random.pick(['ours', 'theirs'] as const)
      picks[key] = pick
      const dropped = pick === 'both' ? '' : pick === 'ours' ? theirs : ours
      for (const mark of marksIn(dropped)) this.ledger.gone.add(mark)
    }
    // Merging is asked for only when the copy has no conflicts, and picks is empty then.
    await this.workspace.resolveConflict(copy, picks, { merge: conflicts.length === 0 })
  }
}
