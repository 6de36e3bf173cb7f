import { basename } from '../../base/text'
import { now } from '../../base/time'
import type { JobContext } from '../../kernel/model/jobs'
import { isActive } from '../../kernel/model/jobs'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { SessionError } from '../../records/model/errors'
import { readSession } from '../list-sessions'
import type { TranscriptionEngine } from '../model/commands'
import { TranscriptionError } from '../model/errors'
import { type RecordingState, SESSION_FILE, type SessionRecord, sessionRef } from '../model/session'
import { TRANSCRIPT_FILE, type Transcript } from '../model/transcript'
import { missingText } from '../recording/recording-state'
import { changeTranscript, writeTranscript } from '../transcript/transcript-file'
import { checkSegments } from './check-segments'
import { type RecordingToHear, withRecording } from './prepare-recording'
import {
  type Labeller,
  TRANSCRIPTION_SERVICE,
  type TranscriptionProvider,
} from './transcription-service'
import { type HeardSession, type JobTable, lastJob, noteJob } from './transcription-status'

const providerOf = (workspace: Workspace): TranscriptionProvider | null =>
  (workspace.service(TRANSCRIPTION_SERVICE) as TranscriptionProvider | undefined) ?? null

/** Where transcription runs, and what its first run downloads; null when there is none. */
export async function transcriptionEngine(
  workspace: Workspace,
): Promise<TranscriptionEngine | null> {
  const provider = providerOf(workspace)
  if (!provider) return null
  const { label, locality } = provider
  return { label, locality, downloadBytes: (await provider.setup?.())?.downloadBytes ?? null }
}

export async function transcribeSession(workspace: Workspace, ref: string): Promise<string> {
  const session = await readSession(workspace, ref)
  const toHear = hearing(session, 'to transcribe')
  return startTranscription(workspace, toHear, await versionOf(workspace, session))
}

export async function addSpeakers(workspace: Workspace, ref: string): Promise<string> {
  const session = await readSession(workspace, ref)
  const toHear = hearing(session, 'to tell the speakers apart in')
  if (!session.hasTranscript)
    throw new SessionError(`${session.name} has no transcript yet. Transcribe it first.`)
  return startAddingSpeakers(workspace, toHear)
}

/** Of the Session's transcript; null without one. */
const versionOf = (workspace: Workspace, { folder }: SessionRecord): Promise<string | null> =>
  workspace.history.hashOf(`${folder}/${TRANSCRIPT_FILE}`)

interface SessionToHear extends RecordingToHear, HeardSession {
  folder: string
}

function hearing(session: SessionRecord, purpose: string): SessionToHear {
  const { name, folder, recording, imported } = session
  if (!recording) throw new SessionError(`${name} has no recording ${purpose}.`)
  if (recording.missing) throw new SessionError(missingText(name, recording))
  const { absolutePath, speakers } = recording satisfies RecordingState
  return { ref: sessionRef(session), name, folder, imported, recording: absolutePath, speakers }
}

/**
 * The Session as it is once its recording was heard, which takes long enough to
 * rename its folder or its Study's. Null when it was taken away: its id may be
 * another's by now.
 */
async function afterHearing(
  workspace: Workspace,
  { ref, folder, imported }: SessionToHear,
): Promise<SessionRecord | null> {
  for (const place of [ref, folder]) {
    const found = await readSession(workspace, place).catch(() => null)
    if (!found) continue
    // Somebody may be writing in its file just now; where that is gone, only others' Notes are left.
    const isBroken = () => workspace.exists(`${found.folder}/${SESSION_FILE}`)
    if (found.imported === imported || (found.imported === undefined && (await isBroken())))
      return found
  }
  return null
}

/**
 * Whether the Session was undone or deleted since then, and not only missed for a moment, as while a
 * drive replaces its file.
 */
async function wasTakenBack(
  workspace: Workspace,
  session: SessionToHear,
  since: number,
): Promise<boolean> {
  if (await afterHearing(workspace, session)) return false
  const lately = await workspace.history.lately(since)
  return [...lately].some(([path, versions]) => {
    const last = versions.at(-1)
    return basename(path) === SESSION_FILE && last?.isWritten && last.hash === null
  })
}

