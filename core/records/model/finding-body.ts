/** Whitespace runs as one blank, none at the ends. */
export const onOneLine = (text: string): string => text.replace(/\s+/g, ' ').trim()

export interface TitledBody {
  headline: string
  narrative: string
}

/** A Finding's or Insight's Markdown: its first line says it, the rest tells it. */
export function splitFindingBody(body: string): TitledBody {
  const text = body.trimStart()
  const end = text.indexOf('\n')
  const first = (end < 0 ? text : text.slice(0, end)).trim()
  const heading = /^#{1,6}[ \t]+(.*)$/.exec(first)?.[1]
  return {
    headline: heading === undefined ? first : heading.replace(/(?<!#)#+$/, '').trim(),
    narrative: end < 0 ? '' : text.slice(end).trim(),
  }
}

/** The body with a new headline or narrative; what is absent stays. */
export function changedBody(
  body: string,
  { headline, narrative }: { headline?: string; narrative?: string | null },
  untitled: string,
): string {
  if (headline === undefined && narrative === undefined) return body
  const now = splitFindingBody(body)
  return findingBody(headline ?? (now.headline || untitled), narrative ?? now.narrative)
}

export function findingBody(headline: string, narrative: string): string {
  const text = narrative.trim()
  return `# ${onOneLine(headline)}\n${text && `\n${text}\n`}`
}
