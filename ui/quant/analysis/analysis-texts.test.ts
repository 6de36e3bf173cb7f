/*
 * Pins the wording of stale reasons and output counts, and which console error still counts as the
 * latest.
 */
import { expect, test } from 'vitest'
import type { QuantResult } from '../../../core/quant/model/analysis-records'
import { outputsLine, staleLine } from './analysis-texts'
import { lastError } from './console-text'

// The dataset's name comes from the folder above the file, and a reason with no known start is
// only capitalised.
test.each([
  ['analysis.R changed', 'Script changed since the last run'],
  ['studies/s/surveys/prices/data.csv is gone', 'Data gone: prices'],
  ['studies/s/surveys/bygone/data.csv changed', 'Data changed since the last run: bygone'],
  ['the charts were drawn in another brand', 'The charts were drawn in another brand'],
])('%s reads “%s”', (reason, text) => expect(staleLine(reason)).toBe(text))

test('outputs are counted by kind, tables first', () => {
  // Only `kind` is read by outputsLine, so the cast can leave out the rest.
  const outputs = ['chart', 'value', 'chart', 'table'].map((kind) => ({ kind }) as QuantResult)
  expect(outputsLine({ outputs })).toBe('1 table, 2 charts, 1 figure')
  expect(outputsLine({ outputs: [] })).toBe('No outputs')
})

test('only an error of the latest input is left to fix', () => {
  const failed = [
    { kind: 'input', text: 'x' },
    { kind: 'error', text: "object 'x' not found" },
  ] as const
  expect(lastError(failed)).toBe("object 'x' not found")
  // A newer input without an error hides the older error.
  expect(lastError([...failed, { kind: 'input', text: '1' }])).toBe(null)
})
