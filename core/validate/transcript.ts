/*
 * Checks a Session's transcript.yaml segment by segment: shape, times, text and speaker. The
 * recording's length comes from session.yaml beside it and bounds the end times when it is known.
 * Between segments just one value is carried along, the start of the last segment with usable
 * times, which is what the order is judged by.
 */
import { asMapping } from '../base/mapping'
import { dirname } from '../base/text'
import type { Validator } from '../kernel/model/module'
import type { ReadOnlyWorkspace } from '../kernel/model/workspace'
import { readMappingFile } from '../records/files/parsed-text'
import { SESSION_FILE } from '../sessions/model/session'
import { CheckedPlace } from './checked-place'
import { asJson, liesAt } from './record'

/** Encoders round: a recording's last words may end a moment after it. */
export const AFTER_THE_END = 0.5

/** Seconds; null when it isn't known. */
export async function recordingLength(
  workspace: ReadOnlyWorkspace,
  session: string,
): Promise<number | null> {
  // Null covers a Session without a recording as well as a duration that is missing or not a
  // number; callers then can't check against the end.
  const { recording } = await readMappingFile(workspace, `${session}/${SESSION_FILE}`)
  const duration = asMapping(recording)?.duration
  return typeof duration === 'number' ? duration : null
}

/**
 * `Number.isFinite` keeps out NaN and Infinity, which `typeof` counts as numbers and which would
 * upset the comparisons below.
 */
const isTime = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0

export const transcriptFile: Validator = {
  id: 'research.transcript',
  matches: liesAt('studies/*/sessions/*/transcript.yaml'),
  async check(file) {
    const yaml = file.yaml()
    if (!yaml) return
    const segments = asMapping(yaml.value)?.segments
    if (!Array.isArray(segments)) {
      file.error('A transcript must have a `segments:` list.', {
        line: 1,
        fix: 'Write `segments:` followed by `- start: 0.0`, `end:`, `speaker:` and `text:` entries.',
      })
      return
    }
    // Rooted at `segments`, so a path such as [2, 'end'] means the end of the third segment.
    const place = new CheckedPlace(file, yaml.lineOf, ['segments'])
    const length = await recordingLength(file.ws, dirname(file.path))
    // Lower than any time, so the first segment can't count as out of order.
    let before = Number.NEGATIVE_INFINITY
    for (const [index, value] of segments.entries()) {
      const label = `Segment ${index + 1}`
      const segment = asMapping(value)
      if (!segment) {
        place.error(index, `${label} must be a mapping with start, end, speaker and text.`)
        continue
      }
      const { start, end, speaker, text } = segment
      // A time that is left out is undefined here and fails like one of the wrong type.
      for (const [key, time] of Object.entries({ start, end }))
        if (!isTime(time))
          place.error(
            [index, key],
            `${label}: ${key} must be a number of seconds, not ${asJson(time)}.`,
          )
      // Times are compared when both are usable. A segment with a bad one is skipped here and
      // leaves `before` as it was.
      if (isTime(start) && isTime(end)) {
        if (end < start)
          place.error(
            [index, 'end'],
            `${label} ends (${end}) before it starts (${start}).`,
            'Swap the two, or fix whichever time is wrong.',
          )
        // With a recording of 60 seconds, an end at 60.5 still passes and one at 60.6 is an error.
        if (length !== null && end > length + AFTER_THE_END)
          place.error(
            [index, 'end'],
            `${label} ends at ${end}s, after the recording ends (${length}s).`,
            'Times are seconds from the start of the recording; correct the time.',
          )
        if (start < before)
          place.warning(
            [index, 'start'],
            `${label} starts before the segment above it.`,
            'Keep segments in time order.',
          )
        // Moves even when the segment is out of order. For starts at 10, 4 and 6 just the 4 gets a
        // warning, as 6 is compared with 4 and not with 10. Equal starts pass.
        before = start
      }
      if (typeof text !== 'string') place.error([index, 'text'], `${label}: text must be text.`)
      // The speaker may be missing or null, whereas `text` above has to be there, though it may be
      // empty.
      if (speaker != null && typeof speaker !== 'string')
        place.error(
          [index, 'speaker'],
          `${label}: speaker must be a label like "Speaker 1", or null.`,
        )
    }
  },
}
