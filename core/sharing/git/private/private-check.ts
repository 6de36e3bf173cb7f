import { plural } from '../../../base/text'
import { readBlobs } from '../read-blobs'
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
import {
  type ChangedText,
  DiffError,
  type Outgoing,
  privateHits,
  privateMessages,
} from './private-hits'

export interface PrivateOptions extends PrivateTexts {
  /** What the researcher's records are signed with, besides the name in commits. */
  signature?: string
  /** Gives null for a document without text. */
  readDocument?(path: string, bytes: Buffer): Promise<string | null>
  /** Takes the words behind the places that a stopped Sync names. */
  onFound?(words: AskedWord[]): void
}

/** A Document keeps its original, in which a name stands that was taken out of the text beside it. */
const DOCUMENT = /\.(?:docx|xlsx|pdf)$/i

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
  /** By version: a Sync looks through what it sends more than once. */
  private readonly documents = new Map<string, string | null>()

  constructor(
    private readonly repo: Repository,
    private readonly options: PrivateOptions & { author: { name: string } },
  ) {
    this.find = privateFinder(options)
    this.hasValues = (options.privateValues ?? []).length > 0
    this.researchers = new Set([options.author.name, options.signature ?? ''])
  }

  readonly isPrivate = (text: string): boolean => this.find(text, '', 1).length > 0

  /** Stops the Sync when something private would go out, or when nobody can tell. */
  async stopAtHits(outgoing: Outgoing, outcome: string): Promise<void> {
    const found = await this.findsIn(outgoing)
    if (found.length === 0) return
    await unstage(this.repo)
    const hits = placesOf(found)
    const named = hits
      .slice(0, NAMED)
      .map(({ path, line }) => (line === null ? `${path} (its name)` : `${path}:${line}`))
    const more = hits.length > NAMED ? ` and ${plural(hits.length - NAMED, 'more place')}` : ''
    this.stopAt(
      found,
      `${named.join(', ')}${more} ${hits.length > 1 ? 'have' : 'has'} a value from this Mac's private store (a real name or a column kept private). Take it out, then Sync again: ${outcome}. If it names nobody, say so in the app’s window.`,
    )
  }

  /** What the commits that the team lacks tell besides, in files or in messages. */
  async findsInCommits(base: string, head: string): Promise<PrivateFind[]> {
    const found = await this.findsIn({ base, to: { everyCommitTo: head } })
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
    const found = await this.searched(() =>
      privateHits(this.repo, outgoing, this.find, this.documentText),
    )
    const signed = found.filter(({ author }) => author !== null)
    if (signed.some(({ author }) => !this.researchers.has(author!))) await this.learnTeam()
    return found.filter(({ author }) => author === null || !this.researchers.has(author))
  }

  private readonly documentText = async ({ path, id }: ChangedText): Promise<string | null> => {
    const { readDocument } = this.options
    if (!readDocument || !DOCUMENT.test(path)) return null
    const known = this.documents.get(id)
    if (known !== undefined) return known
    const bytes = (await readBlobs(this.repo, [id])).get(id)
    const text = bytes ? await readDocument(path, bytes) : null
    this.documents.set(id, text)
    return text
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

/** Each once, though it may hold several words. */
function placesOf(found: readonly PrivateFind[]): { path: string; line: number | null }[] {
  const places = new Map(found.map(({ path, line }) => [`${path}\0${line}`, { path, line }]))
  return [...places.values()]
}
