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

/** What Markdown leaves out at a heading's end. */
const CLOSING_SIGNS = /(?:^|(?<![ \t])[ \t]+)#+$/

/** A heading that reads as the headline, also where that ends in a sign: "Feedback from channel #". */
const headingLine = (hashes: string, headline: string): string => {
  const text = onOneLine(headline)
  return hashes + text + (CLOSING_SIGNS.test(text) ? ' #' : '')
}

/** A Finding's or Insight's Markdown: its first line says it, the rest tells it. */
export function splitFindingBody(body: string): TitledBody {
  const text = body.trimStart()
  const end = text.indexOf('\n')
  const first = (end < 0 ? text : text.slice(0, end)).trim()
  const heading = /^#{1,6}(?:[ \t]+(.*))?$/.exec(first)
  return {
    headline: heading ? (heading[1] ?? '').replace(CLOSING_SIGNS, '').trim() : first,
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
  const title = body.slice(0, start) + (says ? first : headingLine(hashes, headline))
  const rest = body.slice(start + first.length)
  const text = narrative?.trim() ?? now.narrative
  const tells = text.replaceAll('\r', '') === now.narrative.replaceAll('\r', '')
  return title + (tells ? rest : `\n${text && `\n${text}\n`}`)
}

export function findingBody(headline: string, narrative: string): string {
  const text = narrative.trim()
  return `${headingLine('# ', headline)}\n${text && `\n${text}\n`}`
}
