import { nameKey, plural } from '../../../base/text'
import type { PrivateHit } from '../../model/git-sync'
import type { Repository } from '../repository'
import { piecesOf } from '../run-git'
import { unstage } from '../sync-status'
import { SyncStopped, stopSync } from '../sync-stopped'
import { type AskedWord, askedWords } from './asked-words'
import {
  type FindPrivate,
  type PrivateFind,
  type PrivateTexts,
  privateFinder,
} from './private-finder'
import { DiffError, type Outgoing, privateHits, privateMessages } from './private-hits'
import { WholeFiles } from './whole-files'

export interface PrivateOptions extends PrivateTexts {
  /** What the researcher's records are signed with, besides the name in commits. */
  signature?: string
  /** Takes the words behind the places that a stopped Sync names. */
  onFound?(words: AskedWord[]): void
}

/** So many places are named in a sentence, */
const NAMED = 20
/** and so many reach whoever asked for the Sync. */
const TOLD = 200

/** Looks through all that a Sync would send. */
export class PrivateCheck {
  private readonly find: FindPrivate
  private readonly hasValues: boolean
  private readonly researchers: Set<string>
  private knowsTeam = false
  private readonly files: WholeFiles

  constructor(
    private readonly repo: Repository,
    private readonly options: PrivateOptions & { author: { name: string } },
  ) {
    this.find = privateFinder(options)
    this.files = new WholeFiles(repo, this.find)
    this.hasValues = (options.privateValues ?? []).length > 0
    this.researchers = new Set([options.author.name, options.signature ?? ''])
  }

  readonly isPrivate = (text: string): boolean => this.find(text, '', 1).length > 0

  /** Files that went out without anybody having looked for names in them. */
  get unreadable(): string[] {
    return [...this.files.unreadable]
  }

  /** Stops the Sync when something private would go out, or when nobody can tell. */
  async stopAtHits(outgoing: Outgoing, outcome: string): Promise<void> {
    const found = await this.findsIn(outgoing)
    if (found.length === 0) return
    await unstage(this.repo)
    const hits = placesOf(found)
    const named = hits.slice(0, NAMED).map(({ path, line, place }) => {
      if (place) return `${path} (${place})`
      return line === null ? `${path} (its name)` : `${path}:${line}`
    })
    const more = hits.length > NAMED ? ` and ${plural(hits.length - NAMED, 'more place')}` : ''
    this.stopAt(
      found,
      `${named.join(', ')}${more} ${hits.length > 1 ? 'have' : 'has'} a value from this Mac's private store (a real name or a column kept private). Take it out, then Sync again: ${outcome}. If it names nobody, say so in the app’s window.`,
    )
  }

  /**
   * What the commits that the team lacks tell besides, in files or in messages. The files of one alone
   * are all that goes out.
   */
  async findsInCommits(base: string, head: string, { isOne = false } = {}): Promise<PrivateFind[]> {
    const found = isOne ? [] : await this.findsIn({ base, to: { everyCommitTo: head } })
    const messages = { base, head, author: this.options.author.name }
    const inMessages = () => privateMessages(this.repo, messages, this.find)
    const all = [...found, ...(await this.searched(inMessages))]
    return all.map((find) => ({ ...find, inCommit: true }))
  }

  stopAt(found: readonly PrivateFind[], message: string): never {
    const hits = placesOf(found)
    this.options.onFound?.(askedWords(found))
    const told = { hits: hits.slice(0, TOLD), count: hits.length }
    throw new SyncStopped({ kind: 'private', ...told, message })
  }

  private async findsIn(outgoing: Outgoing): Promise<PrivateFind[]> {
    const found = await this.searched(() => privateHits(this.repo, outgoing, this.find, this.files))
    const isOthers = ({ author }: PrivateFind) => author === null || !this.isResearcher(author)
    if (found.some((find) => find.author !== null && isOthers(find))) await this.learnTeam()
    return found.filter(isOthers)
  }

  /** Word may know Ann Lee as `Lee, Ann (Research)`. */
  private isResearcher(author: string): boolean {
    const words = wordsOf(author)
    return [...this.researchers].some((name) => {
      const all = wordsOf(name)
      return name === author || (all.length > 1 && all.every((word) => words.includes(word)))
    })
  }

  /** Teammates sign their records, too, and the researcher may have had another name. */
  private async learnTeam(): Promise<void> {
    if (this.knowsTeam) return
    this.knowsTeam = true
    const { out } = await this.repo.git(['log', '--all', '-z', '--format=%an'])
    for (const name of piecesOf(out)) this.researchers.add(name)
  }

  /** A search that fails is no search. */
  private async searched(search: () => Promise<PrivateFind[]>): Promise<PrivateFind[]> {
    if (!this.hasValues) return []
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

const wordsOf = (name: string): string[] => nameKey(name).match(/[\p{L}\p{M}]+/gu) ?? []

/** Each once, though it may hold several words. */
function placesOf(found: readonly PrivateFind[]): PrivateHit[] {
  const places = new Map(
    found.map(({ path, line, place }): [string, PrivateHit] => [
      `${path}\0${place ?? line}`,
      { path, line, ...(place && { place }) },
    ]),
  )
  return [...places.values()]
}
