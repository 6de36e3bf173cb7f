/*
 * Checks the rules for tags, codes, times and text marks as plain functions, without rendering a
 * page. Small builders make codes and a dimension, and tables pair an input with the result
 * expected. Lists of options or pieces are joined into one string, so that a failed case shows
 * names and order at a glance. SentTags is the part with state: its tests depend on the order of
 * toggle, settle and loaded, and each makes its own instance.
 */
import { expect, test, vi } from 'vitest'
import { HIGHLIGHTS, TASK_CODES } from '../../../core/records/model/built-in-codes'
import type { Code, Dimension, Note } from '../../../core/records/model/records'
import { shortTexts } from '../../../test/short-texts'
import { codeOptions, optionsBehindSign } from './code-options'
import { cutAtMarks } from './cut-at-marks'
import { isPlaying, noteTime } from './moments'
import { topNote } from './NoteMark'
import { type NoteKeys, pressNoteKey, quickCodes } from './note-keys'
import { SentTags } from './sent-tags'
import { tagToken, withoutToken } from './tag-token'
import { codesById, colourOf, splitTags, withTag } from './tags'

/**
 * Without a `dimension` in `more` the result counts as a topic. The id doubles as the name, so the
 * cases below can use one word for both.
 */
const code = (id: string, more: Partial<Code> = {}): Code => ({
  id,
  name: id,
  definition: '',
  colour: 'cat-1',
  parent: null,
  study: null,
  ...more,
})

/**
 * Its values carry the dimension's id, which makes them general tags to isTopic, and `select:
 * 'one'` makes them rivals to withTag.
 */
const sentiment: Dimension = {
  id: 'dim-sentiment',
  name: 'Sentiment',
  definition: '',
  select: 'one',
  appliesTo: ['notes'],
  values: ['pain', 'joy'].map((id) => code(id, { dimension: 'dim-sentiment', colour: 'cat-4' })),
}
const dimensions = [sentiment, HIGHLIGHTS]

test.each([
  ['task joy', 'pain', 'task pain'],
  ['joy', 'code-clip', 'joy code-clip'],
  ['joy task', 'joy', 'task'],
])('%s, then %s: %s', (tags, id, expected) => {
  // In the first case joy and pain are rivals, so joy goes and pain is appended, while task
  // belongs to no dimension and stays. In the last, joy is on already and is taken off without a
  // look at rivals.
  expect(withTag(tags.split(' '), id, dimensions).join(' ')).toBe(expected)
})

test('tags toggled faster than they are saved are all kept', () => {
  const sent = new SentTags()
  // The Note keeps its empty tags through both toggles, as a page does before it reloads. The
  // second toggle has to start from what the first one sent.
  const note = { id: 'n', tags: [] as string[] }
  const { tags: first } = sent.toggle(note, 'one', [])
  const { from, tags: second } = sent.toggle(note, 'two', [])
  expect([from, second]).toEqual([['one'], ['one', 'two']])

  // The first is saved and read again while the second is on its way.
  sent.settle('n', first, true)
  // settle compares arrays by identity. `first` is no longer the last one sent, so the entry stays
  // unsaved and loaded() leaves it; the next toggle still knows of "two".
  sent.loaded()
  expect(sent.toggle({ id: 'n', tags: first }, 'three', []).tags).toEqual(['one', 'two', 'three'])

  // Here the array settled is the last one sent, so loaded() drops the entry. The Note passed next
  // lacks "four", and the result lacks it too, which proves that the toggle started from the Note
  // again.
  const third = ['one', 'two', 'three']
  const { tags: last } = sent.toggle({ id: 'n', tags: first }, 'four', [])
  sent.settle('n', last, true)
  sent.loaded()
  expect(sent.toggle({ id: 'n', tags: third }, 'five', []).tags).toEqual([...third, 'five'])
})

// A refusal of the last array sent deletes the entry, so the next toggle starts from the Note's
// own "old" and "bad" leaves no trace.
test('refused tags are forgotten', () => {
  const sent = new SentTags()
  const note = { id: 'n', tags: ['old'] }
  sent.settle('n', sent.toggle(note, 'bad', []).tags, false)
  expect(sent.toggle(note, 'good', []).tags).toEqual(['old', 'good'])
})

