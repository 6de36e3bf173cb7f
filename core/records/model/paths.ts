import { escapeRegExp } from '../../base/text'

/** Where research records live in a Workspace. */

export const STUDIES = 'studies'
export const STUDY_FILE = 'study.yaml'
export const CODEBOOK_FILE = 'codebook/codebook.yaml'
/** Inside a Study folder: codes that only this Study uses. */
export const STUDY_CODEBOOK = 'codebook.yaml'
/** In a Session, Document or Dataset folder. */
export const NOTES_FILE = 'notes.yaml'
/** In a Session folder. */
export const SUMMARY_FILE = 'summary.md'
/** Inside a Study folder. */
export const FINDINGS_AREA = 'synthesis/findings'
export const SYNTHESIS_FILE = 'synthesis/summary.md'

export const INSIGHTS_AREA = 'insights'
export const BOARD_VIEWS_AREA = 'insights/views'

/**
 * A path form such as `insights/*.md`, each `*` standing for (part of)
 * one segment. No segment begins with a dot: an id typed into a path must not
 * lead out of its folder, and on sticks and in ZIP files macOS puts a `._ins-….md`
 * beside each record.
 */
export const pathForm = (form: string): RegExp =>
  new RegExp(`^(?!(?:[^]*/)?\\.)${escapeRegExp(form).replaceAll('\\*', '[^/]+')}$`)

export const STUDY_CODEBOOK_PATH = pathForm('studies/*/codebook.yaml')
export const DATASET_PATH = pathForm('studies/*/surveys/*')
export const ANALYSIS_PATH = pathForm('studies/*/analyses/*')
export const SUMMARY_PATH = pathForm('studies/*/sessions/*/summary.md')
export const FINDING_PATH = pathForm('studies/*/synthesis/findings/*.md')
export const SYNTHESIS_PATH = pathForm('studies/*/synthesis/summary.md')
/** What records are made of, such as a Session's recording; one that lies loose beside them isn't. */
export const RECORD_PART = /^(?:studies\/[^/]+\/(?!sessions\/[^/]+$)[^/]+|reports)\//
/** What the app makes of a table once it was imported, and what scripts write. */
export const OWN_TABLE =
  /^studies\/[^/]+\/(?:analyses\/|surveys\/[^/]+\/data\.csv$|sources\/[^/]+\/original\.|sessions\/[^/]+\/original-transcript\.)/
export const INSIGHT_PATH = pathForm('insights/*.md')
/** What makes each folder a record. */
export const RECORD_FILES = [
  `studies/*/${STUDY_FILE}`,
  'studies/*/sessions/*/session.yaml',
  'studies/*/sources/*/source.yaml',
  'studies/*/surveys/*/dataset.yaml',
  'studies/*/analyses/*/analysis.yaml',
  'studies/*/reports/*/report.md',
]
/** A saved Insight board view. */
export const VIEW_PATH = /^insights\/views\/[^/.][^/]*\.ya?ml$/
/** Notes files under another name too, such as a drive's conflict copy. */
export const NOTES_PATH = /^studies\/(?:[^/]+\/)+notes[^/]*\.ya?ml$/

/** The Study folder that a path lies in: its first two segments. */
export const studyOfPath = (path: string): string => path.split('/', 2).join('/')

/** The Study's folder that a path is or lies in; null elsewhere. */
export const studyOf = (path: string): string | null =>
  /^studies\/[^/]+(?=\/|$)/.exec(path)?.[0] ?? null
