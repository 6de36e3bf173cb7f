/*
 * Resolves an ID or a path to a view by asking a list of finders in turn until one answers. A
 * finder returns null when the target isn't its kind, and throws when it is but can't be opened,
 * which ends the search. Notes, Findings and quantitative results go through the Workspace's
 * evidence resolver; the rest are looked up in lists and folders. The time asked for travels with
 * the target, and finders for views without a timeline pass it to `untimed`, which refuses it.
 */
import { basename } from '../../base/text'
import { clock } from '../../base/time'
import { readSource } from '../../documents/sources/list-sources'
import { NavigationError } from '../../kernel/model/errors'
import {
  type EvidenceRef,
  quantResultRef,
  sourceNoteRef,
  transcriptNoteRef,
} from '../../kernel/model/evidence'
import type { View, ViewPlace, ViewTarget } from '../../kernel/model/navigation'
import type { Workspace } from '../../kernel/model/workspace'
import { listAnalyses } from '../../quant/analyses/list-analyses'
import { datasetName } from '../../quant/datasets/dataset-record'
import { datasetNames } from '../../quant/datasets/list-datasets'
import { ANALYSIS_ID, RESULT_ID, SCRIPT_FILE } from '../../quant/model/analysis-records'
import { DATASET_ID } from '../../quant/model/dataset-records'
import { CODEBOOK_VIEW } from '../../records/model/codebook-view'
import { SessionError, SourceError } from '../../records/model/errors'
import type { ResearchResolution } from '../../records/model/evidence-records'
import { FINDING_ID, NOTE_ID } from '../../records/model/ids'
import {
  ANALYSIS_PATH,
  CODEBOOK_FILE,
  DATASET_PATH,
  FINDING_PATH,
  STUDY_CODEBOOK_PATH,
  STUDY_FILE,
  SYNTHESIS_FILE,
} from '../../records/model/paths'
import { studyRef } from '../../records/model/records'
import { listStudies } from '../../records/studies/list-studies'
import { readSession } from '../../sessions/list-sessions'
import { lengthForMoment } from '../../sessions/media/recording-length'
import { SESSION_FILE, sessionView } from '../../sessions/model/session'
import { findNote } from '../notes/note-lookup'

/** What somebody asked to open, and from which second on. */
interface Asked {
  target: string
  /**
   * Undefined means that no seek was asked for. Zero is a real moment, so tests compare with
   * undefined instead of relying on truthiness.
   */
  time: number | undefined
}

type Finder = (workspace: Workspace, asked: Asked) => Promise<ViewTarget | null>

/** Most views have no timeline to seek in. */
function untimed(view: View, { target, time }: Asked, at?: ViewPlace): ViewTarget {
  // Only a time that was asked for is refused. A place in `at` comes from the evidence and passes,
  // even though it may carry a time of 0.
  if (time !== undefined)
    throw new NavigationError(
      `${target} has no timeline; seek works on Sessions and transcript Notes.`,
    )
  return at ? { view, at } : { view }
}

/** The view that a piece of evidence opens, and the place in it. */
async function openEvidence(
  workspace: Workspace,
  target: string,
  ref: EvidenceRef,
): Promise<ViewTarget> {
  const [resolution] = (await workspace.resolveEvidence([ref])) as ResearchResolution[]
  // The reason loses its own full stop because the message adds one: `Can't open note-…: Note
  // deleted.`
  if (resolution?.status !== 'available')
    throw new NavigationError(
      `Can't open ${target}: ${resolution?.reason.replace(/\.$/, '') ?? 'it is gone'}.`,
    )
  return resolution.open
}

const note: Finder = async (workspace, { target, time }) => {
  if (!NOTE_ID.test(target)) return null
  // A Note that isn't found counts as not on a Document; it goes on as a transcript Note, and
  // openEvidence then reports why it can't be opened.
  const isOnDocument = (await findNote(workspace, target))?.note.anchor.kind === 'source'
  if (isOnDocument && time !== undefined)
    throw new NavigationError(`${target} is a note on a Document: it has no timeline.`)
  const ref = isOnDocument ? sourceNoteRef(target) : transcriptNoteRef(target)
  const { view, at } = await openEvidence(workspace, target, ref)
  // The asked time wins over the Note's own, and 0 is the last resort: a Note at 12 seconds opened
  // at 90 gives 90. The Note stays named in the place either way.
  return { view, at: { time: time ?? at?.time ?? 0, note: target } }
}

const finding: Finder = async (workspace, asked) => {
  const { target } = asked
  if (!FINDING_ID.test(target) && !FINDING_PATH.test(target)) return null
  // One step for both forms: an ID has no folder or extension to lose, and a path is cut down to
  // the ID in its file name.
  const id = basename(target).replace(/\.md$/, '')
  const { view, at } = await openEvidence(workspace, target, { type: 'study-finding', v: 1, id })
  return untimed(view, asked, at)
}

const quantResult: Finder = async (workspace, asked) => {
  const { target: id } = asked
  if (!RESULT_ID.test(id)) return null
  const { view, at } = await openEvidence(workspace, id, quantResultRef(id))
  return untimed(view, asked, at)
}

