/*
 * Checks what `takenBack` reports when the sidebar's list before an undo is compared with the one
 * after it: the records that are gone, and the one to show in their place.
 */
import { expect, test } from 'vitest'
import type { HistoryFile } from '../../../core/kernel/model/history'
import { listedRecords, takenBack } from './listed-records'

/**
 * Each path also serves as the reference, so results can be read as paths.
 */
const listed = (...paths: string[]) => {
  const items = paths.map((path) => {
    const view = { id: 'page', ref: path, title: path }
    return { key: path, label: path, path, view }
  })
  return listedRecords([{ id: 'all', label: 'All', order: 0, pane: 'studies', items }])
}
/**
 * The file lies below the record's path, so a record is matched by what it contains.
 */
const file = (kind: HistoryFile['kind'], path: string): HistoryFile => ({
  kind,
  path: `${path}/file.yaml`,
  before: null,
})

test.each([
  [
    'a Session made from a Document',
    ['s'],
    ['d'],
    [file('deleted', 's'), file('added', 'd')],
    's d',
  ],
  ['one, while an agent made another', ['s'], ['new'], [file('deleted', 's')], 's'],
  [
    'all of a large step',
    ['s', 't'],
    ['d'],
    [file('deleted', 's'), file('deleted', 't'), file('added', 'd')],
    's t',
  ],
])(
  '%s: with the undo it is told what is gone, and what is shown instead',
  (_, before, after, files, told) => {
    const { gone, from } = takenBack(listed('a', ...before), listed('a', ...after), {
      files,
      moves: [],
    })
    // `gone` comes first and `from` last; an undefined `from` adds nothing.
    expect([...gone, from].flatMap((view) => view?.ref ?? []).join(' ')).toBe(told)
  },
)

test('what only has its old name again isn’t gone', () => {
  // `new/a` is missing afterwards too, but lies within the moved `new`; `b` doesn't.
  const moves = [{ from: 'new', to: 'old' }]
  expect(takenBack(listed('new/a', 'b'), listed('old/a'), { files: [], moves }).gone).toMatchObject(
    [{ ref: 'b' }],
  )
})
