/*
 * Builds the model of a report from its parsed text and the records that it cites. The cited ids
 * come first, then the quotes, outputs and images behind them; from these a mapper turns each
 * written part into shown parts, and the sections are shaped last. Two lists, problems and
 * warnings, are filled along the way and end up in the model. Links and messages rely on the place
 * of each section among those shown, which is worked out before the mapping.
 */
import type { Workspace } from '../../kernel/model/workspace'
import { listDatasets } from '../../quant/datasets/list-datasets'
import { resolveBrand } from '../../records/brands/brand-files'
import { TOKEN } from '../../records/model/bracket-tokens'
import { plainWords } from '../../records/model/inline-runs'
import type { Study } from '../../records/model/records'
import type { FindingRecord } from '../../records/model/synthesis-records'
import { readSynthesis } from '../../research/synthesis/synthesis-file'
import type { CitePart, ParsedReport } from '../file/parse-report'
import { linkAnchor, sectionAnchors } from '../file/section-anchors'
import { sectionHref } from '../model/headings'
import { slidePointer } from '../model/part-texts'
import type { ReportModel } from '../model/report-model'
import { shapeSections } from '../slides/shape-sections'
import { BEYOND_STARTER, TAKEAWAY_STARTER } from '../start-report'
import { citedInReport } from './cited'
import { evidenceBase } from './evidence-base'
import { placeImages } from './images'
import type { InlineReading } from './inline-text'
import { resolveOutputs } from './outputs'
import { headlineOf, PartMapper } from './part-mapper'
import {
  addClips,
  type ResolvedQuote,
  resolveQuotes,
  unquotableNotes,
  untranslatedQuotes,
} from './quotes'

export interface RenderOptions {
  /** A printed document's pages by section, from 1, so that links can name them. */
  pages?: ReadonlyMap<number, number>
}

/** Never fails on what a report says: what can't be shown is left out and told. */
export async function reportModel(
  workspace: Workspace,
  study: Study,
  folder: string,
  parsed: ParsedReport,
  { pages }: RenderOptions = {},
): Promise<ReportModel> {
  const { meta } = parsed
  const { form, language } = meta
  // This list of problems is shared by the whole build: later steps push to it or are handed it,
  // so it must stay the same array up to the return.
  const { brand: look, logo, problems } = await resolveBrand(workspace, meta.brand)
  const warnings: string[] = []

  // A synthesis that fails to load counts as none, and the report goes on without Findings and
  // questions. A failure of the evidence base is not caught here and ends the build.
  const [synthesis, base] = await Promise.all([
    readSynthesis(workspace, study.path).catch(() => null),
    evidenceBase(workspace, study.path),
  ])
  const { findings = [], questions = [] } = synthesis ?? {}
  const ids = citedInReport(parsed)
  const parts = parsed.sections.flatMap((section) => section.parts)
  const cites = parts.filter((part) => part.kind === 'cite')

  const quotes = await resolveQuotes(workspace, ids, base)
  const unquotable = await unquotableNotes(workspace, ids, quotes)
  // Searching the JSON finds a starter in whichever field of a part it stands. This works while a
  // starter has no double quote, backslash or line break, which JSON would escape.
  const asText = JSON.stringify(parts)
  for (const starter of [TAKEAWAY_STARTER, BEYOND_STARTER])
    if (asText.includes(starter))
      warnings.push(`“${starter}” is still to be written: put your words in its place.`)
  warnings.push(...untranslatedQuotes(cites, quotes, language))
  problems.push(...(await addClips(workspace, cites, quotes)))
  const outputs = await resolveOutputs(workspace, ids, { form, look, warnings })
  const images = await placeImages(workspace.root, folder, parts, problems)
  // Only Findings that are cited are checked. An id that belongs to no Finding, such as a
  // question's, is passed over.
  for (const id of ids) {
    const finding = findings.find((each) => each.id === id)
    if (finding && !(await isSupported(workspace, finding)))
      warnings.push(
        `“${headlineOf(finding)}” (${id}) has no evidence behind it, so it shows without a count: add the Notes or Quant Results that support it.`,
      )
  }

  // Must come after addClips, as the places depend on which quotes have a clip.
  const placed = placesOf(parsed, quotes)
  const mapper = new PartMapper(
    { study: study.name, base, questions, findings, quotes, unquotable, outputs, images },
    sectionLinks(parsed, {
      questions: new Map(questions.map((question) => [question.id, question])),
      placed,
      pages,
      problems,
    }),
    problems,
  )
  // Keeps one entry for each written section, even an empty one, so that an index here also fits
  // placed.
  const written = parsed.sections.map((section) =>
    section.parts.flatMap((part) => mapper.partsOf(part)),
  )
  // It keeps its place: links count on it.
  if (form === 'deck')
    for (const [index, shown] of written.entries())
      if (shown.length === 0)
        problems.push(
          `Slide ${placed[index]! + 2} is empty, as all that it cites is left out: cite something else there, or remove it.`,
        )
  const { sections, leftOut } = shapeSections(written, {
    form,
    base,
    asked: questions.length,
    respondents: form === 'deck' ? await respondentsOf(workspace, study.path) : 0,
    problems,
  })
  // The front matter is spread first so that the fields after it win, such as a title made from
  // the study's name when the report gives none.
  return {
    ...meta,
    title: meta.title || `${study.name}: report`,
    study: study.name,
    sessions: base.ids.size,
    sections,
    leftOut,
    problems,
    warnings,
    questionsLeftOut: questions
      .filter(({ id }) => !ids.includes(id))
      .map(({ label, text }) => `${label}: ${plainWords(text)}`),
    look,
    logo,
  }
}

