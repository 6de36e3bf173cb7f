import { clock } from '../../base/time'
import { sourceNoteRef, transcriptNoteRef } from '../../kernel/model/evidence'
import type { Workspace } from '../../kernel/model/workspace'
import { attributedTo } from '../../records/model/attribution'
import type { ResearchResolution } from '../../records/model/evidence-records'
import { findNote } from '../../research/notes/note-lookup'
import { noteClip } from '../clips/note-clip'
import type { CitePart } from '../file/parse-report'
import { languageName, mainLanguage } from '../model/languages'
import { quoteWho } from '../model/part-texts'
import type { EvidenceBase, QuotePart } from '../model/report-model'

export interface ResolvedQuote {
  part: QuotePart
  /** The code of the language it was said in. */
  language: string | null
}

/** The Notes among the ids, wherever in the Workspace they are. */
export async function resolveQuotes(
  workspace: Workspace,
  ids: readonly string[],
  { languages }: EvidenceBase,
): Promise<Map<string, ResolvedQuote>> {
  const notes = ids.filter((id) => id.startsWith('note-'))
  const refs = notes.flatMap((id) => [transcriptNoteRef(id), sourceNoteRef(id)])
  const quotes = new Map<string, ResolvedQuote>()
  for (const resolution of (await workspace.resolveEvidence(refs)) as ResearchResolution[]) {
    if (resolution.status !== 'available' || quotes.has(resolution.ref.id)) continue
    const { ref, quote, text, time, open } = resolution
    quotes.set(ref.id, {
      part: {
        kind: 'quote',
        quote: quote.trim(),
        text: text.trim(),
        who: attributedTo(resolution),
        at: time ? clock(time.start) : null,
        note: ref.id,
      },
      language: languages.get(open.view.ref) ?? null,
    })
  }
  return quotes
}

/** Notes that are there, but on nothing that a report can quote. */
export async function unquotableNotes(
  workspace: Workspace,
  ids: readonly string[],
  quotes: ReadonlyMap<string, ResolvedQuote>,
): Promise<Set<string>> {
  const found = new Set<string>()
  for (const id of ids)
    if (id.startsWith('note-') && !quotes.has(id) && (await findNote(workspace, id))) found.add(id)
  return found
}

/** How problems name a quote. */
const named = (part: QuotePart): string => `${quoteWho(part)} (${part.note})`

/** One sentence for each quote that readers of the report may not understand. */
export function untranslatedQuotes(
  cited: readonly CitePart[],
  quotes: ReadonlyMap<string, ResolvedQuote>,
  reportLanguage: string,
): string[] {
  const told = new Map<string, string>()
  for (const { id, translation } of cited) {
    const { part, language } = quotes.get(id) ?? {}
    if (!part?.quote || translation || !language || told.has(id)) continue
    if (mainLanguage(language) === mainLanguage(reportLanguage)) continue
    told.set(
      id,
      `The quote of ${named(part)} is in ${languageName(language)} and the report in ${languageName(reportLanguage)}, so it shows untranslated: put its translation on the line under it, as > …`,
    )
  }
  return [...told.values()]
}

/** Numbers the quotes that play, and tells which can't. */
export async function addClips(
  workspace: Workspace,
  cited: readonly CitePart[],
  quotes: ReadonlyMap<string, ResolvedQuote>,
): Promise<string[]> {
  const problems: string[] = []
  let n = 0
  for (const id of new Set(cited.map((part) => part.id))) {
    const part = quotes.get(id)?.part
    const found = part && (await noteClip(workspace, id))
    if (!found) continue
    if ('clip' in found) part.clip = { ...found.clip, n: ++n }
    else
      problems.push(
        `The clip of ${named(part)} can't play: ${found.problem}, so it shows as a quote.`,
      )
  }
  return problems
}
