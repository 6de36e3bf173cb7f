/*
 * Gives the same six-line interview for whatever recording it gets, spread evenly over its
 * duration, with the two speakers taking turns. It decodes the sound and pauses before each line,
 * so a job using it passes through the usual steps and progress.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { JobCancelledError } from '../../kernel/model/errors'
import type { RawSegment, TranscriptionProvider } from './transcription-service'

const LINES = [
  'Thanks for making time. Tell me about the first time you imported something here.',
  'It was a spreadsheet of contacts. I thought I could just drag it in.',
  'And what happened?',
  'It asked me to match the columns, and half of the names meant nothing to me.',
  'What did you do then?',
  'I went back to the old tool for a week, and then a colleague showed me.',
]
const SECONDS_A_LINE = 5
const PAUSE_MS = 400

/** For development without a speech model: the same interview for every recording. */
export const sampleProvider: TranscriptionProvider = {
  id: 'sample',
  label: 'Sample transcriber (development only)',
  locality: 'local',
  async transcribe({ wav, duration }, { signal, progress }) {
    // The path goes unused; the call is there to make decoding happen, with its progress and its
    // failures.
    await wav()
    // A 60-second recording gives steps of 10, so the third line runs from 20 to 30. With an
    // unknown or zero duration the lines take 5 seconds each.
    const step = duration ? duration / LINES.length : SECONDS_A_LINE
    const segments: RawSegment[] = []
    for (const [index, text] of LINES.entries()) {
      await wait(PAUSE_MS)
      // The pause doesn't listen to the signal, so a cancellation is noticed when the current
      // pause ends.
      if (signal.aborted) throw new JobCancelledError()
      const speaker = index % 2 === 0 ? 'Interviewer' : 'Participant'
      segments.push({ start: index * step, end: (index + 1) * step, speaker, text })
      progress(segments.length / LINES.length, `${segments.length} of ${LINES.length} segments`)
    }
    return { segments, language: 'en' }
  },
}
