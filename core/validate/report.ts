/*
 * Checks a Study's report from its front matter down to its citations. The text is parsed for its
 * sections and its form, while images, links and citations are scanned from it one kind after the
 * other, so that an issue can name its line. The Study's research questions are read once and
 * serve both the anchors that links may lead to and the citations of questions. Reports in the
 * form of a deck are also rendered, to see what doesn't fit on a slide. A problem in one part
 * doesn't keep the later parts from being checked.
 */
import { asMapping } from '../base/mapping'
import { dirname } from '../base/text'
import { readResearchQuestions } from '../documents/plan/research-questions'
import type { FileCheck, Validator } from '../kernel/model/module'
import { parsedFile } from '../kernel/parsed-files'
import { findQuantResult } from '../quant/analyses/list-analyses'
import { readOutput } from '../quant/analyses/read-output'
import { R_NAMES_HELP, rColumnNames } from '../quant/model/r-column-names'
import { brandFile } from '../records/brands/brand-files'
import { REPORT_PATH } from '../records/files/list-reports'
import { frontFile } from '../records/files/parsed-text'
import { FINDINGS_AREA, studyOfPath } from '../records/model/paths'
import { isCitable } from '../reports/file/line-forms'
import { parseReport } from '../reports/file/parse-report'
import {
  type ReportCitation,
  reportCitations,
  reportImages,
  reportLinks,
  UNCLOSED,
} from '../reports/file/scan-report'
import { linkAnchor, sectionAnchors } from '../reports/file/section-anchors'
import { studyImage } from '../reports/file/study-images'
import { leftOutLine } from '../reports/model/part-texts'
import { REPORT_FORMS } from '../reports/model/report-meta'
import { CheckedPlace } from './checked-place'
import { checkQuantResult } from './evidence'
import { checkTypedCounts, openText } from './front-matter'
import { noteHome } from './note-homes'
import { asJson, type Checked, checkChoice } from './record'

/** What a report may cite, by id. */
type Questions = ReadonlyMap<string, { text: string }>

export const reportValidator: Validator = {
  id: 'research.report',
  matches: (path) => REPORT_PATH.test(path),
  async check(file) {
    // Without front matter there is no `front`, and its keys are skipped; the body is checked all
    // the same.
    const { split, front } = openText(
      file,
      'This report has no front matter.',
      'Start the file with a `---` block holding `title`, `form` (deck or document) and provenance, closed by `---`.',
    )
    if (front) await checkFront(file, front)
    checkTypedCounts(
      file,
      split,
      'Cite the Finding as [[f-…]] instead: the app writes its count, derived from the evidence.',
    )
    const report = parseReport(file.text)
    if (report.sections.length === 0)
      file.warning('This report has nothing in it yet.', {
        line: split.line,
        fix: 'Write its sections after the front matter, separated by `---` lines.',
      })
    await checkImages(file)
    const planned = await readResearchQuestions(file.ws, studyOfPath(file.path))
    // By id, so that `checkCitations` can look a question up directly. `sectionAnchors` gets the
    // same map.
    const questions = new Map(planned.map((question) => [question.id, question]))
    checkLinks(file, sectionAnchors(report, questions).anchors)
    // What fits on a slide is known only after rendering, which a report in document form is
    // spared.
    if (report.meta.form === 'deck') await checkSlides(file)
    await checkCitations(file, questions)
  },
}

/**
 * Stricter than `isFilled`: a title of blanks alone counts as no text.
 */
const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

