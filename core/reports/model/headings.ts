import type { InlineRun } from '../../records/model/inline-runs'
import { parseMarkdown } from '../../records/model/markdown-blocks'

/** A Markdown heading line's text, or null. */
export const headingText = (line: string): string | null =>
  /^ {0,3}#{1,6}[ \t]+(\S.*?)(?:[ \t]+#+)?[ \t]*\r?$/.exec(line)?.[1] ?? null

/** A text that stands in a box opens with a capital, as a heading would; but not an `iPhone`. */
export const opened = (markdown: string): string =>
  markdown.replace(
    /^([^\p{L}\p{N}_]*)(\p{Ll})(?!\p{Lu})/u,
    (_, before: string, letter: string) => before + letter.toUpperCase(),
  )

/** The highest heading level in a Markdown text, 1 being the highest; null without headings. */
export function topHeading(markdown: string): number | null {
  const levels = parseMarkdown(markdown).flatMap((block) =>
    block.kind === 'heading' ? [block.level] : [],
  )
  return levels.length > 0 ? Math.min(...levels) : null
}

/** The same of a whole section, so that its subheadings stay below its heading. */
export const sectionTop = (parts: readonly { kind: string; markdown?: string }[]): number | null =>
  topHeading(
    parts.flatMap(({ kind, markdown }) => (kind === 'text' ? [markdown] : [])).join('\n\n'),
  )

/** Sections are linked by their number, the same in every output. */
export const sectionHref = (n: number): string => `#section-${n}`

export function sectionOfHref(href: string): number | null {
  const n = /^#section-(\d+)$/.exec(href)?.[1]
  return n ? Number(n) : null
}

/** Whether a list item is a row of a summary. */
export const sectionLinked = (runs: readonly InlineRun[]): boolean =>
  runs.some(({ href }) => href && sectionOfHref(href) !== null)
