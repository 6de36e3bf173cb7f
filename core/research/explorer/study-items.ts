/*
 * Builds the explorer's tree of Studies: a group row for a Study, holding rows for its plan
 * documents, source records, analysis pages and reports. studyItems lists the folders, reads the
 * Study in each and hands it to studyItem, which loads its records first and then assembles the
 * rows with small helpers that share its path, name and ref. Session duplicates are looked up once
 * for the whole Workspace and passed down. Nothing is written here: rows carry views and commands
 * that run when someone uses them.
 */
import { figure } from '../../base/text'
import { SOURCE_AREA } from '../../documents/model/source'
import { planFile } from '../../documents/plan/research-questions'
import type { ExplorerItem } from '../../kernel/model/explorer'
import type { ReadOnlyWorkspace } from '../../kernel/model/workspace'
import { ANALYSIS_AREA } from '../../quant/model/analysis-records'
import { DATASET_AREA } from '../../quant/model/dataset-records'
import { REPORTS_AREA } from '../../records/files/list-reports'
import { STUDIES } from '../../records/model/paths'
import { type Study, studyRef } from '../../records/model/records'
import { readStudy, studyFolders } from '../../records/studies/list-studies'
import { duplicateSessions } from '../../sessions/list-sessions'
import { SESSIONS } from '../../sessions/model/session'
import { readSharedCodebook, readStudyCodebook } from '../codebook/codebook-file'
import { countNotes } from '../overview/study-lists'
import { studyStatus } from '../overview/study-status'
import { studyFindingFiles } from '../synthesis/finding-file'
import { byLabel, linkItems } from './items'
import { analysisItems, datasetItems, reportItems, sourceItems } from './record-items'
import { looseItems, sessionItems } from './session-items'

/** Every Study with its pages and records; archived ones come last, in a group. */
export async function studyItems(workspace: ReadOnlyWorkspace): Promise<ExplorerItem[]> {
  const duplicates = await duplicateSessions(workspace)
  const folders = await studyFolders(workspace)
  // Studies load side by side. The archived flag travels next to the row because the finished row
  // doesn't carry it, and the split below needs it.
  const studies = await Promise.all(
    folders.map(async (folder) => {
      const study = await readStudy(workspace, folder)
      return { archived: study.archived, item: await studyItem(workspace, study, duplicates) }
    }),
  )
  const itemsWhere = (archived: boolean) =>
    byLabel(studies.filter((study) => study.archived === archived).map(({ item }) => item))
  const archived = itemsWhere(true)
  // Studies in use come first, then the links found in the Studies folder, then the archived
  // group. With no archived Study the group is left out rather than shown empty.
  return [
    ...itemsWhere(false),
    ...(await linkItems(workspace, STUDIES)),
    ...(archived.length > 0
      ? [
          {
            key: 'archived',
            label: 'Archived',
            kind: 'group' as const,
            detail: String(archived.length),
            children: archived,
          },
        ]
      : []),
  ]
}

/**
 * Stands in for a count of zero, and marks a plan document that has no file.
 */
const NONE = 'none yet'
const countText = (count: number): string => (count > 0 ? figure(count) : NONE)

/**
 * Loads what belongs to one Study and returns its row with the whole subtree. The row's key is the
 * Study's path, and the keys of its page rows start with that path, so equal page ids in two
 * Studies don't clash.
 */
