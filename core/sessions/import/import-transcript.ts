/*
 * Reads text transcripts, describes them before an import and makes sessions of them. Previewing
 * and importing both go through `readTranscriptSource`, which yields the parsed segments together
 * with the raw bytes. `importTranscript` passes these to `writeTranscriptSession`, which stores
 * the original file, the transcript and then the session file in a new folder. A source that is to
 * be moved is taken away only after all of that has succeeded.
 */
import { basename, extensionOf, withoutExtension } from '../../base/text'
import { now } from '../../base/time'
import { insideWorkspace, refuseLinkOut, takeOriginal } from '../../kernel/import-source'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { readTranscriptFile } from '../../reading/transcripts/read-transcript-file'
import { SessionError } from '../../records/model/errors'
import type { Study } from '../../records/model/records'
import { abandonImport, newImportFolder } from '../../records/studies/import-folder'
import { fileState } from '../../system/file-state'
import { readFile } from '../../system/read-file'
import { nextSessionId, readSession } from '../list-sessions'
import { isDiskFull, outOfDisk } from '../model/disk-full'
import type { ImportInput, RecordingProbe } from '../model/import'
import { SESSION_FILE, SESSIONS, type SessionRecord } from '../model/session'
import { type ParsedTranscript, TRANSCRIPT_FILE, TranscriptFormatError } from '../model/transcript'
import { newSessionFile } from '../session-file'
import { writeTranscript } from '../transcript/transcript-file'

/** A text transcript with its file's bytes. */
export async function readTranscriptSource(
  file: string,
): Promise<{ transcript: ParsedTranscript; bytes: Uint8Array }> {
  await refuseLinkOut(file)
  try {
    // The bytes are read besides the parsed form because the session keeps the file unchanged and
    // the preview shows its size.
    return { transcript: await readTranscriptFile(file), bytes: await readFile(file) }
  } catch (problem) {
    // A file that can't be parsed or found is reported as a `SessionError`; other problems pass
    // through as they are.
    if (problem instanceof TranscriptFormatError) throw new SessionError(problem.message)
    if ((problem as NodeJS.ErrnoException).code === 'ENOENT')
      throw new SessionError(`Transcript not found: ${file}`)
    throw problem
  }
}

/** What is shown of a transcript before it is imported. */
export async function probeTranscript(path: string): Promise<RecordingProbe> {
  const { transcript, bytes } = await readTranscriptSource(path)
  const { format, timed, segments } = transcript
  // Segments without a speaker are left out here, and the `Set` below drops repeats in order of
  // first appearance: Bo, null, Ana, Bo gives Bo and Ana, with `lines` still 4.
  const speakers = segments.flatMap(({ speaker }) => (speaker ? [speaker] : []))
  // The duration is the end of the last segment, and null if the transcript is untimed or has no
  // segments.
  return {
    path,
    name: basename(path),
    size: bytes.length,
    kind: 'transcript',
    duration: timed ? (segments.at(-1)?.end ?? null) : null,
    audio: false,
    transcript: { format, lines: segments.length, speakers: [...new Set(speakers)], timed },
  }
}

export async function importTranscript(
  workspace: Workspace,
  study: Study,
  { source, name, stakeholder, move }: ImportInput,
): Promise<SessionRecord> {
  // Called only for its refusal of a source outside the Workspace, before anything is written.
  if (move) insideWorkspace(workspace, source)
  const original = basename(source)
  // Asked for before the content is read, so that it doesn't describe a later state of the file
  // than the one imported.
  const read = fileState(source)
  const session = await writeTranscriptSession(workspace, study, {
    ...(await readTranscriptSource(source)),
    original,
    name: name?.trim() || withoutExtension(original),
    stakeholder,
  })
  // Comes last, so a failed import leaves the source where it was.
  if (move) await takeOriginal(workspace, source, read)
  return session
}

export interface TranscriptSession {
  transcript: ParsedTranscript
  /** Of the file it was read from, which the Session keeps. */
  bytes: Uint8Array
  /** That file's name. */
  original: string
  /**
   * Used as given: trimming and falling back to the file name are up to the caller.
   */
  name: string
  stakeholder?: boolean
  /** The day it took place, where that is known. */
  date?: string | null
}

/** Makes a Session of a transcript that was read already. */
export async function writeTranscriptSession(
  workspace: Workspace,
  study: Study,
  { transcript, bytes, original, name, stakeholder, date }: TranscriptSession,
): Promise<SessionRecord> {
  const { format, timed, segments, link } = transcript
  const folder = await serially(workspace, () => newImportFolder(workspace, study, SESSIONS, name))
  // A source without an extension gets one from its format, so `Ana` read as srt is kept as
  // `original-transcript.srt`.
  const file = `original-transcript${extensionOf(original) || `.${format}`}`
  try {
    await workspace.writeFile(`${folder}/${file}`, bytes)
    // The id is taken and stored in one turn, so that no other import can get the same one in
    // between.
    await serially(workspace, async () => {
      const id = await nextSessionId(workspace)
      // Untimed transcripts are marked `timing: 'order'`; for timed ones the field is left out.
      await writeTranscript(workspace, folder, id, {
        provider: `import:${format}`,
        created: now(),
        ...(timed ? {} : { timing: 'order' as const }),
        segments,
      })
      const meta = newSessionFile({
        id,
        name,
        kind: stakeholder ? 'stakeholder' : undefined,
        transcript: { file, original, format, ...(link ? { link } : {}) },
        imported: now(),
        date: date ?? undefined,
      })
      // Written last, when the files it describes are in place.
      await workspace.writeFile(`${folder}/${SESSION_FILE}`, meta)
    })
  } catch (problem) {
    // Names all three files, however far the import got.
    await abandonImport(workspace, folder, [file, TRANSCRIPT_FILE, SESSION_FILE])
    throw isDiskFull(problem) ? outOfDisk(undefined, problem) : problem
  }
  return readSession(workspace, folder)
}
