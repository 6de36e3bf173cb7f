/*
 * Reduces a list of changed paths to the one place worth opening. Each path is turned into a view,
 * first by locateRecord and then by the shape of the path, and the view with the lowest rank wins.
 * When no path has a view, the first one that still exists opens as a file, and failing that the
 * Study that a lost path belonged to. An error while looking for a view counts as no view, so one
 * unreadable file doesn't hide the others.
 */
import { basename } from '../../base/text'
import { planFile } from '../../documents/plan/research-questions'
import type { Target, ViewTarget } from '../../kernel/model/navigation'
import type { Workspace } from '../../kernel/model/workspace'
import { parsedFile, sharedInPass } from '../../kernel/parsed-files'
import { brandAt } from '../../records/brands/brand-files'
import { reportAt } from '../../records/files/list-reports'
import { frontFile } from '../../records/files/parsed-text'
import { writtenText } from '../../records/files/record-fields'
import { splitFindingBody } from '../../records/model/finding-body'
import { FINDING_PATH, INSIGHT_PATH, studyOfPath } from '../../records/model/paths'
import { studyRef } from '../../records/model/records'
import { listStudies } from '../../records/studies/list-studies'
import { locateRecord } from './locate'

/** Which of several changed places says most about a change, best first. */
const RANK = [
  'research.study',
  'research.session',
  'research.source',
  'research.insight',
  'research.report',
  'finding',
  'research.plan',
  'research.guide',
  'research.survey',
  'research.synthesis',
  'research.codebook',
]

/**
 * A kind that isn't listed, such as `research.brand`, gets 11, behind the last listed one at 10.
 * The bare -1 of indexOf would put it first.
 */
const rankOf = (kind: string): number => {
  const rank = RANK.indexOf(kind)
  return rank < 0 ? RANK.length : rank
}

/** The view that shows a Workspace file; null when there is none, or it can't be told. */
const viewFor = (workspace: Workspace, file: string): Promise<ViewTarget | null> =>
  (async () => {
    // A deleted Finding can't be located, but its Study's synthesis is still the place.
    const located = await locateRecord(workspace, file).catch(() => null)
    return located ?? (await ownerView(workspace, file))
  })().catch(() => null)

const headlineOf = async (workspace: Workspace, file: string): Promise<string | null> => {
  const text = await parsedFile(workspace, file, frontFile)
  return text && splitFindingBody(text.body).headline
}

/**
 * Works from the path for what locateRecord can't open: files inside a record's folder, or deleted
 * ones whose Study is still listed.
 */
async function ownerView(workspace: Workspace, file: string): Promise<ViewTarget | null> {
  if (INSIGHT_PATH.test(file)) {
    const text = await parsedFile(workspace, file, frontFile)
    if (!text) return null
    const name = basename(file)
    // Without a written id the file name serves as ref, less its `.md`; without a headline the
    // whole file name is the title.
    const ref = writtenText(text.map.id) ?? name.replace(/\.md$/, '')
    const title = splitFindingBody(text.body).headline || name
    return { view: { id: 'research.insight', ref, title } }
  }
  const brand = await brandAt(workspace, file)
  if (brand) return { view: { id: 'research.brand', ref: brand.id, title: brand.name } }

  // `studies/a/reports/final/logo.png` gives the area `reports` and inside `final` and `logo.png`.
  // A bare `studies/a` has no area and ends here.
  const [top, , area, ...inside] = file.split('/')
  if (top !== 'studies' || !area) return null
  const study = (await listStudies(workspace)).find(({ path }) => path === studyOfPath(file))
  if (!study) return null
  const ofStudy = (id: string, page: string): ViewTarget => ({
    view: { id, ref: studyRef(study), title: `${study.name} · ${page}` },
  })
  if (file === (await planFile(workspace, study.path))) return ofStudy('research.plan', 'Plan')
  if (file === `${study.path}/plan/discussion-guide.md`)
    return ofStudy('research.guide', 'Discussion Guide')
  if (file === `${study.path}/plan/survey.md`) return ofStudy('research.survey', 'Survey Questions')

  // The record's folder, such as `studies/a/sessions/s01`. It is used only when something lies
  // below that folder, which is what `inside.length > 1` tests.
  const owner = `${study.path}/${area}/${inside[0]}`
  if ((area === 'sessions' || area === 'sources') && inside.length > 1) {
    // One action may change hundreds of files of the same Sessions.
    return sharedInPass(workspace, `view-of\0${owner}`, () => locateRecord(workspace, owner))
  }
  if (area === 'reports' && inside.length > 1) {
    const report = await reportAt(workspace, owner)
    return report && { view: { id: 'research.report', ref: owner, title: report.title } }
  }
  return area === 'synthesis' ? ofStudy('research.synthesis', 'Synthesis') : null
}

export interface ChangeTarget {
  open: Target
  /** The place's name. */
  what: string
}

/** The one place that best shows a set of changed paths; null when nothing is left to show. */
export async function changeTarget(
  workspace: Workspace,
  paths: readonly string[],
): Promise<ChangeTarget | null> {
  let best: (ChangeTarget & { rank: number }) | null = null
  for (const path of paths) {
    const open = await viewFor(workspace, path)
    if (!open) continue
    // A deleted Finding has no headline left to read, so it ranks as the synthesis view it opens:
    // 9 instead of 5.
    const isFinding = FINDING_PATH.test(path) && (await workspace.exists(path))
    const rank = rankOf(isFinding ? 'finding' : open.view.id)
    // With `<=` the earlier path wins a tie, so the order of the paths matters between equals.
    if (best && best.rank <= rank) continue
    const headline = isFinding ? await headlineOf(workspace, path) : null
    best = { open, what: headline || open.view.title, rank }
  }
  if (best) return { open: best.open, what: best.what }
  for (const path of paths)
    if (await workspace.exists(path)) return { open: { file: path }, what: basename(path) }
  // None of the paths exists by now, but a path like `studies/a/gone/x.md` still names a Study
  // that may.
  const studies = await listStudies(workspace)
  for (const path of paths) {
    const study = studies.find((each) => each.path === studyOfPath(path))
    if (study) {
      const view = { id: 'research.study', ref: studyRef(study), title: study.name }
      return { open: { view }, what: study.name }
    }
  }
  return null
}
