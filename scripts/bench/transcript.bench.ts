/*
 * Times two calculations on a made-up transcript of 5,000 lines, with no window and no Workspace:
 * finding the line at a given time, and marking quotes.
 */
import type { Note } from '../../core/records/model/records'
import { segmentAt } from '../../ui/research/session/current-line'
import { lineMarks } from '../../ui/research/session/transcript-marks'
import type { Bench } from './measure'

/** What the page works out itself; how it plays is seen in the window. */
export default async function transcript({ measure }: Bench): Promise<void> {
  const lines = Array.from({ length: 5000 }, (_, n) => ({
    start: n,
    end: n + 0.9,
    speaker: null,
    text: `${n}: and then I looked at the calendar again, and it was Monday`,
  }))
  const notes = Array.from({ length: 500 }, (_, n) => {
    const { start, end, text } = lines[n * 10]!
    return { anchor: { kind: 'transcript', start, end }, quote: text.slice(8) } as Note
  })
  await measure('the current one of 5,000 lines, at 1,000 frames', 1, () => {
    // Steps of 5 seconds spread the 1,000 lookups from 0 to 4995, over the whole talk.
    for (let frame = 0; frame < 1000; frame++) segmentAt(lines, frame * 5)
  })
  await measure('500 Notes marked on 5,000 lines', 8, () => lineMarks(lines, notes))
}
