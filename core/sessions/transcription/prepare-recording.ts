/*
 * Keeps a recording in use while some work listens to it, after downloading it if it isn't here
 * and checking that it has an audio track. The sound is decoded into a temporary folder once the
 * work calls wav, and that folder goes away whether the work succeeds or fails. Progress from
 * decoding and from the work is fitted into one bar, and errors pass through jobFailure on their
 * way out.
 */
import { rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { messageOf } from '../../base/errors'
import { download, whereaboutsOf, whileInUse } from '../../kernel/cloud-files'
import type { JobContext } from '../../kernel/model/jobs'
import { temporaryFolderFor } from '../../system/temporary-folders'
import { signalOf } from '../job-tools'
import { decodeAudio, decodedSize } from '../media/decode'
import { ensureSpace } from '../media/disk-space'
import { probeMedia } from '../media/probe'
import { jobFailure } from '../model/disk-full'
import { TranscriptionError } from '../model/errors'
import type { TranscriptionContext, TranscriptionMedia } from './transcription-service'

export interface RecordingToHear {
  /** Of the Session. */
  name: string
  /** Absolute path. */
  recording: string
  speakers: number | null
}

/** The part of a job's bar that decoding takes. */
const DECODING = 0.1
const SPACE_MARGIN = 1_000_000

/** Gives `work` a recording that is on this machine and stays there meanwhile. */
export const withRecording = <T>(
  context: JobContext,
  session: RecordingToHear,
  work: (media: TranscriptionMedia, context: TranscriptionContext) => Promise<T>,
): Promise<T> =>
  whileInUse(session.recording, 'transcribing', async () => {
    // Declared outside the try so that finally can reach it; it is still undefined if a step
    // before its creation failed.
    let folder: string | undefined
    try {
      await bringHere(context, session)
      const { audio, duration } = await probeMedia(session.recording)
      if (!audio)
        throw new TranscriptionError(
          'no-audio',
          `The recording of ${session.name} has no audio track, so there is nothing to transcribe.`,
        )
      context.checkCancelled()
      folder = await temporaryFolderFor('transcribe')
      const { wav, isDecoded } = soundOf(context, session.recording, duration, folder)
      const media = { path: session.recording, duration, speakers: session.speakers, wav }
      // The await is needed: returning the bare promise would run finally at once, removing the
      // folder while the work still reads from it, and a rejection would bypass the catch.
      return await work(media, {
        signal: signalOf(context),
        log: context.log,
        progress: (fraction, detail) => {
          // Half done is 0.5 while nothing has been decoded, but 0.1 + 0.9 × 0.5 = 0.55
          // afterwards. Work that never asks for the sound gets the whole bar.
          const used = isDecoded() ? DECODING : 0
          context.progress(fraction === null ? null : used + (1 - used) * fraction, detail)
        },
      })
    } catch (problem) {
      throw jobFailure(context, problem)
    } finally {
      if (folder) await rm(folder, { recursive: true, force: true })
    }
  })

async function bringHere(context: JobContext, { name, recording }: RecordingToHear) {
  if (whereaboutsOf(recording, await stat(recording)) === 'here') return
  context.progress(null, 'Downloading the recording')
  await download(recording).catch((problem: unknown) => {
    throw new TranscriptionError(
      'failed',
      `The recording of ${name} couldn't be downloaded from the drive (${messageOf(problem)}). Check the connection and try again.`,
    )
  })
  // The download isn't given the signal, so a cancellation during it takes effect here.
  context.checkCancelled()
}

/** The recording's sound, decoded once and only when somebody asks for it. */
function soundOf(context: JobContext, file: string, duration: number | null, folder: string) {
  let decoded = false
  let decoding: Promise<string> | undefined
  const decode = async () => {
    const out = join(folder, 'audio.wav')
    // Without a known duration the size can't be estimated, so decoding starts without the check
    // for space.
    if (duration !== null)
      await ensureSpace(folder, decodedSize(duration) + SPACE_MARGIN, 'Decoding the audio')
    context.progress(0, 'Decoding audio')
    await decodeAudio(file, out, {
      signal: signalOf(context),
      onProgress: (seconds) => {
        // Capped because decoding may run past the probed duration: 62 of 60 seconds still gives
        // 0.1.
        if (duration) context.progress(DECODING * Math.min(1, seconds / duration), 'Decoding audio')
      },
    })
    context.checkCancelled()
    decoded = true
    return out
  }
  return {
    wav: () => {
      // Keeps the promise, not the path, so callers that ask during decoding share the one run. A
      // failure is kept as well: later calls reject with it and nothing is decoded again.
      decoding ??= decode()
      return decoding
    },
    isDecoded: () => decoded,
  }
}
