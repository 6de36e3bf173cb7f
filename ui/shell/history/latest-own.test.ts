/*
 * Checks which entries `latestOwnFirst` leaves for Undo, and that the newest comes first. The
 * lists run from newest to oldest, and entries point at each other through `undoes` and
 * `undoneBy`.
 */
import { expect, test } from 'vitest'
import type { HistoryEntry } from '../../../core/kernel/model/history'
import { latestOwnFirst } from './latest-own'

/**
 * The label doubles as the id, so `undoes: 'Edit b'` points at the entry with that label.
 */
const entry = (label: string, more: Partial<HistoryEntry> = {}): HistoryEntry => ({
  id: label,
  at: '2026-01-01T10:00:00Z',
  actor: 'you',
  label,
  files: [{ path: 'a', kind: 'changed', before: 'x', after: 'y' }],
  moves: [],
  ...more,
})

test("Undo reaches the researcher's own newest change", () => {
  // Every one of these has its own ground to be passed over, from another actor or owner to having
  // no files.
  const entries = [
    entry('Agent: tag', { actor: 'agent' }),
    entry('Read source notes', { owner: 'app' }),
    entry('Merge conflict copy b', { owner: 'teammate' }),
    entry('Undo: Edit b', { undoes: 'Edit b' }),
    entry('Edit b', { undoneBy: 'Undo: Edit b' }),
    entry('Nothing changed', { files: [] }),
  ]
  expect(latestOwnFirst(entries)).toEqual([])
  // A move alone is enough to count as a change.
  const move = entry('Rename', { files: [], moves: [{ from: 'a', to: 'b' }] })
  expect(latestOwnFirst([...entries, move, entry('Edit a')])[0]).toBe(move)
})

test('Undo reaches what the researcher has undone and done again, and no agent’s', () => {
  const row = (change: HistoryEntry) => [
    entry('Again', { undoes: 'Undo' }),
    entry('Undo', { undoes: 'Edit', undoneBy: 'Again' }),
    change,
    entry('Older'),
  ]
  const [again] = latestOwnFirst(row(entry('Edit', { undoneBy: 'Undo' })))
  expect(again?.label).toBe('Again')
  const [dropped] = latestOwnFirst(row(entry('Another')))
  expect(dropped?.label).toBe('Again')
  // Doing an agent's change again doesn't make it the researcher's, so the whole chain is passed
  // over.
  const [older] = latestOwnFirst(row(entry('Edit', { undoneBy: 'Undo', actor: 'agent' })))
  expect(older?.label).toBe('Older')
})
