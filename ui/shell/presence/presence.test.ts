import { expect, test } from 'vitest'
import { ago, names, presentAt, type Teammate, where } from './presence'

const MINUTE = 60_000

test.each([
  [-5, 'now'],
  [0, 'now'],
  [59, '59 min ago'],
  [60, '1 h ago'],
  [119, '1 h ago'],
])('%i minutes since reads %s', (minutes, text) => {
  expect(ago(0, minutes * MINUTE)).toBe(text)
})

test('names and places in words', () => {
  expect([[], ['A'], ['A', 'B'], ['A', 'B', 'C']].map(names)).toEqual([
    '',
    'A',
    'A and B',
    'A, B and C',
  ])
  expect(where({ view: 'Synthesis', title: 'Synthesis' })).toBe('Synthesis')
  expect(where({ view: 'Session', title: 'Clinic' })).toBe('Session “Clinic”')
  expect(where({ view: '', title: '' })).toBe('Home')
})

test('a teammate in a view is not at the file behind it', () => {
  const mate = (name: string, target: Teammate['target']) =>
    ({ name, target, path: 'studies/a/plan/plan.md' }) as Teammate
  const others = [mate('Ana', { id: 'research.plan', ref: 'a' }), mate('Ben', null)]
  const at = (place: Parameters<typeof presentAt>[1]) => presentAt(others, place).map((p) => p.name)
  expect(at({ file: 'studies/a/plan/plan.md' })).toEqual(['Ben'])
  expect(at({ view: { id: 'research.plan', ref: 'a' } })).toEqual(['Ana'])
  expect(at({})).toEqual([])
})
