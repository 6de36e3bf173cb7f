import { TOKEN } from '../../records/model/bracket-tokens'
import { isNamedThere } from '../../records/model/named-source'
import { citedIds } from '../file/line-forms'
import { unwrap } from '../file/scan-report'
import { SECTION_LINK } from '../file/section-anchors'
import { withTableRules } from '../file/table-rules'
import { type Chunk, listChunks } from '../model/list-chunks'

export interface CitedPlace {
  /** The item leads to a section that says the count. */
  inSummary: boolean
  /** Whether the sentence itself says who it is from. */
  names(who: string): boolean
}

/** What a text's citations and links to sections become. */
export interface InlineReading {
  /** In parentheses; empty for none. */
  labelOf(id: string, place: CitedPlace): string
  /** A headline figure, which stands in the sentence itself; null for anything else. */
  figureOf(id: string): string | null
  /** Null when no section has that title; it is told as it happens. */
  linkTo(target: string): { label: string; href: string } | null
  isSection(target: string): boolean
  /** Brackets that didn't close stay in the text. */
  unclosed(): void
}

const RUN = new RegExp(`${TOKEN.source}(?:[ \\t]*${TOKEN.source})*`, 'g')

// Where a citation stood, until the text around it is closed up.
const SHOWN = '\ue000'
const GONE = '\ue001'

export function readInline(markdown: string, reading: InlineReading): string {
  const chunks = listChunks(withTableRules(unwrap(markdown.replace(/[\ue000\ue001]/g, ''))))
  const cited = closeUp(chunks.map((chunk) => withLabels(chunk, reading)).join('\n'))
  const linked = cited.replace(SECTION_LINK, (_, text: string, target: string) => {
    const link = reading.linkTo(target)
    return link ? `[${link.label}](${link.href})` : text
  })
  if (/\[\[|\]\]/.test(cited.replace(SECTION_LINK, ''))) reading.unclosed()
  return linked.trim()
}

function withLabels({ text, item }: Chunk, reading: InlineReading): string {
  const inSummary =
    item && [...text.matchAll(SECTION_LINK)].some(([, , target]) => reading.isSection(target!))
  return text.replace(RUN, (run, _first, _last, at: number) => {
    const names = (who: string) => isNamedThere(who, text, at, at + run.length)
    const ids = [...run.matchAll(TOKEN)].flatMap(([, raw]) => citedIds(raw!))
    const figure = ids.length === 1 ? reading.figureOf(ids[0]!) : null
    if (figure) return figure + SHOWN
    const labels = ids.map((id) => reading.labelOf(id, { inSummary, names })).filter(Boolean)
    return labels.length > 0 ? `(${labels.join('; ')})${SHOWN}` : GONE
  })
}

/**
 * No gap before a full stop, and none where nothing is shown. Only around
 * citations: elsewhere a blank before a point may be meant, as in `p = .05`.
 */
const closeUp = (text: string): string =>
  text
    .replace(/[ \t]*\([ \t]*\ue001[ \t]*\)/g, GONE)
    .replace(/[ \t]*\n?[ \t]*\ue001[ \t]*(?=[.,;:!?)])(?!!\[)/g, '')
    .replace(/[ \t]*\ue001[ \t]*$/gm, '')
    .replace(/(?<=^|[ \t])\ue001[ \t]*/gm, '')
    .replace(/\ue000[ \t]*\n?[ \t]*(?=[.,;:!?)])(?!!\[)/g, '')
    .replace(/[\ue000\ue001]/g, '')
