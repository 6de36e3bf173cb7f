/*
 * Pins down the text and tones that readers see for table cells, single figures and chart
 * descriptions. Most checks are tables of input and exact output, so a change in rounding, signs
 * or wording fails here. Figures go through two steps, first reading a file's content and then
 * formatting it, and content without a number must stop at the first.
 */
import { expect, test } from 'vitest'
import { chartAlt } from './analysis-records'
import { type ColumnFormat, cellTones, formatCell, numericColumn } from './cell-text'
import { formatValue, quantValue } from './figure-text'

// A number as format is a count of decimals, kept within 0 to 6: 9 gives six and -1 gives none.
// Text that is no number stays as it is, but `NA` becomes empty.
test.each<[cell: string, format: ColumnFormat | undefined, text: string]>([
  ['0.652', 'percent', '65%'],
  ['0.285', 'percent', '29%'], // 0.285 * 100 is less than 28.5
  ['-0.125', 'percent', '-13%'],
  ['0.005', 'percent', '0.5%'],
  ['0', 'percent', '0%'],
  ['12.5', 'percent', '1,250%'],
  ['1e-05', 'percent', '0%'],
  ['3.14159265', 'number', '3.141593'],
  ['1234.5', 'number', '1,234.5'],
  ['0.5', 2, '0.50'],
  ['1', 9, '1.000000'],
  ['1', -1, '1'],
  ['0.123', 'change', '▲ 0.12'],
  ['-12.345', 'change_lower', '▼ 12.3'],
  ['0.004', 'change', '= 0'],
  ['TRUE', 'sig', '*'],
  ['FALSE', 'sig', ''],
  ['n/a', 'percent', 'n/a'],
  ['NA', 'label', ''],
  ['0.5', undefined, '0.5'],
])('the cell %s as %s reads “%s”', (cell, format, text) => {
  expect(formatCell(cell, format)).toBe(text)
})

test('a column holds numbers when each of its filled cells is one', () => {
  expect(numericColumn(['1', 'NA', '', '2.5'])).toBe(true)
  expect(numericColumn(['1', 'n/a'])).toBe(false)
  // Without a single filled cell there is nothing to judge by, so the column is not numeric.
  expect(numericColumn(['', 'NA'])).toBe(false)
  expect(numericColumn(['1'], 'label')).toBe(false)
})

test('a change and the mark of its significance have one tone', () => {
  // `constructor` is also a property that plain objects inherit, so looking up its format must not
  // find that one.
  const columns = ['constructor', 'time', 'sig', 'share', 'n', 'sig 2']
  // Each mark belongs to the nearest change before it, even across `n`. In row b, `FALSE` makes -3
  // neutral, and 0.001 is neutral despite `TRUE` because it shows as zero.
  const rows = [
    ['a', '-3', 'TRUE', '-3', '1', 'TRUE'],
    ['b', '-3', 'FALSE', '0.001', '1', 'TRUE'],
    ['c', 'n/a', 'TRUE', '2', '1', 'TRUE'],
  ]
  const formats = { time: 'change_lower', sig: 'sig', share: 'change', 'sig 2': 'sig' } as const
  expect(cellTones(columns, rows, formats)).toEqual([
    [null, 'better', 'better', 'worse', null, 'worse'],
    [null, 'neutral', 'neutral', 'neutral', null, 'neutral'],
    [null, null, null, 'better', null, 'better'],
  ])
})

// 65.2 less 88.0 gives the 22.8 points. A blank label falls back to "was", and an interval without
// exactly two ends is dropped.
test.each([
  [
    { value: 0.652, ci: [0.59, 0.7], compare: { value: 0.88, label: ' ' } },
    ['65.2%', '95% CI 59.0–70.0%', 'was 88.0% (▼ 22.8 pts)'],
  ],
  [
    { value: 1234, format: 'number', compare: { value: 1200, label: 'in 2024' } },
    ['1,234', null, 'in 2024 1,200 (▲ 34)'],
  ],
  [
    { value: 0.6501, ci: [1, 2, 3], compare: { value: 0.6499 } },
    ['65.0%', null, 'was 65.0% (no change)'],
  ],
  [{ value: 2.5, format: 'number', digits: 200 }, ['2.500000', null, null]],
  [{ value: 2.5, format: 'number', digits: -1 }, ['3', null, null]],
])('the figure %j reads well', (file, [value, ci, compare]) => {
  expect(formatValue(quantValue(file)!)).toEqual({ value, ci, compare })
})

test('a file without a number is no figure', () => {
  // The string `'0.5'` is refused too: a figure's value must be a real number, unlike a table's
  // cells.
  for (const file of [null, [], { value: '0.5' }, { value: null }])
    expect(quantValue(file)).toBeNull()
})

// A full stop is added only where the title has no closing mark, and `？` and `؟` count as such.
test.each([
  ['Prices', 'Prices. Too dear: 4'],
  ['How are prices?', 'How are prices? Too dear: 4'],
  ['価格に満足していますか？', '価格に満足していますか？ Too dear: 4'],
  ['ما مدى رضاك عن الأسعار؟', 'ما مدى رضاك عن الأسعار؟ Too dear: 4'],
])('the numbers of “%s” follow as a sentence of their own', (title, alt) => {
  expect(chartAlt({ title, numbers: 'Too dear: 4' })).toBe(alt)
})