async function checkFront({ ws }: FileCheck, front: Checked): Promise<void> {
  const { record, place } = front
  const { title, subtitle, form, language, brand } = record
  // Undefined means that the key isn't there, which is a warning. `title:` with nothing after it
  // is null and goes on to the error.
  if (title === undefined)
    place.warning('title', 'This report has no title.', 'Add `title:`, shown on the cover.')
  else if (!isText(title)) place.error('title', 'title must be a non-empty text.')
  if (subtitle !== undefined && typeof subtitle !== 'string')
    place.error('subtitle', 'subtitle must be text.')
  if (form === undefined)
    place.warning(
      'form',
      'This report has no form, so it shows as a document.',
      'Add `form: deck` (one slide per `---` section) or `form: document`.',
    )
  // Compared to the letter, so `Deck` is refused. Without the key this stays silent, and the
  // warning above is the only one.
  checkChoice(front, 'form', REPORT_FORMS, `form must be deck or document, not ${asJson(form)}.`)
  checkChoice(front, 'source', ['agent', 'manual'], 'source must be agent or manual.')
  // `String` brings other values under the same test: an empty `language:` becomes “null”, which
  // has too many letters and is refused. `en` and `pt-BR` pass, `english` doesn't.
  if (language !== undefined && !/^\s*[a-z]{2,3}(?:-[a-z0-9]{2,8})?\s*$/i.test(String(language)))
    place.error(
      'language',
      'language must be a language code, e.g. en or de.',
      'Name the language the report is written in; a quote in another shows its translation.',
    )
  // An empty `brand:` passes like a missing one. The name is trimmed for the lookup, so blanks
  // around it do no harm.
  if (brand != null && !isText(brand))
    place.error('brand', 'brand must be the name of a brand preset.')
  else if (brand != null && !(await brandFile(ws, brand.trim())))
    place.error(
      'brand',
      `There is no brand preset ${brand}.`,
      'Name a preset in reports/brands/ (without .yaml), or remove the line to use the default.',
    )
  for (const key of ['date', 'written']) {
    const day = record[key]
    // The value may be a date object or a text. A text needs only to begin with the day, so
    // `2026-09-20T14:00` passes. For a missing key this is false, which is why the next line also
    // asks whether there is a value.
    const isDay = day instanceof Date || /^\d{4}-\d{2}-\d{2}/.test(String(day))
    if (day !== undefined && !isDay) place.error(key, `${key} must be a day like 2026-09-20.`)
  }
}

async function checkImages(file: FileCheck): Promise<void> {
  for (const { src, line, block } of reportImages(file.text)) {
    // An image inside a line of text isn't looked up: it shows as its caption only, so whether its
    // file exists makes no difference yet.
    if (!block) {
      file.warning(`The image ${src} is not on a line of its own, so only its caption shows.`, {
        line,
        fix: 'Put `![caption](path)` on a line by itself.',
      })
      continue
    }
    // The path counts from the report's folder, not from the Workspace. The result either has a
    // `problem`, which ends the message, or is an image that can be shown.
    const placed = await studyImage(file.ws.root, dirname(file.path), src)
    if ('problem' in placed)
      file.error(`The image ${src} is left out: ${placed.problem}.`, {
        line,
        fix: "Copy the image into the Study and give its path from the report's folder, e.g. `![The new page](images/pdp.png)`.",
      })
  }
}

function checkLinks(file: FileCheck, anchors: ReadonlyMap<string, number>): void {
  // Takes the first anchor of this very report as the example in the advice, or `what-we-found` if
  // it has none.
  const [example = 'what-we-found'] = anchors.keys()
  // The target goes through `linkAnchor` before it is compared, so `#What-we-found` leads to the
  // heading “What we found”.
  for (const { target, line } of reportLinks(file.text))
    if (!anchors.has(linkAnchor(target)))
      file.error(`The link to #${target} leads to no section of the report.`, {
        line,
        fix: `Link to a section by its heading in lower case with dashes, e.g. [→](#${example}).`,
      })
}

/** What won't fit on its slide. */
async function checkSlides(file: FileCheck): Promise<void> {
  // Only here: agents mostly edit other files, and wait for their check.
  const { renderModel } = await import('../reports/render/render-report')
  const { slideWarnings } = await import('../reports/slides/slide-warnings')
  // If rendering fails there is no model, and the check ends without a word about slides. The
  // citations are checked after it all the same.
  const model = await renderModel(await file.whole(), file.path).catch(() => null)
  if (!model) return
  for (const [index, quotes] of model.leftOut)
    file.warning(leftOutLine(index, quotes), {
      fix: 'Cite fewer or shorter quotes beside that Finding, or give a quote a slide of its own.',
    })
  for (const warning of slideWarnings(model)) file.warning(warning)
}

/**
 * Goes through the citations in the order of the text and sends each to the check for its kind.
 * What concerns the cited thing itself is told at its first citation, what concerns the citation
 * at each one.
 */
