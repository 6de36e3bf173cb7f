/*
 * Checks the word search on its own, then `filterGroups` with two small groups: a session holding
 * one manual and one agent Note, and field notes holding one cited Note.
 */
import { expect, test } from 'vitest'
import type { Note } from '../../../core/records/model/records'
import { filterGroups, NO_NOTE_FILTERS, type NoteFilters } from './note-filters'
import type { NoteGroup } from './note-groups'
import { found } from './note-search'

const note = (id: string, rest: Partial<Note> = {}): Note => ({
  id,
  anchor: { kind: 'transcript', start: 0, end: 0 },
  text: '',
  quote: '',
  tags: [],
  speaker: null,
  questions: [],
  source: 'manual',
  ...rest,
})

/**
 * Id and folder differ on purpose, so that the owner filter can be tried with either.
 */
const group = (name: string, kind: NoteGroup['kind'], notes: Note[]): NoteGroup => ({
  owner: { id: name, folder: `studies/s/${name}` },
  name,
  kind,
  detail: '',
  icon: 'file',
  view: { id: '', ref: '', title: '' },
  timed: true,
  opens: '',
  notes,
  unplaced: [],
})

// Case and extra spaces don't matter, and part of a word is enough. Words may be spread over text
// and quote, but one that is in neither fails the search.
test.each([
  ['restart   SETUP', true],
  ['tart', true],
  ['restart billing', false],
  ['', true],
])('“%s” finds words in text and quote alike: %s', (search, expected) => {
  expect(found({ text: 'Asks a colleague to restart', quote: 'The setup hung.' }, search)).toBe(
    expected,
  )
})

test('filters join, and groups left without Notes go', () => {
  const groups = [
    group('S01', 'session', [
      note('n1', { tags: ['code-a'], author: 'Mia' }),
      note('n2', { source: 'agent', author: 'Mia' }),
    ]),
    group('src', 'field-notes', [note('n3', { tags: ['code-a'] })]),
  ]
  // Starts from no filters and sets the given ones. An array inside a template is joined by
  // commas, hence “n1,n2”.
  const left = (filters: Partial<NoteFilters>) =>
    filterGroups(groups, new Set(['n3']), { ...NO_NOTE_FILTERS, ...filters }).map(
      ({ name, notes }) => `${name}: ${notes.map(({ id }) => id)}`,
    )
  expect(left({})).toEqual(['S01: n1,n2', 'src: n3'])
  expect(left({ code: 'code-a' })).toEqual(['S01: n1', 'src: n3'])
  // An agent's Note goes by “agent” even when it names Mia as author, so the next line finds n1
  // alone.
  expect(left({ author: 'agent' })).toEqual(['S01: n2'])
  expect(left({ author: 'Mia' })).toEqual(['S01: n1'])
  expect(left({ cited: 'uncited', code: 'code-a' })).toEqual(['S01: n1'])
  expect(left({ owner: 'studies/s/src' })).toEqual(left({ owner: 'src' }))
  // n3 is the one cited, so its group ends up empty and is dropped.
  expect(left({ kind: 'field-notes', cited: 'uncited' })).toEqual([])
})
