import { expect, test } from 'vitest'
import { BODY_W } from '../model/slide-geometry'
import { pageTable } from '../model/table-columns'
import { textWidth } from '../model/text-estimates'
import { fitTable } from './fit-table'

test('in a wide table names are cut before numbers', () => {
  const columns = ['Country', ...Array.from({ length: 11 }, (_, n) => `Recommendation${n}`)]
  const rows = [['Liechtenstein', ...columns.slice(1).map((_, n) => `${(n + 1) * 1234.5}`)]]
  const { pt, widths } = fitTable(columns, rows, BODY_W, 5)
  expect(widths.reduce((sum, share) => sum + share)).toBeCloseTo(1)
  for (const [column, text] of rows[0]!.entries())
    expect(widths[column]! * BODY_W).toBeGreaterThan(textWidth(text.length, pt) + 0.16)
  // One long address doesn't make all the rest small.
  expect(fitTable(['Page', 'n'], [['x'.repeat(90), '1']], BODY_W, 5).pt).toBe(14)
})

test('in the page, type shrinks before a word is cut, but not for an address', () => {
  const german = [
    'Aufgabe',
    'Bearbeitungszeit',
    'Zufriedenheit',
    'Zahlungsbereitschaft',
    'Erfolgsquote',
  ]
  expect(pageTable([german, ['Pay', '1', '2', '0.77', '1']], 41).scale).toBeLessThan(1)
  const { scale, letters } = pageTable([german, ['https://example.org/'.repeat(9)]], 80)
  expect(scale).toBe(1)
  expect(letters.name).toBeGreaterThan(20)
  expect(letters.word).toBeLessThan(40)
})