// Eight own codes leave one of the nine keys for a task code, although the task codes are passed
// first. The sentiment values get no key here, as they have a dimension.
test('the number keys reach the Codebook before the task codes', () => {
  const own = 'abcdefgh'.split('').map((id) => code(id))
  const quick = quickCodes([...TASK_CODES, ...own, ...sentiment.values])
  expect(quick.map(({ name }) => name).join(' ')).toBe('a b c d e f g h Task start')
})

test.each([
  ['h', 'KeyH'],
  ['р', 'KeyH'], // Russian
  ['ا', 'KeyH'], // Arabic
  ['h', 'KeyJ'], // Dvorak
])('H quotes the selected words where the keyboard types %s with %s', (key, code) => {
  // Just what the H path needs is filled in; the cast covers the rest. With no Note open, quoting
  // must still work.
  const page = { open: false, codes: [], dimensions: [], quote: vi.fn() }
  pressNoteKey({ key, code, shiftKey: false }, page as unknown as NoteKeys)
  expect(page.quote).toHaveBeenCalledOnce()
})

// "gone" is in no code list. It is skipped when a colour is looked for, yet splitTags keeps it
// among the topics. "a" wins over "joy" although it stands later.
test('a topic colours a Note before a general tag; what is unknown shows as a topic', () => {
  const codes = codesById([code('a', { colour: 'cat-2' }), ...sentiment.values])
  expect(colourOf({ tags: ['gone', 'joy', 'a'] }, codes)).toBe('cat-2')
  expect(colourOf({ tags: ['gone', 'joy'] }, codes)).toBe('cat-4')
  expect(colourOf({ tags: ['gone'] }, codes)).toBeUndefined()
  expect(splitTags(['gone', 'joy', 'a'], codes)).toEqual({ topic: ['gone', 'a'], general: ['joy'] })
})

test.each([
  ['65.4-65.4', true, '1:05'],
  ['65.4-130', true, '1:05–2:10'],
  ['3-4', false, 'Line 4'],
  ['3-5', false, 'Lines 4–5'],
  ['2-2', false, 'Line 3'],
])('%s, timed %s: %s', (range, timed, expected) => {
  // Lines count from 0 in the data and from 1 on the page, with the end exclusive: 3-5 gives first
  // 4 and last 5. For 2-2 the end would give 2, so the first line, 3, is the lower bound.
  const [start = 0, end = 0] = range.split('-').map(Number)
  expect(noteTime({ start, end }, timed)).toBe(expected)
})

// A point at 10 plays from 10 up to, but not including, 14.
test('a moment plays for four seconds, a range up to its end', () => {
  expect([9.9, 10, 13.9, 14].map((time) => isPlaying({ start: 10, end: 10 }, time))).toEqual([
    false,
    true,
    true,
    false,
  ])
  expect(isPlaying({ start: 10, end: 12 }, 12)).toBe(false)
})

test.each([
  ['ta', '', 'Task start|Data export|Metadata|+ta'],
  ['METADATA', '', 'Metadata'],
  ['Metadata', 'Metadata', ''],
  ['', 'Metadata', 'Data export|Task start'],
])('typing "%s" with "%s" on offers %s', (text, applied, expected) => {
  // For "ta", Task start begins with it and ranks 1 (0, plus 1 for reserved); the other two merely
  // contain it and rank 2, in their given order. An applied Metadata is not offered, but its name
  // still rules out making a new code.
  const codes = [code('Data export'), code('Task start', { reserved: true }), code('Metadata')]
  const options = codeOptions([...codes, ...sentiment.values], [applied], text)
  const show = options.map((option) => ('code' in option ? option.code.name : `+${option.create}`))
  expect(show.join('|')).toBe(expected)
})

/**
 * One name begins another, and one holds a `#`, so that a blank or a second sign inside a name is
 * covered.
 */
const NAMES = ['Price trust', 'C# tools', 'Price']

