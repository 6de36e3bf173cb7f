import { followItems } from '../../documents/model/follow-items'
import { SOURCE_TEXT } from '../../documents/model/source'
import type { Workspace } from '../../kernel/model/workspace'
import { type MarkdownBlock, paragraphsOf, runRange } from '../../records/model/markdown-blocks'
import { Passages, type Range } from '../../records/model/passages'

/** A paragraph, heading, item, table or row of one as readers see it. */
interface Paragraph extends Range {
  words: string
}

const MOST_VERSIONS = 20

/** So much of its words a paragraph keeps when nobody knows what the text was before. */
const ALIKE = 0.7

/** Notes were once taken on tables as a whole. */
const rangesOf = (block: MarkdownBlock): Range[] =>
  block.kind === 'table' && block.rows.length > 1
    ? [runRange(block) ?? [], paragraphsOf(block)].flat()
    : paragraphsOf(block)

const paragraphsIn = (passages: Passages): Paragraph[] =>
  passages.blocks.flatMap(rangesOf).flatMap((range) => {
    const words = passages.text(range.start, range.end)
    return words ? [{ ...range, words }] : []
  })

const isAt = (start: number, words: string) => (paragraph: Paragraph) =>
  paragraph.start === start && paragraph.words === words

/** The paragraph that a range is all of. */
export const paragraphAt = (passages: Passages, { start, end }: Range): Paragraph | undefined =>
  paragraphsIn(passages).find((each) => each.start === start && each.end === end)

const textOf = (folder: string) => `${folder}/${SOURCE_TEXT}`

const KEEPING = { actor: 'you', owner: 'upkeep', label: 'Keep the text that Notes fit' } as const

/**
 * The History lacks what other programs wrote. Without the text that the Notes fit, nobody can tell
 * which paragraph is which once such a program changed it while the app was closed.
 */
export async function keepFittingText({ history }: Workspace, folder: string): Promise<void> {
  const file = textOf(folder)
  const known = (await history.lately(0)).get(file)?.at(-1)
  if (!known || known.hash !== (await history.hashOf(file)))
    await history.action(KEEPING, () => history.before(file))
}

/** Finds the paragraphs of a Document that were noted without a quote, also once they were changed. */
export class NotedParagraphs {
  private paragraphs?: Paragraph[]
  private vocabulary?: ReadonlySet<string>[]
  private before?: Promise<{ text: Paragraph[]; places: () => number[] }[]>

  constructor(
    private readonly passages: Passages,
    private readonly workspace: Workspace,
    private readonly folder: string,
    /** One that the Notes are known to fit; the History lacks what other programs wrote. */
    private readonly fitting?: string,
  ) {}

  private get now(): Paragraph[] {
    this.paragraphs ??= paragraphsIn(this.passages)
    return this.paragraphs
  }

  /** By where it stood and what it said then; null when it is gone. */
  async find(start: number, words: string): Promise<Paragraph | null> {
    const { now } = this
    const same = now.filter((each) => each.words === words)
    const sure = same.find(isAt(start, words)) ?? (same.length === 1 ? same[0] : undefined)
    if (sure) return sure
    this.before ??= this.versions()
    for (const { text, places } of await this.before) {
      const at = text.findIndex(isAt(start, words))
      if (at >= 0) return now[places()[at]!] ?? this.joinedOrMoved(text, places(), at)
    }
    const away = (paragraph: Paragraph) => Math.abs(paragraph.start - start)
    return same.sort((a, b) => away(a) - away(b))[0] ?? this.mostAlike(words)
  }

  /** One that ran into its neighbour, or that was moved and reworded, is nobody else's place. */
  private joinedOrMoved(text: Paragraph[], places: number[], at: number): Paragraph | null {
    const { words } = text[at]!
    for (const beside of [at - 1, at + 1]) {
      const near = this.now[places[beside] ?? -1]
      if (near?.words.includes(words) && !text[beside]!.words.includes(words)) return near
    }
    return this.mostAlike(words, new Set(places))
  }

  /** What the text was, the newest first. */
  private async versions() {
    const { history } = this.workspace
    const seen = (await history.lately(0)).get(textOf(this.folder)) ?? []
    const hashes = new Set(seen.reverse().flatMap(({ hash }) => hash ?? []))
    const blobs = [...hashes].slice(0, MOST_VERSIONS).map((hash) => history.blob(hash))
    const kept = (await Promise.allSettled(blobs)).flatMap((read) =>
      read.status === 'fulfilled' ? Buffer.from(read.value).toString() : [],
    )
    return [this.fitting ?? [], kept].flat().map((markdown) => {
      const text = paragraphsIn(new Passages(markdown))
      let places: number[] | undefined
      return { text, places: () => (places ??= followed(text, this.now)) }
    })
  }

  private mostAlike(words: string, taken?: ReadonlySet<number>): Paragraph | null {
    const own = new Set(words.split(' '))
    let [found, most]: [Paragraph | null, number] = [null, ALIKE]
    this.vocabulary ??= this.now.map(({ words }) => new Set(words.split(' ')))
    for (const [at, others] of this.vocabulary.entries()) {
      if (taken?.has(at)) continue
      let shared = 0
      for (const word of own) if (others.has(word)) shared++
      const likeness = shared / Math.max(own.size, others.size)
      if (likeness > most) [found, most] = [this.now[at]!, likeness]
    }
    return found
  }
}

const followed = (before: Paragraph[], now: Paragraph[]): number[] =>
  followItems(
    before.map(({ words }) => words),
    now.map(({ words }) => words),
  )