async function checkCitations(file: FileCheck, questions: Questions): Promise<void> {
  const seen = new Set<string>()
  for (const citation of reportCitations(file.text)) {
    const { id, line } = citation
    // Whatever key an issue is told for, its line is that of the citation.
    const place = new CheckedPlace(file, () => line)
    // Must be asked before the id is added in the next line, or no citation would count as the
    // first.
    const isFirst = !seen.has(id)
    seen.add(id)
    // Asked before the prefixes, because `UNCLOSED` stands where an id should be. After the other
    // kinds are sorted out, the last branch takes what can be cited and has none of their
    // prefixes.
    if (id === UNCLOSED)
      place.error(
        id,
        'This citation is not closed.',
        'Write it as [[note-…]], [[f-…]], [[rq-…]] or [[qr-…]]; several ids go in one, as [[note-… note-…]].',
      )
    else if (!isCitable(id))
      place.error(
        id,
        `[[${id}]] is not something a report can cite.`,
        'Cite a Note as [[note-…]], a Finding of this Study as [[f-…]], one of its research questions as [[rq-…]] or a Quant Result as [[qr-…]] (several as [[note-… note-…]]); write other links as Markdown links.',
      )
    else if (id.startsWith('qr-')) await checkOutput(file, citation, place, isFirst)
    else if (id.startsWith('note-')) await checkNote(file, id, place)
    else if (id.startsWith('f-')) await checkFinding(file, id, place, isFirst)
    else if (!questions.has(id))
      place.error(
        id,
        `${id} is not a research question in this Study's plan.`,
        '`quillmoor questions <study>` lists them with their IDs.',
      )
  }
}

/**
 * Checks a Quant Result like other evidence, then warns of column names that readers would see as
 * they were written for R.
 */
async function checkOutput(
  { ws, path }: FileCheck,
  { id, block }: ReportCitation,
  place: CheckedPlace,
  isFirst: boolean,
): Promise<void> {
  // From the second citation on, a stale result counts as told already.
  await checkQuantResult(ws, id, place, 0, {
    study: studyOfPath(path),
    otherStudy: "A Study report shows its own Study's evidence.",
    staleIsTold: !isFirst,
  })
  // The column names are looked at for the first citation only, and only if it stands as a block.
  // Otherwise nothing is looked up, and the next line returns.
  const found = isFirst && block ? await findQuantResult(ws, id) : null
  // Also returns when nothing was found, since the kind is then undefined.
  if (found?.result.kind !== 'table') return
  const { result, analysis } = found
  const content = await readOutput(ws, analysis.folder, result, 0)
  // A table that can't be read gives no columns and so no warning. Of `task_name` and `n` in the
  // tests, the first alone is told.
  const forR = rColumnNames(content?.table?.columns ?? [])
  if (forR.length > 0) place.warning(id, `${id} (“${result.title}”) ${R_NAMES_HELP(forR)}`)
}

async function checkNote({ ws, path }: FileCheck, id: string, place: CheckedPlace): Promise<void> {
  const study = studyOfPath(path)
  // Null means that the Workspace has no such Note. With undefined neither branch applies, and
  // nothing is told.
  const home = await noteHome(ws, id)
  if (home === null)
    place.error(
      id,
      `${id} is not a Note in the Workspace.`,
      'Cite a Note of this Study (`quillmoor query notes --study …`), or remove the citation.',
    )
  else if (home !== undefined && !home.startsWith(`${study}/`))
    place.warning(
      id,
      `${id} is a Note of ${studyOfPath(home)}, not of this Study.`,
      "A Study report quotes its own Study's evidence.",
    )
}

/**
 * A Finding is looked up by its file name in this Study alone, so one of another Study counts as
 * missing.
 */
async function checkFinding(
  { ws, path }: FileCheck,
  id: string,
  place: CheckedPlace,
  isFirst: boolean,
): Promise<void> {
  const study = studyOfPath(path)
  const finding = await parsedFile(ws, `${study}/${FINDINGS_AREA}/${id}.md`, frontFile)
  // Told at each citation, as each of them must be mended. Missing evidence is told once, because
  // it is mended in the Finding.
  if (!finding) {
    place.error(
      id,
      `${id} is not a Finding of this Study.`,
      `Cite a Finding in ${study}/${FINDINGS_AREA}/, or remove the citation.`,
    )
    return
  }
  const { evidence } = finding.map
  // An entry without a role counts as support; one with `contradicts` doesn't, nor does an entry
  // that is no mapping.
  const supports = (item: unknown) => {
    const entry = asMapping(item)
    return entry !== null && entry.role !== 'contradicts'
  }
  // One supporting entry is enough. Evidence that is missing, or isn't a list, counts as none.
  if (isFirst && !(Array.isArray(evidence) && evidence.some(supports)))
    place.warning(
      id,
      `${id} has no evidence behind it, so it shows without a count.`,
      'Add the Notes or Quant Results that support it to the Finding’s `evidence`, or cite another Finding.',
    )
}
