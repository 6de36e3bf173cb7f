/*
 * Checks the functions behind the Session page: finding the current line, marking quotes, quoting
 * selections and dragged ranges, picking Notes and naming link hosts. The shared talk has three
 * lines by two speakers that follow each other without gaps from 0 to 14 s, so the times 4 and 10
 * test what happens where lines meet.
 */
import { expect, test } from 'vitest'
import type { Note } from '../../../core/records/model/records'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import { shortTexts } from '../../../test/short-texts'
import { segmentAt } from './current-line'
import { linkHost } from './recording/link-host'
import { notesBetween, rangeDraft } from './session-drafts'
import { lineMarks, quoteRanges } from './transcript-marks'
import { quoteBetween, type TextPoint } from './transcript-selection'

/** `10-14 Ana: Hello` a line. */
const lines = (...spoken: string[]): TranscriptSegment[] =>
  spoken.map((line) => {
    // A string that doesn't fit the pattern gives null, and taking it apart throws, so a mistyped
    // line fails at once.
    const [, start, end, speaker, text] = /^(\S+)-(\S+) (\S+): (.*)$/.exec(line)!
    return { start: Number(start), end: Number(end), speaker: speaker!, text: text! }
  })

const talk = lines('0-4 Ana: I like it', '4-10 Ana: but the price', '10-14 Ben: is too high for us')

// At 4 s, where two lines meet, the one that starts is current. The last line ends at 14 and is
// still current at 16, 2 s later.
test.each([
  [-1, null],
  [0, 0],
  [4, 1],
  [16, 2],
  [16.1, null],
])('the line at %s s is %s', (time, line) => {
  expect(segmentAt(talk, time)).toBe(line)
})

// At 20 s the long line still runs, but the later one ended at 6, so the answer is null rather
// than a return to the first.
test('of lines that overlap the one that started last is current', () => {
  expect(segmentAt(lines('0-30 A: long', '5-6 B: short'), 20)).toBeNull()
  expect(segmentAt([], 0)).toBeNull()
})

const note = (start: number, end: number, quote: string, id = `${start}`) =>
  ({ id, anchor: { kind: 'transcript', start, end }, quote }) as Note

// Ranges read line:start-end with the end left out, so 0:7-9 is the last word of the first line.
// Case is ignored and a quote may span lines. One that can't be found marks the whole lines its
// times touch.
test.each([
  ['across two lines', note(0, 10, 'IT but'), '0:7-9 1:0-3'],
  ['within one', note(4, 10, 'the price'), '1:4-13'],
  ['of which several stand in lines said at different paces', note(0, 14, 'i'), '0:0-1'],
  ['no longer there', note(0, 10, 'the cost'), '0:0-9 1:0-13'],
  ['a moment between two lines', note(4, 4, 'gone'), '0:0-9 1:0-13'],
])('a quote %s is marked at %s', (_, { anchor, quote }, expected) => {
  const ranges = quoteRanges(talk, anchor as { start: number; end: number }, quote)
  expect(ranges.map(({ line, start, end }) => `${line}:${start}-${end}`).join(' ')).toBe(expected)
})

test('what was selected is what is marked', () => {
  // These pieces make searching hard: İ grows by a code unit in lower case, which would shift
  // later offsets, and a repeated no makes the quoted word occur more than once.
  for (const before of shortTexts(['no ', 'İ', 'ß ', ' '], 4)) {
    const text = `${before}No`
    const talk = [0, 10].map((start) => ({ start, end: start + 10, speaker: null, text }))
    for (let offset = 0; offset < text.length; offset++)
      for (const line of [0, 1]) {
        const quoted = quoteBetween(talk, { line: 0, offset }, { line, offset: text.length })!
        const [mark] = quoteRanges(talk, quoted.anchor, quoted.quote)
        // The mark skips white space at the start of the selection. The text ends in No, so the
        // search finds a character from every offset tried.
        const start = offset + text.slice(offset).search(/\S/)
        expect(mark, `${text}, from ${offset}`).toEqual({ line: 0, start, end: text.length })
      }
  }
})

test('only the end of a quote is followed by tags, and Notes without one have no marks', () => {
  // The second Note's quote is blank; were it marked, the first line would have another entry.
  const marks = lineMarks(talk, [note(0, 10, 'it but'), note(0, 4, ' ')])
  expect(marks[0]?.map(({ last }) => last)).toEqual([false])
  expect(marks[1]?.map(({ last }) => last)).toEqual([true])
})

// Times are shared out by characters, with the start rounded down and the end up to a tenth. In
// the last line, 18 characters over 10 to 14 s, offset 3 is 10.67 and gives 10.6, and offset 11 is
// 12.44 and gives 12.5.
test.each<[string, TextPoint, TextPoint, string | null]>([
  ['within a line', { line: 2, offset: 3 }, { line: 2, offset: 11 }, '10.6-12.5 Ben: too high'],
  ['two speakers', { line: 1, offset: 8 }, { line: 2, offset: 2 }, '7.6-10.5 null: price is'],
  ['a triple click', { line: 0, offset: 0 }, { line: 1, offset: 0 }, '0-4 Ana: I like it'],
  ['white space', { line: 0, offset: 1 }, { line: 0, offset: 2 }, null],
])('selecting %s', (_, from, to, expected) => {
  const quoted = quoteBetween(talk, from, to)
  const show =
    quoted && `${quoted.anchor.start}-${quoted.anchor.end} ${quoted.speaker}: ${quoted.quote}`
  expect(show).toBe(expected)
})

test('selected times are not rounded past what they are', () => {
  const [line] = lines('12.3-12.7 A: word')
  const quoted = quoteBetween([line!], { line: 0, offset: 0 }, { line: 0, offset: 4 })
  expect(quoted?.anchor).toMatchObject({ start: 12.3, end: 12.7 })
})

test('a dragged range quotes the lines it overlaps', () => {
  // The first line ends at 4, just where the range starts, so it is left out. The other two have
  // different speakers, hence null.
  expect(rangeDraft(talk, { start: 4, end: 11 })).toEqual({
    anchor: { kind: 'transcript', start: 4, end: 11 },
    quote: 'but the price is too high for us',
    speaker: null,
  })
  expect(rangeDraft(talk, { start: 20, end: 30 })).toMatchObject({ quote: '', speaker: null })
})

test('Notes that only touch a stretch belong to it too', () => {
  const notes = [note(0, 4, ''), note(5, 5, ''), note(9, 12, '')]
  // Touching counts here, unlike in rangeDraft: the first Note ends at 4, where the stretch
  // begins, and is kept.
  expect(notesBetween(notes, { start: 4, end: 8 }).map(({ id }) => id)).toEqual(['0', '5'])
})

// The label before the last dot is looked up, so eu.zoom.us is found by zoom; an unknown one gives
// the whole host.
test.each([
  ['https://www.eu.zoom.us/rec/1', 'Zoom'],
  ['https://videos.example.org/1', 'videos.example.org'],
  ['http://localhost/1', 'localhost'],
  ['no link', 'browser'],
])('%s opens in %s', (link, host) => {
  expect(linkHost(link)).toBe(host)
})
