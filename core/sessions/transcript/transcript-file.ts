/*
 * Turns transcripts into commented YAML and back, and reads, edits or replaces the one in a
 * Session's folder. Reading goes from readText through readYaml to parseTranscript, which skips
 * unusable parts; writing puts a header above what printTranscript gives. An edit reads, changes
 * and writes within one serially turn. A plain write takes no turn of its own, so a caller that
 * looks at the file first has to hold one around both steps.
 */
import { linesFor } from '../../base/text'
import { asMapping, readYaml } from '../../base/yaml'
import type { ReadOnlyWorkspace, Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { SessionError } from '../../records/model/errors'
import { type SessionRecord, sessionRef } from '../model/session'
import { TRANSCRIPT_FILE, type Transcript, type TranscriptSegment } from '../model/transcript'
import { printTranscript } from './transcript-yaml'

export const TIMED_HEADER = [
  '# Transcript of Session <ref>: times in seconds from the start of the recording.',
  '# Fix wording, speakers or times here or in the app; keep every segment’s start ≤ end.',
].join('\n')

export const UNTIMED_HEADER = [
  '# Transcript of Session <ref>, imported without times: `start` and `end` are line',
  '# positions (segment 3 runs from 3 to 4), not seconds. Fix wording or speakers here or in the app.',
].join('\n')

/** The text of a `transcript.yaml`; keys stand in the order of the record. */
export function formatTranscript(ref: string, transcript: Transcript): string {
  const header = transcript.timing === 'order' ? UNTIMED_HEADER : TIMED_HEADER
  // The replacement is a function because a plain string would have patterns such as $& expanded
  // if the ref contained them.
  return `${header.replace('<ref>', () => ref)}\n${printTranscript(transcript)}`
}

/**
 * The order here counts: parseTranscript fills its result in this order and printTranscript
 * follows the order of the object's keys, so an edited file comes out with these first, then
 * timing and speakerError.
 */
const HEAD_TEXTS = ['provider', 'language', 'created', 'edited'] as const

/** Takes what it can use and never fails; the validator tells what was wrong. */
export function parseTranscript(document: unknown): Transcript {
  const data = asMapping(document) ?? {}
  const transcript: Partial<Transcript> = {}
  for (const key of HEAD_TEXTS) if (typeof data[key] === 'string') transcript[key] = data[key]
  if (data.timing === 'order') transcript.timing = 'order'
  if (typeof data.speakerError === 'string') transcript.speakerError = data.speakerError
  // With flatMap, parseSegment can drop an item by returning an empty array.
  const segments = Array.isArray(data.segments) ? data.segments.flatMap(parseSegment) : []
  return { ...transcript, segments }
}

function parseSegment(item: unknown): TranscriptSegment[] {
  const { start, end, speaker, text } = asMapping(item) ?? {}
  // Times aren't converted: a quoted "2" as start costs the whole segment, whereas an unusable
  // speaker or text only falls back to null or ''.
  if (typeof start !== 'number' || typeof end !== 'number') return []
  return [
    {
      start,
      end,
      speaker: typeof speaker === 'string' ? speaker : null,
      text: typeof text === 'string' ? text : '',
    },
  ]
}

async function readText(
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<{ text: string; transcript: Transcript } | null> {
  const file = `${folder}/${TRANSCRIPT_FILE}`
  if (!(await workspace.exists(file))) return null
  const text = await workspace.readFile(file).catch(() => undefined)
  const document = text === undefined ? undefined : readYaml(text)
  // A failed read and unparsable text both arrive here as undefined. Any other document, even a
  // bare string, goes on to parseTranscript and may simply give no segments.
  if (text === undefined || document === undefined)
    throw new SessionError(
      `${file} is not valid YAML. Run \`quillmoor validate ${file}\` to see where.`,
    )
  return { text, transcript: parseTranscript(document) }
}

/** The transcript in a Session's folder, or null when it has none. */
export const readTranscript = async (
  workspace: ReadOnlyWorkspace,
  folder: string,
): Promise<Transcript | null> => (await readText(workspace, folder))?.transcript ?? null

/** Changes a transcript as it is on disk by now; gives null when there is none. */
export const changeTranscript = (
  workspace: Workspace,
  session: SessionRecord,
  change: (transcript: Transcript) => Transcript,
): Promise<Transcript | null> =>
  serially(workspace, async () => {
    const { folder } = session
    // Read inside the turn: taken earlier, the text could lack an edit that the turn before was
    // still saving.
    const old = await readText(workspace, folder)
    if (!old) return null
    const changed = change(old.transcript)
    const text = linesFor(old.text, formatTranscript(sessionRef(session), changed))
    await workspace.writeFile(`${folder}/${TRANSCRIPT_FILE}`, text, { over: old.text })
    return changed
  })

/** `ref` is what the file's first line calls the Session. */
export const writeTranscript = (
  workspace: Workspace,
  folder: string,
  ref: string,
  transcript: Transcript,
): Promise<void> =>
  workspace.writeFile(`${folder}/${TRANSCRIPT_FILE}`, formatTranscript(ref, transcript))
