/*
 * Turns a Document whose original file is a transcript into a Session, or tells why it can't.
 * Checking and converting share `transcriptOf`, whose refusals are `SourceError`s: the check
 * returns their message as its reason, while the conversion lets them through. Converting reads
 * the transcript first, then queues the writing: the Session comes first, then its Notes, then the
 * Document is removed, and citations are changed last.
 */
import { ReadableError } from '../../base/errors'
import type { Workspace } from '../../kernel/model/workspace'
import { serially, untilWritten } from '../../kernel/serially'
import { looksLikeTranscript } from '../../reading/sorting/looks-like-transcript'
import { readTranscriptFile } from '../../reading/transcripts/read-transcript-file'
import { SourceError } from '../../records/model/errors'
import { INSIGHTS_AREA, NOTES_FILE } from '../../records/model/paths'
import { findStudy } from '../../records/studies/list-studies'
import { writeTranscriptSession } from '../../sessions/import/import-transcript'
import { type ParsedTranscript, transcriptFormatOf } from '../../sessions/model/transcript'
import { readFile } from '../../system/read-file'
import type { ConvertedSource } from '../model/commands'
import type { SourceRecord, SourceTranscriptCheck } from '../model/source'
import { readSource, readSourceMarkdown } from './list-sources'
import { type MovedNotes, movedNotes } from './move-notes'
import { reciteNotes } from './recite-notes'

/** These are no transcript at all unless their reader says so. */
const JUDGED_BY_READER = ['csv', 'xlsx', 'vtt', 'srt']

interface SourceTranscript {
  transcript: ParsedTranscript
  /** The original file. */
  file: string
  name: string
}

async function transcriptOf(
  workspace: Workspace,
  { original, folder }: SourceRecord,
): Promise<SourceTranscript> {
  // The order of the tests decides which reason is given: a missing file comes before a wrong
  // format, and both before any reading.
  if (!original || original.missing)
    throw new SourceError('Its original file is missing, so there is no transcript to read.')
  const format = transcriptFormatOf(original.path)
  if (!format)
    throw new SourceError(
      `${original.name} is not a format Sessions read (VTT, SRT, TXT, Markdown, DOCX, CSV or Excel).`,
    )
  // The format is tested first, so `source.md` isn't even read for the formats in the list.
  if (
    !JUDGED_BY_READER.includes(format) &&
    !looksLikeTranscript(await readSourceMarkdown(workspace, folder))
  )
    throw new SourceError(
      'Its lines don’t start with times or speakers, so it doesn’t read as a transcript.',
    )
  const file = await workspace.absolutePath(original.path)
  try {
    return { transcript: await readTranscriptFile(file), file, name: original.name }
  } catch (problem) {
    // A file its reader can't make sense of is a reason to refuse, like those above. Other errors
    // stay as they are, so the check doesn't pass them off as an answer.
    throw problem instanceof ReadableError ? new SourceError(problem.message) : problem
  }
}

/** Whether a Document holds a transcript, and so could be a Session. */
export async function checkSourceTranscript(
  workspace: Workspace,
  ref: string,
): Promise<SourceTranscriptCheck> {
  // Outside the `try`: a Document that can't be read makes the check fail instead of giving "not
  // convertible".
  const source = await readSource(workspace, ref)
  try {
    const { segments, timed } = (await transcriptOf(workspace, source)).transcript
    // Lines without a speaker drop out here, and the `Set` keeps the order of first appearance:
    // Ana, Bo, Ana gives Ana, Bo.
    const speakers = segments.flatMap(({ speaker }) => speaker ?? [])
    return {
      convertible: true,
      segments: segments.length,
      speakers: [...new Set(speakers)],
      timed,
    }
  } catch (problem) {
    if (problem instanceof SourceError) return { convertible: false, reason: problem.message }
    throw problem
  }
}

/** Makes a Session of a Document; its Notes and whatever cites them follow. */
export async function convertSourceToSession(
  workspace: Workspace,
  ref: string,
): Promise<ConvertedSource> {
  const source = await readSource(workspace, ref)
  const original = await transcriptOf(workspace, source)
  // A refusal has been thrown by now, before anything is written. Only the part that writes waits
  // its turn.
  return serially(workspace, () => convert(workspace, source.folder, original))
}

async function convert(
  workspace: Workspace,
  folder: string,
  { transcript, file, name }: SourceTranscript,
): Promise<ConvertedSource> {
  // Somebody may have pressed the button twice.
  const source = await readSource(workspace, folder)
  const study = await findStudy(workspace, source.study.path)
  // The bytes are read while the Document's folder still exists, as it is removed below.
  const session = await writeTranscriptSession(workspace, study, {
    transcript,
    bytes: await readFile(file),
    original: name,
    name: source.title,
    date: source.date,
  })
  // Each run of `moveNotes` reads the Notes anew, so it can be repeated when they changed in
  // between.
  const notes = await untilWritten(workspace, () =>
    moveNotes(workspace, source, session.folder, transcript),
  )
  // With every version: undoing must bring back the original, whatever its type or size.
  await workspace.remove(source.folder, { keep: true })
  // Without moved Notes there are no ids to look for, so the citations are left alone.
  if (notes) await reciteNotes(workspace, [`${study.path}/synthesis`, INSIGHTS_AREA], notes.ids)
  return { session, moved: notes?.moved ?? 0, unplaced: notes?.unplaced ?? [] }
}

/** Fails with an `OvertakenError` when an agent adds a Note meanwhile: the Document's folder goes next. */
async function moveNotes(
  workspace: Workspace,
  { folder }: SourceRecord,
  session: string,
  { segments }: ParsedTranscript,
): Promise<MovedNotes | null> {
  const file = `${folder}/${NOTES_FILE}`
  if (!(await workspace.exists(file))) return null
  const text = await workspace.readFile(file)
  const markdown = await readSourceMarkdown(workspace, folder)
  const moved = movedNotes({ file, text }, markdown, segments)
  // Written to the Session before the old file goes, so the Notes exist in at least one place if a
  // step fails.
  if (moved) await workspace.writeFile(`${session}/${NOTES_FILE}`, moved.text)
  // `over` names the text that was moved: Notes changed since then must not be removed unseen.
  if (moved) await workspace.remove(file, { over: text, keep: true })
  return moved
}
