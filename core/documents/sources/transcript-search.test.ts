/*
 * Checks which line of a transcript `TranscriptSearch` picks for a quote, for the passage around
 * it, or for a mere share of the text. Both transcripts number their segments by index, so an
 * expected number is the index of a line.
 */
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

/**
 * Ann says “Yes.” twice, and once more within a longer turn, so the words alone don't settle the
 * line.
 */
const TALK = [
  ['Ann', 'Yes.'],
  ['Bo', 'Since when did you go there by bike, and why not on foot?'],
  ['Ann', 'Yes, since May. It takes an hour and a half, as the bridge is closed.'],
  ['Bo', 'And then?'],
  ['Ann', 'Yes.'],
] as const
const talk = new TranscriptSearch(
  TALK.map(([speaker, text], start) => ({ start, end: start + 1, speaker, text })),
)

test.each([
  ['a chat’s day', '[4/11/26, 10:53:00] Bo: And then?', 0, 3],
  ['a row’s number', '| 5 | Ann | Yes. |', 1, 4],
  [
    'a translation',
    '| Ann | Yes, since May. It takes an hour and a half, as the bridge is closed. | Ja, seit Mai. Es dauert anderthalb Stunden, weil die Brücke zu ist. |',
    0,
    2,
  ],
  [
    'a turn’s number, and half of the turn',
    'A2: Yes, since May. It takes an hour and a half, as the',
    0.5,
    2,
  ],
])('a paragraph with %s stands at its line', (_, passage, share, line) => {
  expect(talk.find('', passage, share)?.[0].start).toBe(line)
})

test('what was never said stands as far through the words as in the Document', () => {
  expect([0, 0.3, 0.5, 1].map((share) => talk.at(share)?.[0].start)).toEqual([0, 1, 2, 4])
})