async function studyItem(
  workspace: ReadOnlyWorkspace,
  study: Study,
  duplicates: ReadonlyMap<string, string>,
): Promise<ExplorerItem> {
  const { path, name } = study
  const ref = studyRef(study)
  // Names and calls pair up by position: a read added to one list has to go in the same place in
  // the other.
  const [sessions, loose, datasets, sources, analyses, reports, findings, codebook, shared] =
    await Promise.all([
      sessionItems(workspace, path, duplicates),
      looseItems(workspace, path),
      datasetItems(workspace, path),
      sourceItems(workspace, path),
      analysisItems(workspace, path),
      reportItems(workspace, path),
      studyFindingFiles(workspace, path),
      readStudyCodebook(workspace, study),
      readSharedCodebook(workspace),
    ])
  // A session whose key is in the duplicates map still gets a row but isn't counted. With three
  // sessions, one of them a duplicate, the group lists three and says 2.
  const own = sessions.filter((session) => !duplicates.has(session.key))
  // Notes are counted on sessions, sources and datasets by their row keys, and added up for the
  // Notes row. Loose items are left out.
  const noted = [...sessions, ...sources, ...datasets]
  const notes = await Promise.all(noted.map(({ key }) => countNotes(workspace, key)))

  /** A row of the Study that opens one of its pages. */
  const page = (id: string, label: string, icon: string, more: Partial<ExplorerItem> = {}) => ({
    key: `${path}:${id}`,
    label,
    kind: 'file' as const,
    icon,
    view: { id: `research.${id}`, ref, title: `${name} · ${label}` },
    ...more,
  })
  // A page row that also holds children and a command to add one. The count is taken before links
  // are appended, so links don't raise it. Sessions passes its own count, since its children
  // include duplicates and loose items too.
  const group = async (
    id: string,
    label: string,
    icon: string,
    area: string,
    children: ExplorerItem[],
    add: [label: string, command: string],
    count = children.length,
  ) =>
    page(id, label, icon, {
      kind: 'group',
      detail: countText(count),
      add: { label: add[0], command: add[1], arg: ref },
      children: [...children, ...(await linkItems(workspace, `${path}/${area}`))],
    })
  /** A plan document leads to its file, or offers to start one. */
  const document = async (
    id: string,
    label: string,
    icon: string,
    file: string | null,
    start: string,
  ) =>
    page(
      id,
      label,
      icon,
      file && (await workspace.exists(file))
        ? { path: file }
        : { detail: NONE, add: { label: start, command: `${id}.new`, arg: ref } },
    )
  // The same view that the Codebook row opens. It is kept as an object because the add command
  // takes it as JSON text in its argument.
  const codebookView = { id: 'research.codebook', ref, title: `${name} · Codebook` }

  // The id given to a document row also forms its command: 'survey' without a file offers
  // survey.new. For the Codebook row, 0 own codes and 5 shared ones give no detail, while 0 and 0
  // give 'none yet'.
  return {
    key: path,
    path,
    label: name,
    rename: 'renameStudy',
    kind: 'group',
    detail: await studyStatus(workspace, study, {
      sessions: own.length,
      sources: sources.length,
      findings: findings.length,
      reports: reports.length,
    }),
    view: { id: 'research.study', ref, title: name },
    children: [
      await document('plan', 'Plan', 'file', await planFile(workspace, path), 'New plan'),
      await document(
        'guide',
        'Discussion Guide',
        'guide',
        `${path}/plan/discussion-guide.md`,
        'Start blank',
      ),
      await document(
        'survey',
        'Survey Questions',
        'survey',
        `${path}/plan/survey.md`,
        'Start blank',
      ),
      {
        key: `${path}:group-sources`,
        label: 'Sources',
        kind: 'group',
        icon: 'sources',
        open: true,
        children: [
          await group(
            'sessions',
            'Sessions',
            'video',
            SESSIONS,
            [...sessions, ...loose],
            ['Import recording…', 'session.import'],
            own.length,
          ),
          await group('datasets', 'Datasets', 'dataset', DATASET_AREA, datasets, [
            'Import dataset…',
            'dataset.import',
          ]),
          await group('sources', 'Documents', 'file', SOURCE_AREA, sources, [
            'Add document…',
            'source.add',
          ]),
        ],
      },
      {
        key: `${path}:group-analyse`,
        label: 'Analyse',
        kind: 'group',
        icon: 'analyse',
        open: true,
        children: [
          page('notes', 'Notes', 'comment', {
            detail: countText(notes.reduce((sum, count) => sum + count, 0)),
          }),
          page('codebook', 'Codebook', 'tag', {
            // Its Notes can carry the shared codes, so without any of its own it isn't without codes.
            ...((codebook.codes.length > 0 || shared.codes.length === 0) && {
              detail: countText(codebook.codes.length),
            }),
            add: { label: 'New code…', command: 'view.open', arg: JSON.stringify(codebookView) },
          }),
          page('synthesis', 'Synthesis', 'edit'),
          await group('analyses', 'Quantitative Analyses', 'chart', ANALYSIS_AREA, analyses, [
            'New analysis',
            'analysis.new',
          ]),
        ],
      },
      await group('reports', 'Reports', 'report', REPORTS_AREA, reports, [
        'New report',
        'report.new',
      ]),
    ],
  }
}
