/*
 * Turns a stored synthesis into plain data for the Markdown and HTML forms. Evidence cited by the
 * Findings and Notes cited just inside the texts are gathered first and resolved in one call. The
 * resulting map then serves both the inline attributions and the quotes and outputs of each
 * Finding. Evidence that isn't available drops out without failing the export.
 */
import { capitalise } from '../../base/text'
import { type EvidenceRef, sourceNoteRef, transcriptNoteRef } from '../../kernel/model/evidence'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { latestReport } from '../../records/files/list-reports'
import { attributedTo } from '../../records/model/attribution'
import { summaryTokens } from '../../records/model/bracket-tokens'
import { type Role, supportRank } from '../../records/model/evidence-groups'
import type { ResearchEvidence, ResearchResolution } from '../../records/model/evidence-records'
import { UNTITLED_FINDING } from '../../records/model/finding-body'
import type { FindingCount, FindingRecord } from '../../records/model/synthesis-records'
import { languageName, mainLanguage } from '../../reports/model/languages'
import { sessionLanguages } from '../../sessions/list-sessions'
import { type CitedSources, timeOf, withAttributions } from './export-texts'
import { readSynthesis } from './synthesis-file'

export interface ExportQuote {
  quote: string
  text: string
  /** Empty when nobody can be named. */
  who: string
  /** Its time in the recording. */
  at: string | null
  /** In English, where it isn't the language that the Study reports in. */
  language?: string
  /**
   * The label that the quote is grouped under, such as `Stakeholders said`; it is set above the
   * first quote of a group.
   */
  support?: string
  role: Role
}

export interface ExportOutput {
  title: string
  /** Respondents. */
  n: number | null
  role: Role
}

export interface ExportFinding {
  headline: string
  narrative: string
  /** Empty when no Session supports it. */
  count: string
  exceptions: string[]
  notApplicable: string[]
  respondents: number | null
  outputs: ExportOutput[]
  quotes: ExportQuote[]
}

/** A synthesis as stakeholders read it: ids replaced by who said it and when. */
export interface SynthesisExport {
  study: string
  sessions: number
  keyTakeaway: string
  findings: ExportFinding[]
}

export const exportModel = (workspace: Workspace, ref: string): Promise<SynthesisExport> =>
  readPass(workspace, async () => {
    const { study, sessions, keyTakeaway, findings } = await readSynthesis(workspace, ref)
    // Keyed by id, so a source that several Findings cite is looked up once. References to other
    // Findings are left out, as they yield neither a quote nor an output.
    const cited = new Map<string, EvidenceRef>()
    for (const { evidence } of findings)
      for (const { ref } of evidence) if (ref.type !== 'study-finding') cited.set(ref.id, ref)
    // Ids that are cited as evidence too are skipped, because their full reference is already
    // known.
    const inline = [...findings.map(({ narrative }) => narrative), keyTakeaway]
      .flatMap(summaryTokens)
      .filter(({ id, kind }) => kind === 'note' && !cited.has(id))
    const found = await lookUp(workspace, [
      ...cited.values(),
      // An inline citation doesn't say what the Note is on.
      ...new Set(inline.map(({ id }) => id)),
    ])
    const foreign = await foreignLanguages(workspace, study.path)
    return {
      study: study.name,
      sessions: sessions.length,
      keyTakeaway: withAttributions(keyTakeaway, found),
      findings: findings.map((finding) => exportFinding(finding, found, foreign)),
    }
  })

async function lookUp(
  workspace: Workspace,
  sought: (EvidenceRef | string)[],
): Promise<CitedSources> {
  // A bare id is tried both as a transcript Note and as a source Note: one such id gives two
  // references, and the first available resolution is kept below.
  const refs = sought.flatMap((each) =>
    typeof each === 'string' ? [transcriptNoteRef(each), sourceNoteRef(each)] : [each],
  )
  const found = new Map<string, ResearchEvidence>()
  for (const resolution of (await workspace.resolveEvidence(refs)) as ResearchResolution[])
    if (resolution.status === 'available' && !found.has(resolution.ref.id))
      found.set(resolution.ref.id, resolution)
  return found
}

/** By Session. Readers may not understand what was said there. */
async function foreignLanguages(
  workspace: Workspace,
  study: string,
): Promise<ReadonlyMap<string, string>> {
  const [languages, report] = await Promise.all([
    sessionLanguages(workspace, study),
    latestReport(workspace, study),
  ])
  // A Study without a report counts as English, so a `de-AT` transcript there is marked as German.
  const own = mainLanguage(report?.language ?? 'en')
  return new Map(
    [...languages].flatMap(([session, code]) =>
      mainLanguage(code) === own ? [] : [[session, languageName(code)]],
    ),
  )
}

function exportFinding(
  finding: FindingRecord,
  found: CitedSources,
  foreign: ReadonlyMap<string, string>,
): ExportFinding {
  const { headline, narrative, count, respondents, evidence } = finding
  const outputs: ExportOutput[] = []
  const quotes: ExportQuote[] = []
  for (const { ref, role } of evidence) {
    const source = ref.type === 'study-finding' ? undefined : found.get(ref.id)
    if (!source) continue
    const { label, support } = source
    const language = foreign.get(source.open.view.ref)
    // Blank strings count as missing: with two spaces as `quote` and "Left early" as `text`, the
    // text is exported alone and gets no language.
    const [quote, text] = [source.quote.trim(), source.text.trim()]
    // A survey result becomes an output even without a text, whereas other evidence with neither
    // quote nor text is dropped.
    if (source.ref.type === 'quant-result')
      outputs.push({ title: label, n: source.respondents ?? null, role })
    else if (quote || text)
      quotes.push({
        quote,
        text,
        who: attributedTo(source),
        at: timeOf(source),
        ...(quote && language && { language }),
        ...(support && { support }),
        role,
      })
  }
  // Quotes are sorted by support because `newSupport` compares a label with that of the quote
  // before: a group split in two would get its label twice. The sort is stable, so quotes of equal
  // rank keep the order of the evidence.
  return {
    headline: headline || UNTITLED_FINDING,
    narrative: withAttributions(narrative, found),
    count: countText(count),
    exceptions: count.exceptions,
    notApplicable: count.notApplicable,
    respondents,
    outputs,
    quotes: quotes.sort((a, b) => supportRank(a.support) - supportRank(b.support)),
  }
}

/**
 * Zero gives an empty string, which `countLine` leaves out; exceptions and respondents may still
 * be shown for such a Finding.
 */
const countText = ({ n, label }: FindingCount): string => (n === 0 ? '' : capitalise(label))
