import { foldCase } from '../../base/text'
import { blockRuns, type MarkdownBlock, parseMarkdown } from './markdown-blocks'

/** Offsets into a Markdown text, the end exclusive. */
export interface Range {
  start: number
  end: number
}

/** One space for each stretch of white space, none at the ends. */
export const normalise = (text: string): string => text.replace(/\s+/g, ' ').trim()

/** A text with one space for each stretch of white space, and where its characters came from. */
interface Collapsed {
  text: string
  from: Uint32Array
}

/**
 * The text that readers see in a Markdown file, tied to the file's offsets. A
 * Note on a Document keeps its quote; this finds the quote again when the
 * Document has changed.
 */
export class Passages {
  readonly blocks: MarkdownBlock[]
  /** Everything readable, with a space after each block and table cell. */
  readonly plain: string
  /** For each character of `plain` its offset in the file; it never decreases. */
  readonly at: Uint32Array
  private collapsed?: Collapsed
  private folded?: string

  constructor(readonly md: string) {
    this.blocks = parseMarkdown(md)
    const groups = this.blocks.flatMap((block) =>
      block.kind === 'table' ? block.rows.flat() : [blockRuns(block)],
    )
    const plain: string[] = []
    let length = groups.length
    for (const runs of groups) {
      for (const run of runs) {
        plain.push(run.text)
        length += run.text.length
      }
      plain.push(' ')
    }
    this.plain = plain.join('')
    this.at = new Uint32Array(length)
    let next = 0
    let end = 0
    for (const runs of groups) {
      for (const { start, text } of runs) {
        end = start + text.length
        for (let offset = start; offset < end; offset++) this.at[next++] = offset
      }
      this.at[next++] = end
    }
  }

  /** What a reader sees between two offsets. */
  text(start: number, end: number): string {
    return normalise(this.plain.slice(this.indexOf(start), this.indexOf(end)))
  }

  /**
   * Where a Note's quote stands now: at its anchor, else at the nearest place
   * that reads the same. Null when it is gone.
   */
  place(anchor: Range, quote: string): Range | null {
    const sought = normalise(quote)
    const { start, end } = anchor
    if (!sought) return end <= this.md.length ? { start, end } : null
    if (this.text(start, end) === sought) return { start, end }
    const { text } = this.collapse()
    return this.nearest(text, sought, start) ?? this.nearest(this.fold(), foldCase(sought), start)
  }

  private nearest(text: string, sought: string, start: number): Range | null {
    const { from } = this.collapse()
    const offset = (index: number) => this.at[from[index]!]!
    let found: number | null = null
    let distance = Number.POSITIVE_INFINITY
    for (let at = text.indexOf(sought); at >= 0; at = text.indexOf(sought, at + sought.length)) {
      const away = Math.abs(offset(at) - start)
      if (away < distance) {
        distance = away
        found = at
      } else if (offset(at) > start) break // further matches are only further away
    }
    return found === null
      ? null
      : { start: offset(found), end: offset(found + sought.length - 1) + 1 }
  }

  /** The first character of `plain` at or after an offset. */
  private indexOf(offset: number): number {
    let low = 0
    let high = this.at.length
    while (low < high) {
      const middle = (low + high) >>> 1
      if (this.at[middle]! < offset) low = middle + 1
      else high = middle
    }
    return low
  }

  private collapse(): Collapsed {
    if (this.collapsed) return this.collapsed
    const words = this.plain.matchAll(/\S+/g)
    const from = new Uint32Array(this.plain.length + 1)
    const text: string[] = []
    let next = 0
    for (const { 0: word, index } of words) {
      text.push(word)
      for (let at = 0; at <= word.length; at++) from[next++] = index + at
    }
    this.collapsed = { text: text.join(' '), from }
    return this.collapsed
  }

  private fold(): string {
    this.folded ??= foldCase(this.collapse().text)
    return this.folded
  }
}