test.each([
  ['great #onb|', 'onb', 'great '],
  ['#|', '', ''],
  ['so #a| there', 'a', 'so there'],
  ['They left #price.|', 'price', 'They left.'],
  ['高い　＃価格。|', '価格', '高い。'],
  ['a#b|', null, ''],
  ['#a b|', null, ''],
  // A name with a blank, as far as there is a code that goes on like it.
  ['differ #price |', 'price ', 'differ '],
  ['differ #Price tr|', 'Price tr', 'differ '],
  ['They differ by #price trust.|', 'price trust', 'They differ by.'],
  ['- #price|, so', 'price', '- , so'],
  ['#c# to| there', 'c# to', 'there'],
  ['the #price is|', null, ''],
  ['#price trust #onb|', 'onb', '#price trust '],
])('%s', (typed, query, rest) => {
  // The bar marks the caret and is taken out before the text is read.
  const caret = typed.indexOf('|')
  const text = typed.replace('|', '')
  const token = tagToken(text, caret, NAMES)
  // A bare sign gives an empty query, which `??` keeps apart from null, the case of no token.
  expect(token?.query ?? null).toBe(query)
  if (token) expect(withoutToken(text, token)).toBe(rest)
})

test('a name that became a tag takes at most one blank with it', () => {
  for (const text of shortTexts(['a', ' ', '#', '.', '\n'], 6))
    for (let caret = 1; caret <= text.length; caret++) {
      // The name "a a" lets tokens with a blank inside occur as well.
      const token = tagToken(text, caret, ['a a'])
      if (!token) continue
      const { at, query } = token
      const [before, rest] = [text.slice(0, at), text.slice(at + 1 + query.length)]
      // Allowed are the text with nothing more gone, with one blank gone before the token, or with
      // one gone behind it.
      const sound = [
        before + rest,
        before.replace(/ $/, '') + rest,
        before + rest.replace(/^ /, ''),
      ]
      expect(sound).toContain(withoutToken(text, token))
    }
})

test.each([
  ['pri', '', 'Price trust|Price|Unprinted|+pri', 'Price trust'],
  ['price', '', 'Price|Price trust', 'Price'],
  ['price', 'Price', 'Price trust', ''],
  ['price ', '', 'Price|Price trust', 'Price'],
  ['price t', '', 'Price trust', ''],
  ['Price Trust', '', 'Price trust', 'Price trust'],
])(
  'behind a sign, "%s" with "%s" on offers %s, and Enter takes "%s"',
  (text, applied, expected, taken) => {
    const codes = [code('Unprinted'), code('Price trust'), code('Price')]
    // "price t" could go on to Price trust, so Enter takes nothing yet and `first` is -1. The
    // trailing blank of "price " still leaves a whole name, so Price is taken.
    const { options, first } = optionsBehindSign(codes, [applied], text)
    const names = options.map((option) =>
      'code' in option ? option.code.name : `+${option.create}`,
    )
    // A `first` of -1 finds no name, which the table writes as an empty string.
    expect([names.join('|'), names[first] ?? '']).toEqual([expected, taken])
  },
)

test('text is cut wherever a mark begins or ends', () => {
  const mark = (id: string, start: number, end: number) => ({ note: { id } as Note, start, end })
  // "empty" covers no text and "beside" starts at the exclusive end 8, so neither counts. "b" runs
  // past 8 and adds no cut there.
  const marks = [mark('a', 2, 6), mark('b', 4, 9), mark('empty', 5, 5), mark('beside', 8, 12)]
  const pieces = cutAtMarks(0, 8, marks)
  const show = pieces.map(
    (piece) => `${piece.start}-${piece.end}:${piece.marks.map(({ note }) => note.id).join('')}`,
  )
  expect(show.join(' ')).toBe('0-2: 2-4:a 4-6:ab 6-8:b')
  // Where marks overlap, the later one is on top unless the id passed picks another.
  expect(topNote(pieces[2]!.marks, null)?.id).toBe('b')
  expect(topNote(pieces[2]!.marks, 'a')?.id).toBe('a')
  // With equal ends the set of cuts holds one number, and one cut makes no piece.
  expect(cutAtMarks(5, 5, marks)).toEqual([])
})