/** Gives the Session's job of a kind, starting one unless it is under way. */
function jobOnce(
  workspace: Workspace,
  kind: keyof JobTable,
  session: SessionToHear,
  title: string,
  work: (context: JobContext) => Promise<void>,
): string {
  const last = lastJob(workspace, kind, session)
  if (last && isActive(last)) return last.id
  const since = Date.now()
  // Whoever undoes the import of a wrong recording wants nothing of what is said in it.
  const endIfTakenBack = async () => {
    if (await wasTakenBack(workspace, session, since)) workspace.jobs.cancel(id)
  }
  const spec = { kind: 'research.transcribe', title, subject: session.ref }
  const { id, result } = workspace.jobs.start(spec, async (context) => {
    try {
      await work(context)
    } catch (problem) {
      await endIfTakenBack()
      throw problem
    }
  })
  const stop = workspace.onChange((batch) => {
    if (batch.some((change) => change.kind === 'removed')) endIfTakenBack().catch(() => undefined)
  })
  result.finally(stop).catch(() => undefined)
  noteJob(workspace, kind, session, id)
  return id
}

const logProvider = (
  { log }: JobContext,
  { label, locality }: TranscriptionProvider,
  { speakers }: SessionToHear,
  only = '',
): void => {
  log(`Provider: ${label} (${locality})${only}`)
  if (speakers) log(`Speakers: ${speakers}`)
}

/** `replaced` is the version of the transcript that somebody wants another of. */
const startTranscription = (
  workspace: Workspace,
  session: SessionToHear,
  replaced: string | null,
): string =>
  jobOnce(workspace, 'transcription', session, `Transcribing ${session.name}`, async (context) => {
    const provider = providerOf(workspace)
    if (!provider)
      throw new TranscriptionError(
        'no-provider',
        'No transcription engine is set up yet. Set one up, then transcribe again.',
      )
    logProvider(context, provider, session)
    const result = await withRecording(context, session, (media, inner) =>
      provider.transcribe(media, inner),
    )
    context.checkCancelled()
    const segments = checkSegments(result.segments)
    // In turn: undone between the look and the save, the Session's folder would be back.
    await serially(workspace, async () => {
      const heard = await afterHearing(workspace, session)
      if (!heard) throw new SessionError(`${session.name} was removed while it was transcribed.`)
      // A teammate's Mac may have been faster, and she have corrected it.
      const there = await versionOf(workspace, heard)
      if (there !== null && there !== replaced) {
        context.log(
          'It has another transcript by now, which stays. Transcribe again to replace it.',
        )
        return
      }
      await writeTranscript(workspace, heard.folder, sessionRef(heard), {
        provider: provider.id,
        ...(result.language ? { language: result.language } : {}),
        created: now(),
        ...(result.speakerError ? { speakerError: result.speakerError } : {}),
        segments,
      })
      context.log(`${segments.length} segments written to ${heard.folder}/${TRANSCRIPT_FILE}`)
    })
  })

const startAddingSpeakers = (workspace: Workspace, session: SessionToHear): string =>
  jobOnce(
    workspace,
    'speakers',
    session,
    `Telling speakers apart in ${session.name}`,
    async (context) => {
      const provider = providerOf(workspace)
      const findSpeakers = provider?.addSpeakers?.bind(provider)
      if (!provider || !findSpeakers)
        throw new TranscriptionError(
          'no-provider',
          'This transcription engine can’t tell speakers apart. Name them in Edit instead.',
        )
      logProvider(context, provider, session, ', speakers only')
      const labeller = await withRecording(context, session, findSpeakers)
      context.checkCancelled()
      // The transcript as it is by now: corrections made meanwhile stay.
      const heard = await afterHearing(workspace, session)
      const labelled =
        heard &&
        (await changeTranscript(workspace, heard, (current) => withSpeakers(current, labeller)))
      if (!labelled) throw new SessionError(`The transcript of ${session.name} is gone.`)
      context.log(`Speakers added to ${heard.folder}/${TRANSCRIPT_FILE}`)
    },
  )

function withSpeakers(
  { speakerError: _, segments, ...head }: Transcript,
  labeller: Labeller,
): Transcript {
  const labels = labeller(segments)
  return {
    ...head,
    segments: segments.map((segment, index) => ({
      ...segment,
      speaker: segment.speaker ?? labels[index]?.speaker ?? null,
    })),
  }
}
