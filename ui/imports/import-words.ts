/*
 * Turns what was probed from a file into the short texts that the import dialogs show. Everything
 * here is a pure function of its arguments, and parts that don't apply are left out instead of
 * being shown empty.
 */
import { formatBytes, listNames, plural, withoutExtension } from '../../core/base/text'
import { formatDuration } from '../../core/base/time'
import type { RecordingProbe } from '../../core/sessions/model/import'
import type { TranscriptFormat } from '../../core/sessions/model/transcript'

/**
 * Keyed by the whole union, so a new transcript format fails type checking until it has a label.
 */
const FORMAT_LABELS: Record<TranscriptFormat, string> = {
  vtt: 'WebVTT',
  srt: 'SRT',
  txt: 'Text',
  md: 'Markdown',
  docx: 'Word',
  csv: 'Table',
  xlsx: 'Excel',
}

/** The name that a file brings; none until it was read. */
export const nameFrom = (probe: { name: string } | null): string =>
  probe ? withoutExtension(probe.name) : ''

/** What a file is, in one line. */
export function fileFacts({ kind, duration, size, audio, transcript }: RecordingProbe): string {
  const length = formatDuration(duration)
  // A transcript shows its length only when it is timed, and never its size; a recording shows
  // both.
  const facts = transcript
    ? [
        `${FORMAT_LABELS[transcript.format]} transcript`,
        plural(transcript.lines, 'line'),
        transcript.speakers.length > 0
          ? plural(transcript.speakers.length, 'speaker')
          : 'no speakers',
        transcript.timed ? length : 'no times',
      ]
    : [kind === 'audio' ? 'Audio' : 'Video', length, formatBytes(size), !audio && 'no sound']
  // Drops the `false` of a file with sound and the empty length of an unknown duration, so no
  // separator is left dangling: "Audio · 1.5 MB".
  return facts.filter(Boolean).join(' · ')
}

const MOST_NAMED = 4

/** What becomes of a transcript without a recording. */
export function transcriptNote({
  timed,
  speakers,
}: NonNullable<RecordingProbe['transcript']>): string {
  const order = timed ? '' : ', its lines in order'
  const kept = `A Session without media: no recording to play, the transcript is kept as it is${order}.`
  if (speakers.length === 0) return kept
  // Zero or negative for up to four speakers, which adds no "more"; six give "and 2 more".
  const others = speakers.length - MOST_NAMED
  const more = others > 0 ? ` and ${others} more` : ''
  return `${kept} Speakers from the file: ${listNames(speakers.slice(0, MOST_NAMED))}${more}. If these are real names, rename them in the transcript's Edit mode.`
}

/** A text may be notes rather than a transcript. */
export const mayBeDocument = (path: string): boolean => /\.(txt|text|md|markdown|docx)$/i.test(path)
