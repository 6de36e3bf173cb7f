/*
 * Turns the view in front into a label, a name and a Workspace path. A Study's own pages are
 * looked up in a table and share one way of building the path; the other kinds each have a case
 * that either reads the record or takes the ref as a folder. An unknown view gives null, while
 * errors from reading a record go through to the caller.
 */
import { planFile } from '../../documents/plan/research-questions'
import { readSource } from '../../documents/sources/list-sources'
import type { FocusRecord, View } from '../../kernel/model/navigation'
import type { Workspace } from '../../kernel/model/workspace'
import { reportPath } from '../../records/files/list-reports'
import {
  CODEBOOK_FILE,
  INSIGHTS_AREA,
  SUMMARY_FILE,
  SYNTHESIS_FILE,
} from '../../records/model/paths'
import { findStudy } from '../../records/studies/list-studies'
import { readSession } from '../../sessions/list-sessions'
import { readBoardView } from '../insights/board-views'
import { locateInsight } from '../insights/insight-file'

/** A Study's own pages: what they are called, and the place inside its folder. */
const STUDY_VIEWS: Readonly<Record<string, { view: string; place: string }>> = {
  'research.study': { view: 'Study', place: '' },
  'research.plan': { view: 'Plan', place: 'plan' },
  'research.guide': { view: 'Discussion Guide', place: 'plan/discussion-guide.md' },
  'research.survey': { view: 'Survey Questions', place: 'plan/survey.md' },
  'research.sessions': { view: 'Sessions', place: 'sessions' },
  'research.notes': { view: 'Notes', place: '' },
  'research.sources': { view: 'Documents', place: 'sources' },
  'research.datasets': { view: 'Datasets', place: 'surveys' },
  'research.analyses': { view: 'Quantitative Analyses', place: 'analyses' },
  'research.synthesis': { view: 'Synthesis', place: SYNTHESIS_FILE },
  'research.reports': { view: 'Reports', place: 'reports' },
}

/** What the agent is told about a research view in front; null for other views. */
export async function describeView(workspace: Workspace, view: View): Promise<FocusRecord | null> {
  const { id, ref, title } = view
  // The own-property test keeps an id like `constructor` from matching something inherited from
  // Object.prototype.
  const ofStudy = Object.hasOwn(STUDY_VIEWS, id) ? STUDY_VIEWS[id] : undefined
  if (ofStudy) {
    const { name, path } = await findStudy(workspace, ref)
    // The plan's real file wins over the table; with no plan file the path is the `plan` folder.
    const plan = id === 'research.plan' ? await planFile(workspace, path) : null
    // An empty place means the Study's folder itself, without a trailing slash.
    const place = ofStudy.place ? `${path}/${ofStudy.place}` : path
    return { view: ofStudy.view, name, path: plan ?? place }
  }
  switch (id) {
    case 'research.session': {
      const { name, folder } = await readSession(workspace, ref)
      return { view: 'Session', name, path: folder }
    }
    case 'research.sessionSummary': {
      const { name, folder } = await readSession(workspace, ref)
      return { view: 'Session summary', name, path: `${folder}/${SUMMARY_FILE}` }
    }
    case 'research.source': {
      const source = await readSource(workspace, ref)
      return { view: 'Document', name: source.title, path: source.folder }
    }
    // Here and for an Analysis the ref is already the folder, as locate.ts sets it, so nothing is
    // read: the name is the view's title and the file isn't checked to exist.
    case 'research.dataset':
      return { view: 'Dataset', name: title, path: `${ref}/schema.yaml` }
    case 'research.analysis':
      return { view: 'Analysis', name: title, path: `${ref}/analysis.R` }
    // The ref plays no part: the answer is the same Codebook file for whichever ref the view has.
    case 'research.codebook':
      return { view: 'Codebook', name: 'Codebook', path: CODEBOOK_FILE }
    case 'research.report':
      return { view: 'Report', name: title, path: reportPath(ref) }
    // The name comes from the view, but the ref may be an id, so the path has to be looked up.
    case 'research.insight':
      return { view: 'Insight', name: title, path: await locateInsight(workspace, ref) }
    case 'research.insightBoard': {
      // An empty ref stands for the board as a whole, which has a folder but no file of its own.
      if (!ref) return { view: 'Insight board', name: 'Insight board', path: INSIGHTS_AREA }
      const { name, file } = await readBoardView(workspace, ref)
      return { view: 'Insight board', name, path: file }
    }
    default:
      return null
  }
}
