import type { Repository } from '../repository'
import { unstage } from '../sync-status'
import { SyncStopped, stopSync } from '../sync-stopped'
import { DiffError, type Outgoing, privateHits, privateMessages } from './private-hits'
import { type IsPrivate, privateSearch } from './private-values'

export interface PrivateTexts {
  /** Texts that must never leave this machine. */
  privateValues: readonly string[]
  /** What the app writes into every Workspace. */
  ownTexts?: readonly string[]
}

/** Looks through all that a Sync would send. */
export class PrivateCheck {
  readonly isPrivate: IsPrivate
  private readonly hasValues: boolean

  constructor(
    private readonly repo: Repository,
    { privateValues, ownTexts }: PrivateTexts,
  ) {
    this.isPrivate = privateSearch(privateValues, ownTexts)
    this.hasValues = privateValues.length > 0
  }

  /** Stops the Sync when something private would go out, or when nobody can tell. */
  async stopAtHits(outgoing: Outgoing, outcome: string): Promise<void> {
    const hits = await this.hitsIn(outgoing)
    if (hits.length === 0) return
    await unstage(this.repo)
    const places = hits
      .map(({ path, line }) => (line === null ? `${path} (its name)` : `${path}:${line}`))
      .join(', ')
    const message = `${places} ${hits.length > 1 ? 'have' : 'has'} a value from this Mac's private store (a real name or a column kept private). Take it out, then Sync again: ${outcome}.`
    throw new SyncStopped({ kind: 'private', hits, message })
  }

  /** Whether the commits that the team lacks tell nothing private, in files or in messages. */
  async areSafe(base: string, head: string, author: string): Promise<boolean> {
    if ((await this.hitsIn({ base, to: { everyCommitTo: head } })).length > 0) return false
    const messages = { base, head, author }
    return !(await this.searched(false, () => privateMessages(this.repo, messages, this.isPrivate)))
  }

  private hitsIn(outgoing: Outgoing) {
    return this.searched([], () => privateHits(this.repo, outgoing, this.isPrivate))
  }

  /** A search that fails is no search. */
  private async searched<T>(withoutValues: T, search: () => Promise<T>): Promise<T> {
    if (!this.hasValues) return withoutValues
    try {
      return await search()
    } catch (problem) {
      await unstage(this.repo)
      if (problem instanceof DiffError)
        stopSync(`Git couldn't check the changes: ${problem.message}`)
      throw problem
    }
  }
}
