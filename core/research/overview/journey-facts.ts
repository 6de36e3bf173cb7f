/*
 * Counts what there is to work with in a Session, a Study or the open Studies, and tells where a
 * Study stands on its way. `studyFacts` does the counting for one Study and serves both exports;
 * `findingFacts` is its part that also works alone, summed over Studies. `journey` first settles
 * which Study is meant, then joins its facts with its overview and a row for each Session. That
 * state is what the next step is worked out from.
 */
import { inOneForm, sameText } from '../../base/text'
import { readResearchQuestions } from '../../documents/plan/research-questions'
import type { Workspace } from '../../kernel/model/workspace'
import { readPass } from '../../kernel/parsed-files'
import { listAnalyses } from '../../quant/analyses/list-analyses'
import { datasetNames } from '../../quant/datasets/list-datasets'
import {
  type JourneyFront,
  type JourneySession,
  type JourneyState,
  NO_STUDY,
  type SkillFacts,
} from '../../records/model/journey'
import type { Study } from '../../records/model/records'
import { findStudy, listStudies } from '../../records/studies/list-studies'
import { listSessions, readSession } from '../../sessions/list-sessions'
import type { SessionRecord } from '../../sessions/model/session'
import { citedFindings } from '../insights/insight-file'
import { notesFileOf, notesInFile } from '../notes/notes-file'
import { readStudyNotes } from '../notes/study-notes'
import { summaryState } from '../summaries/session-summary'
import { studyFindings } from '../synthesis/finding-file'
import { studyOverview } from './study-overview'

/** What the skills have to work with, for a Session, a Study or all open Studies. */
export const skillFacts = (
  workspace: Workspace,
  { session, study }: { session?: string; study?: string } = {},
): Promise<SkillFacts> =>
  readPass(workspace, async () => {
    // A Session goes before a Study if both are given. A notes file that fails to read fails the
    // call here, while `journeySession` counts it as no Notes.
    if (session) {
      const { folder, hasTranscript } = await readSession(workspace, session)
      const notes = await notesInFile(workspace, notesFileOf(folder))
      return { session: { transcript: hasTranscript, notes: notes.length } }
    }
    if (study) return studyFacts(workspace, await findStudy(workspace, study))
    // Archived Studies are left out of the sums only; one that is asked for by `study` is still
    // counted. With no open Study both sums are 0.
    const open = (await listStudies(workspace)).filter(({ archived }) => !archived)
    const each = await Promise.all(open.map(({ path }) => findingFacts(workspace, path)))
    return {
      findings: each.reduce((sum, { findings }) => sum + findings, 0),
      unlinked: each.reduce((sum, { unlinked }) => sum + unlinked, 0),
    }
  })

async function findingFacts(workspace: Workspace, study: string) {
  // Citations are gathered from the whole Workspace, not per Study. With x and y in a Study and
  // only x cited, this gives 2 findings and 1 unlinked.
  const [findings, cited] = await Promise.all([
    studyFindings(workspace, study),
    citedFindings(workspace),
  ])
  return { findings: findings.length, unlinked: findings.filter(({ id }) => !cited.has(id)).length }
}

async function studyFacts(workspace: Workspace, { path }: Study): Promise<SkillFacts> {
  // The names must keep the order of the calls. Sessions are read apart from their Notes because
  // the rows of `readStudyNotes` don't carry `hasTranscript`.
  const [questions, noted, recorded, datasets, analyses, findings] = await Promise.all([
    readResearchQuestions(workspace, path),
    readStudyNotes(workspace, path),
    listSessions(workspace, path),
    datasetNames(workspace, path),
    listAnalyses(workspace, path),
    findingFacts(workspace, path),
  ])
  const unsummarised = await Promise.all(
    noted.sessions.map(async ({ session, notes }) => {
      // Without Notes there is nothing to sum up, so `summaryState` isn't even asked. A summary in
      // another state than 'none' doesn't make the Session due.
      const isDue =
        notes.length > 0 && (await summaryState(workspace, session.folder, notes)) === 'none'
      // A list of one or none, which `flat` below joins. A Session with an empty id goes by its
      // name.
      return isDue ? [session.id || session.name] : []
    }),
  )
  // The sum of Notes takes in Sessions and Documents; those on datasets and the unplaced ones of
  // Documents are not in it.
  return {
    questions: questions.length,
    transcripts: recorded.filter(({ hasTranscript }) => hasTranscript).length,
    notes: [...noted.sessions, ...noted.sources].reduce((sum, { notes }) => sum + notes.length, 0),
    unsummarised: unsummarised.flat(),
    ...findings,
    datasets: datasets.length,
    outputs: analyses.reduce((sum, { outputs }) => sum + outputs.length, 0),
  }
}