/** The first of all Studies' Analyses or Datasets that has an id. */
async function folderOf(
  workspace: Workspace,
  id: string,
  kind: 'Analysis' | 'Dataset',
): Promise<string> {
  const list = kind === 'Analysis' ? listAnalyses : datasetNames
  for (const study of await listStudies(workspace)) {
    const found = (await list(workspace, study.path)).find((each) => each.id === id)
    if (found) return found.folder
  }
  // An ID of the right form that no Study holds is an error instead of null, so the later finders
  // are not asked.
  throw new NavigationError(`No ${kind} has the ID ${id}.`)
}

const analysis: Finder = async (workspace, asked) => {
  // `studies/a/analyses/churn/analysis.R` becomes `studies/a/analyses/churn`. Other targets pass
  // unchanged and must satisfy the folder pattern next.
  const folder = ANALYSIS_ID.test(asked.target)
    ? await folderOf(workspace, asked.target, 'Analysis')
    : asked.target.replace(/\/analysis\.(?:R|yaml)$/, '')
  if (!ANALYSIS_PATH.test(folder)) return null
  // The view needs the script: a folder with only `analysis.yaml` gives null and leaves the target
  // to the finders after this one.
  if (!(await workspace.exists(`${folder}/${SCRIPT_FILE}`))) return null
  return untimed({ id: 'research.analysis', ref: folder, title: basename(folder) }, asked)
}

const dataset: Finder = async (workspace, asked) => {
  const folder = DATASET_ID.test(asked.target)
    ? await folderOf(workspace, asked.target, 'Dataset')
    : asked.target.replace(/\/(?:dataset|schema)\.yaml$/, '')
  // The pattern comes first, so that a folder which merely exists isn't taken for a Dataset.
  if (!DATASET_PATH.test(folder) || !(await workspace.exists(folder))) return null
  const { name } = await datasetName(workspace, folder)
  return untimed({ id: 'research.dataset', ref: folder, title: name }, asked)
}

/** Null for the kind of failure that only says "no such record". */
const unless = <T>(
  reading: Promise<T>,
  Failure: typeof SessionError | typeof SourceError,
): Promise<T | null> =>
  reading.catch((problem: unknown) => {
    if (problem instanceof Failure) return null
    throw problem
  })

/**
 * There is no pattern to test here: reading is the test, and a SourceError means that the target
 * is something else. Any other failure is passed on.
 */
const source: Finder = async (workspace, asked) => {
  const found = await unless(readSource(workspace, asked.target), SourceError)
  if (!found) return null
  // A Document without an id is referred to by its folder.
  const view = { id: 'research.source', ref: found.id || found.folder, title: found.title }
  return untimed(view, asked)
}

const session: Finder = async (workspace, { target, time }) => {
  // The extra 1 takes off the slash too: `studies/a/sessions/s01/session.yaml` becomes
  // `studies/a/sessions/s01`.
  const ref = target.endsWith(`/${SESSION_FILE}`)
    ? target.slice(0, -SESSION_FILE.length - 1)
    : target
  const found = await unless(readSession(workspace, ref), SessionError)
  if (!found) return null
  const view = sessionView(found)
  if (time === undefined) return { view }
  const duration = await lengthForMoment(found.recording, time)
  // An unknown length lets any time through. With a length of 600 seconds, 600 is accepted and 601
  // refused.
  if (duration && time > duration)
    throw new NavigationError(`${found.name} is only ${clock(duration)} long.`)
  return { view, at: { time } }
}

const codebook: Finder = async (_workspace, asked) => {
  const { target } = asked
  // Decided by the target alone, without looking whether the file exists. A Study's own codebook
  // path leads to the same view as the shared one.
  const isCodebook =
    target === CODEBOOK_VIEW.ref || target === CODEBOOK_FILE || STUDY_CODEBOOK_PATH.test(target)
  return isCodebook ? untimed({ ...CODEBOOK_VIEW }, asked) : null
}

const study: Finder = async (workspace, asked) => {
  const { target } = asked
  for (const each of await listStudies(workspace)) {
    const { id, path, name } = each
    const ref = studyRef(each)
    // The id is tested for being there first, as a Study without one can be matched only by its
    // path or its file.
    if ((id && target === id) || target === path || target === `${path}/${STUDY_FILE}`)
      return untimed({ id: 'research.study', ref, title: name }, asked)
    if (target === `${path}/synthesis` || target === `${path}/${SYNTHESIS_FILE}`)
      return untimed({ id: 'research.synthesis', ref, title: `${name} · Synthesis` }, asked)
  }
  return null
}

/**
 * The order is the precedence, since the first view found is returned. The first three turn away
 * foreign targets by pattern alone, before anything is read.
 */
const FINDERS = [note, finding, quantResult, analysis, dataset, source, session, codebook, study]

/** The view for an ID or a Workspace path; null for what only the text editor can show. */
export async function locateRecord(
  workspace: Workspace,
  target: string,
  time?: number,
): Promise<ViewTarget | null> {
  for (const find of FINDERS) {
    const found = await find(workspace, { target, time })
    if (found) return found
  }
  return null
}
