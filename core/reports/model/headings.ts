/** A Markdown heading line's text, or null. */
export const headingText = (line: string): string | null =>
  /^ {0,3}#{1,6}[ \t]+(\S.*?)(?:[ \t]+#+)?[ \t]*\r?$/.exec(line)?.[1] ?? null

/** Sections are linked by their number, the same in every output. */
export const sectionHref = (n: number): string => `#section-${n}`

export function sectionOfHref(href: string): number | null {
  const n = /^#section-(\d+)$/.exec(href)?.[1]
  return n ? Number(n) : null
}
