/*
 * Fills a new Workspace from the texts in content and the recordings in a folder of clips. Each
 * step needs ids from earlier ones: codes and Sessions come first, Notes use both, Findings cite
 * Notes, and the Insight and the report build on Findings. The content refers to records by their
 * place in a list, so the order of creation decides what cites what. The history is removed at the
 * end.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { now } from '../../core/base/time'
import { importSource } from '../../core/documents/sources/import-source'
import { writeInside } from '../../core/kernel/inside'
import { transcriptNoteRef } from '../../core/kernel/model/evidence'
import type { Workspace } from '../../core/kernel/model/workspace'
import { MANIFEST } from '../../core/kernel/workspace-path'
import type { Note, Study } from '../../core/records/model/records'
import { createStudy } from '../../core/records/studies/study-commands'
import { createCode } from '../../core/research/codebook/code-commands'
import { promoteFinding } from '../../core/research/insights/insight-commands'
import { createNote } from '../../core/research/notes/note-commands'
import { createFinding, writeKeyTakeaway } from '../../core/research/synthesis/finding-commands'
import { importSession } from '../../core/sessions/import/import-recording'
import type { TranscriptSegment } from '../../core/sessions/model/transcript'
import { setSessionAttributes } from '../../core/sessions/session-details'
import { writeTranscript } from '../../core/sessions/transcript/transcript-file'
import { readFile } from '../../core/system/read-file'
import {
  CODES,
  FINDINGS,
  INSIGHT,
  INTERVIEWS,
  type Interview,
  KEY_TAKEAWAY,
  NOTES,
  PLAN,
  README,
  SAMPLE_STUDY,
  TICKETS,
} from './content'
import { report } from './report'

/** One of the recordings that come with the app. */
interface Clip {
  /** Its file's name without the extension. */
  slug: string
  segments: TranscriptSegment[]
}

/**
 * What addNotes needs of an imported interview. The segments already carry the role as speaker,
 * and their times become the anchors of Notes.
 */
interface SampleSession {
  id: string
  role: string
  segments: TranscriptSegment[]
}

/** Fills an empty Workspace with the sample, by the ways researchers fill theirs. */
export async function buildSample(workspace: Workspace, clips: string): Promise<Study> {
  // Clips are matched with INTERVIEWS by place, so sessions.json must list them in the same order
  // and hold at least as many. It is read before anything is written, so a missing file fails with
  // the Workspace still untouched.
  const recordings = JSON.parse(await readFile(join(clips, 'sessions.json'), 'utf8')) as Clip[]
  await markAsSample(workspace)
  await workspace.writeFile('README.md', README)
  const study = await createStudy(workspace, SAMPLE_STUDY)
  await workspace.writeFile(`${study.path}/plan/plan.md`, PLAN)

  // From a key of the content, such as sso, to the id its new code was given.
  const codes = new Map<string, string>()
  for (const [key, code] of Object.entries(CODES))
    codes.set(key, (await createCode(workspace, { ...code, study: study.path })).id)

  const sessions: SampleSession[] = []
  // One after another, so that the place in sessions is the place in INTERVIEWS, which NOTES
  // counts by.
  for (const [index, interview] of INTERVIEWS.entries())
    sessions.push(await addInterview(workspace, study, interview, clips, recordings[index]!))

  const notes = await addNotes(workspace, sessions, codes)
  await addTickets(workspace, study, clips, codes)
  const findings = []
  for (const { tag, supports, contradicts, ...finding } of FINDINGS) {
    const cited = (places: number[], role: 'supports' | 'contradicts') =>
      places.map((place) => ({ ref: transcriptNoteRef(notes[place]!.id), role }))
    // The first Finding supports with [0, 3] and contradicts with [6], so its evidence is Notes 0
    // and 3 as support, then Note 6 against it.
    const evidence = [...cited(supports, 'supports'), ...cited(contradicts, 'contradicts')]
    findings.push(await createFinding(workspace, study.path, { ...finding, tags: [tag], evidence }))
  }
  await writeKeyTakeaway(workspace, study.path, KEY_TAKEAWAY)
  // The content's tags are a readonly tuple, and the spread makes a plain array of them.
  await promoteFinding(workspace, findings[0]!.id, { ...INSIGHT, tags: [...INSIGHT.tags] })
  await workspace.writeFile(`${study.path}/reports/readout/report.md`, report(findings, notes))

  // Somebody who looks around has done none of this.
  const history = await workspace.history.dir()
  // Stays after the last write, so that no step above can leave an entry behind.
  if (history) await rm(history, { recursive: true, force: true })
  return study
}

