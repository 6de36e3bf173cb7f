/** Whitespace runs as one blank, none at the ends. */
export const onOneLine = (text: string): string => text.replace(/\s+/g, ' ').trim()

/** The headline that a Finding begins with; it isn't named yet while it has this one. */
export const NEW_FINDING = 'New finding'

/** What a Finding without a headline is called. */
export const UNTITLED_FINDING = 'Untitled finding'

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
    headline:
      heading === undefined ? first : heading.replace(/(?:^|(?<![ \t])[ \t]+)#+$/, '').trim(),
    narrative: end < 0 ? '' : text.slice(end).trim(),
  }
}

/** The body with a new headline or narrative; what is absent, or says the same, stays as it is. */
export function changedBody(
  body: string,
  { headline, narrative }: { headline?: string; narrative?: string | null },
  untitled: string,
): string {
  if (headline === undefined && narrative == null) return body
  const now = splitFindingBody(body)
  if (!now.headline) return `\n${findingBody(headline ?? untitled, narrative ?? now.narrative)}`
  const start = body.length - body.trimStart().length
  const first = body.slice(start).split(/\r?\n/, 1)[0]!
  const hashes = /^#{1,6}[ \t]+/.exec(first)?.[0] ?? '# '
  const says = headline === undefined || onOneLine(headline) === now.headline
  const title = body.slice(0, start) + (says ? first : hashes + onOneLine(headline))
  const rest = body.slice(start + first.length)
  const text = narrative?.trim() ?? now.narrative
  const tells = text.replaceAll('\r', '') === now.narrative.replaceAll('\r', '')
  return title + (tells ? rest : `\n${text && `\n${text}\n`}`)
}

export function findingBody(headline: string, narrative: string): string {
  const text = narrative.trim()
  return `# ${onOneLine(headline)}\n${text && `\n${text}\n`}`
}