/** By something that is still there. */
async function isSupported(
  workspace: Workspace,
  { count, evidence }: FindingRecord,
): Promise<boolean> {
  // A count above zero settles it without resolving anything. Otherwise a single supporting
  // reference that is still available is enough.
  if (count.n > 0) return true
  const supporting = evidence.filter(({ role }) => role === 'supports').map(({ ref }) => ref)
  const resolved = await workspace.resolveEvidence(supporting)
  return resolved.some(({ status }) => status === 'available')
}

async function respondentsOf(workspace: Workspace, study: string): Promise<number> {
  // Datasets that can't be listed count as no respondents, so they don't stop the deck. Two
  // datasets with 120 and 80 give 200.
  const listed = await listDatasets(workspace, study).catch(() => null)
  return (listed?.datasets ?? []).reduce((total, { respondents }) => total + respondents, 0)
}

/**
 * Where each written section stands among those shown, from 0: in a deck every
 * clip gets a slide of its own behind the section that cites it first.
 */
function placesOf(
  { meta, sections }: ParsedReport,
  quotes: ReadonlyMap<string, ResolvedQuote>,
): number[] {
  const played = new Set<string>()
  // A cite gets a slide only if its quote was resolved, has a clip and has words to show.
  const plays = ({ id }: CitePart): boolean => {
    const part = quotes.get(id)?.part
    return Boolean(part?.clip && (part.quote || part.text))
  }
  return sections.map(({ parts }, index) => {
    // Read before this section's own clips are added, as their slides come behind it. If section 0
    // cites clip x, section 1 cites x and y, and section 2 cites none, the places are 0, 2 and 4.
    // withClipSlides lays out clips by the same rule, so the two must agree.
    const place = index + played.size
    for (const part of parts)
      if (meta.form === 'deck' && part.kind === 'cite' && plays(part)) played.add(part.id)
    return place
  })
}

/** How links between sections read: a slide, a page, or the title they lead to. */
function sectionLinks(
  parsed: ParsedReport,
  {
    questions,
    placed,
    pages,
    problems,
  }: {
    questions: ReadonlyMap<string, { text: string }>
    placed: readonly number[]
    pages: RenderOptions['pages']
    problems: string[]
  },
): Pick<InlineReading, 'linkTo' | 'isSection'> {
  const { titles, anchors } = sectionAnchors(parsed, questions)
  // Targets already complained about, so that a wrong link used five times gives one problem.
  const told = new Set<string>()
  const sectionOf = (target: string) => anchors.get(linkAnchor(target))
  const labelOf = (index: number): string => {
    // Counts shown sections from 1, as the keys of pages do. It is not the slide number: the
    // section at place 0 is slide 2 in the messages.
    const n = placed[index]! + 1
    if (parsed.meta.form === 'deck') return slidePointer(n)
    if (pages) return `p. ${pages.get(n) ?? '00'}`
    // The title goes back into inline text, so characters that Markdown would read as marks get a
    // backslash: a_b becomes a\_b.
    return plainWords((titles[index] ?? '').replace(TOKEN, ''))
      .replace(/\s+/g, ' ')
      .trim()
      .replace(/[\\`*_[\]]/g, '\\$&')
  }
  return {
    // Asks without complaint; only linkTo reports a target that leads nowhere.
    isSection: (target) => sectionOf(target) !== undefined,
    linkTo: (target) => {
      const index = sectionOf(target)
      if (index !== undefined)
        return { label: labelOf(index), href: sectionHref(placed[index]! + 1) }
      if (!told.has(target)) {
        // The advice names an anchor that exists in this report, and falls back to a made-up one
        // only when there is none.
        const [example = 'what-we-found'] = anchors.keys()
        problems.push(
          `The link to #${target} leads to no section of the report, so it shows as text: link to a section by its heading, as [→](#${example}).`,
        )
      }
      told.add(target)
      return null
    },
  }
}
