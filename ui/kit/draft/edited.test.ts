/*
 * Checks the pure functions behind a draft: edit records where a field began and what it says now,
 * without rebases what was typed during a save, and settle joins an edit with the record as others
 * left it.
 */
import { expect, test } from 'vitest'
import { type Edited, edit, type Side, settle, without } from './edited'

interface Fields {
  name: string
  text: string
  tags: string[]
}
const saved: Fields = { name: 'Price', text: 'It takes long.', tags: [] }
const typed = (text: string): Edited<Fields> => edit({}, saved, { text })

test('a field remembers what it began with, and what says that again is unchanged', () => {
  const first = edit<Fields>({}, saved, { text: 'It takes hours.', name: 'Price' })
  const theirs = { ...saved, text: 'Others wrote this.' }
  // The record has moved on, but from stays as the first edit found it; otherwise the others'
  // change would go unnoticed.
  expect(edit(first, theirs, { text: 'It takes days.' })).toEqual({
    text: { from: 'It takes long.', to: 'It takes days.' },
  })
  expect(edit(first, theirs, { text: 'It takes long.' })).toEqual({})
})

// The last case hands sent to edit: without that, typing the saved text again would delete the
// entry, and the change back would be lost after the save.
test('what was typed during a save begins with what was sent', () => {
  const sent = typed('It takes hours.')
  expect(without(sent, sent)).toEqual({})
  expect(without(edit(sent, saved, { text: 'It takes hours. Or days.' }), sent)).toEqual({
    text: { from: 'It takes hours.', to: 'It takes hours. Or days.' },
  })
  // Also what takes it back.
  expect(without(edit(sent, saved, { text: saved.text }, sent), sent)).toEqual({
    text: { from: 'It takes hours.', to: 'It takes long.' },
  })
})

test.each<[Side, string]>([
  ['ours', 'It takes hours.'],
  ['theirs', 'It takes days.'],
  ['both', 'It takes hours.\n\nIt takes days.'],
])('the same words are asked about, and %s can stay', (side, expected) => {
  const now = { ...saved, text: 'It takes days.' }
  const texts = { text: 'text' } as const
  const asked = settle(typed('It takes hours.'), now, texts, new Map())
  expect(asked.questions).toMatchObject([{ ours: 'It takes hours.', theirs: 'It takes days.' }])
  // Until each question has a pick, the edit stays as typed, with its old from.
  expect(asked.settled).toEqual(typed('It takes hours.'))

  // The key is made of the field and both sides' words, so a pick lapses when either side changes.
  const picks = new Map([[asked.questions[0]!.key, side]])
  // from moves up to the record's present text, so settling this result again asks nothing.
  expect(settle(typed('It takes hours.'), now, texts, picks).settled).toEqual({
    text: { from: 'It takes days.', to: expected },
  })
})

test('other words of the same text ask nothing', () => {
  const now = { ...saved, text: 'It takes long. Every time.' }
  expect(settle(typed('It takes so long.'), now, { text: 'text' }, new Map()).questions).toEqual([])
})

test('a line break at the end of the file is no word that somebody changed', () => {
  // Ours adds a line without a closing break, while theirs drops Often.
  const edited = {
    text: { from: 'It takes long.\nOften\n', to: 'It takes long.\nOften\nToo often' },
  }
  const now = { ...saved, text: 'It takes long.\n' }
  expect(settle<Fields>(edited, now, { text: 'text' }, new Map()).questions).toEqual([])
})
