import { expect, test } from 'vitest'
import { TranscriptSearch } from './transcript-search'

const LINES = [
  'I know nothing.',
  'No.',
  'We pay by card.',
  'No, really!',
  '我不知道，真的。',
  'Card?',
]
const search = new TranscriptSearch(
  LINES.map((text, start) => ({ start, end: start + 1, speaker: null, text })),
)

test.each([
  ['No.', '', 0, 1],
  ['No.', '', 0.6, 3],
  ['card', '', 0.2, 2],
  ['card', '', 1, 5],
  ['不知道', '', 0, 4],
  ['othing', 'No really', 0, 3],
  ['thin', '', 0.9, 0],
  ['“…”', '', 0.5, null],
  ['never said', '', 0.5, null],
  ['', '| 3 | Ana | We pay by card. | B2 |', 0, 2],
  ['', '| 1 | I know nothing. |\n| 2 | We pay by card. |', 0, null],
])('%s, marked as %j at %d of the text', (quote, passage, share, line) => {
  expect(search.find(quote, passage, share)?.[0].start ?? null).toBe(line)
})