/**
 * The slash keeps `studies/a` from claiming what is in `studies/ab`. A Study's own path doesn't
 * lie in itself, so `journey` compares that separately.
 */
const lies = (path: string, study: Study): boolean =>
  inOneForm(path).startsWith(`${inOneForm(study.path)}/`)

/** Where the Study in front stands; without one, the newest. */
export const journey = (workspace: Workspace, front: JourneyFront = {}): Promise<JourneyState> =>
  readPass(workspace, async () => {
    const studies = await listStudies(workspace)
    // The reference may not be a Session at all: `nextStepLines` passes the same text as `session`
    // and as `ref`. A failed lookup then leaves it to `ref`.
    const inFront = front.session
      ? await readSession(workspace, front.session).catch(() => null)
      : null
    // The Study named outright goes first, then the one of the Session in front, then the loose
    // reference. With `||`, empty strings are passed over too.
    const ref = front.study || inFront?.study.path || front.ref || ''
    // Matches an id, the Study's path or a path somewhere inside it. Archived Studies can be found
    // this way.
    const found = studies.find(
      (study) => ref !== '' && (study.id === ref || sameText(study.path, ref) || lies(ref, study)),
    )
    // A reference that matches nothing ends up at the newest Study as well; `inFront` below is
    // then false.
    const study = found ?? newest(studies)
    if (!study) return NO_STUDY

    const { id, name, path } = study
    const [sessions, overview, facts] = await Promise.all([
      listSessions(workspace, path),
      studyOverview(workspace, path),
      studyFacts(workspace, study),
    ])
    // `inFront` holds if the Study was found through what is open, not through `front.study`. A
    // Session or dataset of another Study is dropped to null, so that the state doesn't mix two
    // Studies.
    return {
      study: { id, name, path },
      inFront: found !== undefined && !front.study,
      front: inFront && lies(inFront.folder, study) ? inFront.folder : null,
      dataset: front.dataset && lies(front.dataset, study) ? front.dataset : null,
      sessions: await Promise.all(sessions.map((session) => journeySession(workspace, session))),
      facts,
      synthesised: overview.synthesised,
      report: overview.report,
      analyses: overview.counts.analyses,
    }
  })

/** Archived Studies are only chosen outright. */
const newest = (studies: readonly Study[]): Study | undefined =>
  studies
    .filter(({ archived }) => !archived)
    .reduce<Study | undefined>(
      (best, study) => (best && (best.created ?? '') >= (study.created ?? '') ? best : study),
      undefined,
    )

async function journeySession(
  workspace: Workspace,
  session: SessionRecord,
): Promise<JourneySession> {
  const { id, duplicateOf, name, folder, recording, hasTranscript, transcription } = session
  // One broken file mustn't hide the way on from the whole Study.
  const notes = await notesInFile(workspace, notesFileOf(folder)).catch(() => [])
  // With neither transcript nor Notes the summary is 'none' without asking. If the notes file was
  // broken but there is a transcript, `summaryState` is asked with an empty list.
  return {
    id,
    duplicateOf,
    name,
    folder,
    recording: recording !== null,
    transcript: hasTranscript,
    transcribing: transcription.state === 'queued' || transcription.state === 'running',
    notes: notes.length,
    summary:
      hasTranscript || notes.length > 0 ? await summaryState(workspace, folder, notes) : 'none',
  }
}
