/*
 * Lets a simulated researcher share work through git: sync, undo a pull, or finish a merge that
 * waits. All of it goes through one repository object on the member's own root. Marks that a pick
 * throws away end in the ledger, so that their absence later isn't taken for a loss.
 */
import { guardIn } from '../../core/sharing/git/guard/git-guard'
import { finishGitMerge } from '../../core/sharing/git/pull/finish-merge'
import { gitMergeView } from '../../core/sharing/git/pull/open-merge'
import { undoPull } from '../../core/sharing/git/pull/undo-pull'
import { Repository } from '../../core/sharing/git/repository'
import { syncWorkspace } from '../../core/sharing/git/sync-workspace'
import type { MergeFilePicks, SyncResult } from '../../core/sharing/model/git-sync'
import { marksIn } from './marks'
import { openPlace, type Place, Researcher } from './researcher'

/** A researcher with a clone of their own. */
export class TeamMember extends Researcher {
  static start = async (place: Place): Promise<TeamMember> =>
    new TeamMember(place, await openPlace(place, { watch: false }))

  /**
   * Set once the base constructor is done, since it reads the root and workspace from there.
   */
  private readonly repo = new Repository('git', this.root, guardIn(this.workspace.dataRoot))

  sync(): Promise<SyncResult> {
    const author = { name: `Member ${this.number}`, email: 'member@example.com' }
    return syncWorkspace({ repo: this.repo, author, privateValues: ['Berta Olsen'] })
  }

  undoPull = () => undoPull(this.repo)

  /** Picks at random, and notes what isn't kept. */
  async finishMerge(): Promise<void> {
    // Without a waiting merge there are no files, and the merge is finished with empty picks.
    const files = (await gitMergeView(this.repo))?.files ?? []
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
        // The side that wasn't picked loses its marks: with 'ours', those in theirs are dropped.
        // 'both' drops none.
        if (pick !== 'both') dropped.push(...marksIn(pick === 'ours' ? theirs : ours))
      }
      picks[file.path] = inFile
    }
    const author = { name: `Member ${this.number}`, email: 'member@example.com' }
    await finishGitMerge(this.repo, picks, author)
    // Only after the merge went through: if it throws, the ledger still expects these marks.
    for (const mark of dropped) this.ledger.gone.add(mark)
  }

  async state(): Promise<string> {
    // The hash of the tree depends on the committed files alone, so clones with different
    // histories but equal content give the same string.
    const { out } = await this.repo.git(['rev-parse', 'HEAD^{tree}'])
    return out.trim()
  }
}