/** Past History: it says what the folder is, not what anybody did in it. */
async function markAsSample(workspace: Workspace): Promise<void> {
  // The other fields of the manifest are read and written back as they are; only sample is set.
  const manifest = JSON.parse(await workspace.readFile(MANIFEST))
  await writeInside(
    workspace.root,
    MANIFEST,
    `${JSON.stringify({ ...manifest, sample: true }, null, 2)}\n`,
  )
}

async function addInterview(
  workspace: Workspace,
  study: Study,
  { name, attributes }: Interview,
  clips: string,
  { slug, segments }: Clip,
): Promise<SampleSession> {
  // The transcript comes with the clip and is written below, so none is asked for here.
  const { id, folder } = await importSession(workspace, {
    study: study.path,
    source: join(clips, `${slug}.mp4`),
    mode: 'copy',
    name,
    transcribe: false,
  })
  await setSessionAttributes(workspace, id, attributes)
  const { role } = attributes
  // A clip calls its interviewee Participant; here that turns into the role, such as Office
  // manager, and other speakers keep their names. Notes get the same role as speaker, so the two
  // agree.
  const named = segments.map((segment) => ({
    ...segment,
    speaker: segment.speaker === 'Participant' ? role : segment.speaker,
  }))
  const transcript = { provider: 'sample', language: 'en', created: now(), segments: named }
  await writeTranscript(workspace, folder, id, transcript)
  return { id, role, segments: named }
}

/**
 * These Notes hang on the imported source instead of a Session. They aren't handed back, because
 * the places in FINDINGS count the interview Notes alone.
 */
async function addTickets(
  workspace: Workspace,
  study: Study,
  clips: string,
  codes: Map<string, string>,
): Promise<void> {
  const { title, file, date, notes } = TICKETS
  const { id } = await importSource(workspace, {
    study: study.path,
    source: join(clips, file),
    title,
    kind: 'support-tickets',
    date,
  })
  // Each finds its passage by the quote.
  const anchor = { kind: 'source', source: id, start: 0, end: 0 } as const
  for (const note of notes)
    await createNote(workspace, id, { ...note, anchor, tags: tagIds(note.tags, codes) })
}

/**
 * A tag that is no key of CODES passes unchanged: ['sso', 'code-sentiment-pain-point'] becomes the
 * new code's id followed by code-sentiment-pain-point.
 */
const tagIds = (tags: readonly string[], codes: Map<string, string>): string[] =>
  tags.map((tag) => codes.get(tag) ?? tag)

/**
 * Gives the Notes in the order of NOTES, which the Findings and the report count on. Creating them
 * side by side, with a push as each is done, could mix that order.
 */
async function addNotes(
  workspace: Workspace,
  sessions: SampleSession[],
  codes: Map<string, string>,
): Promise<Note[]> {
  const notes: Note[] = []
  for (const { interview, segment, quote, text, tags } of NOTES) {
    const { id, role, segments } = sessions[interview]!
    // The anchor spans the whole line, not just the quote: interview 0 with segment 3 takes the
    // times of the fourth line of the first interview.
    const { start, end } = segments[segment]!
    notes.push(
      await createNote(workspace, id, {
        anchor: { kind: 'transcript', start, end },
        speaker: role,
        quote,
        text,
        tags: tagIds(tags, codes),
      }),
    )
  }
  return notes
}
