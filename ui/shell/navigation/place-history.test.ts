/*
 * Checks the Back and Forward history with places written as short texts. `place` turns a text
 * into a place, `go` visits several in a row from an empty history, and `show` writes the result
 * out again, so a whole history compares as one line.
 */
import { expect, test } from 'vitest'
import { viewKey } from '../../../core/kernel/model/navigation'
import type { PlacedView } from '../../kit/view'
import {
  emptyHistory,
  movedKey,
  type PlaceHistory,
  rekey,
  remember,
  stepInHistory,
  visit,
  type WindowPlace,
} from './place-history'

/** `a.md` is a file; `S01`, `S01@60` and `S01@60+n` a Session, at a time, at a Note. */
function place(text: string): WindowPlace {
  // `S01@60+n` gives the reference `S01`, the time 60 and the note `n`. A note without a time is
  // dropped, and a dot makes the text a file.
  const [, ref = '', time, note] = /^([^@+]+)(?:@(\d+))?(?:\+(.+))?$/.exec(text) ?? []
  if (ref.includes('.')) return { key: ref }
  const view: PlacedView = { id: 'session', ref, title: ref }
  if (time) view.at = note ? { time: Number(time), note } : { time: Number(time) }
  return { key: viewKey(view), view }
}

const go = (texts: string) =>
  texts.split(' ').reduce((history, text) => visit(history, place(text)), emptyHistory)

/** The current place stands in brackets. */
const show = ({ places, index }: PlaceHistory) =>
  places
    .map(({ key, view }, at) => {
      const text = [
        view?.ref ?? key,
        view?.at ? `@${view.at.time}` : '',
        view?.at?.note ? `+${view.at.note}` : '',
      ].join('')
      return at === index ? `[${text}]` : text
    })
    .join(' ')

test.each([
  ['a.md S01 S01', 'a.md [S01]'],
  ['S01 S01@60 S01@60 S01@60+n', 'S01 S01@60 [S01@60+n]'],
  ['S01@60 S01', '[S01@60]'],
])('going to %s leaves %s', (visits, places) => {
  expect(show(go(visits))).toBe(places)
})

test('back and forward, with what was left behind', () => {
  // The time 9 is written into `S02` before the step leaves it, so Forward would find it there.
  const [back, shown] = stepInHistory(remember(go('a.md S01@60 S02'), { time: 9 }), -1)!
  expect(show(back)).toBe('a.md [S01@60] S02@9')
  expect(shown.view?.at).toEqual({ time: 60 })
  // A visit from the middle cuts off what lay ahead, here `S02@9`.
  expect(show(visit(back, place('b.md')))).toBe('a.md S01@60 [b.md]')
  expect(stepInHistory(go('a.md'), 1)).toBeNull()
  expect(stepInHistory(go('a.md'), -1)).toBeNull()
})

test('a place opened to play is only shown when gone back to', () => {
  const played = place('S01@60')
  played.view!.at!.play = true
  const history = visit(visit(emptyHistory, played), place('a.md'))
  expect(stepInHistory(history, -1)![1].view?.at).toEqual({ time: 60 })
})

test('a hundred places are kept', () => {
  // The visits run from `0.md` to `100.md`; the oldest falls out, and the index ends at 99, not
  // 100.
  const history = go(Array.from({ length: 101 }, (_, n) => `${n}.md`).join(' '))
  expect([history.places.length, history.index, history.places[0]?.key]).toEqual([100, 99, '1.md'])
})

test('places follow a renamed folder, and twins merge', () => {
  const history = go('new/a.md old/a.md old/b.md old/a.md')
  // The first two places both become `new/a.md` and merge, which takes the index from 1 to 0. The
  // last one has `new/b.md` in between and stays.
  const moved = rekey({ ...history, index: 1 }, (key) => movedKey(key, 'old', 'new'))
  expect(show(moved)).toBe('[new/a.md] new/b.md new/a.md')
  // `ol` is only part of a folder's name, so no key changes and the very same history comes back.
  expect(rekey(history, (key) => movedKey(key, 'ol', 'x'))).toBe(history)
})
