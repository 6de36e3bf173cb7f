/*
 * Runs each way of reaching a research question in all three kinds of file, in ever narrower
 * windows, and expects no fault.
 */
import { expect, test } from 'vitest'
import { sharedApp } from './harness'
import { KEYS, KINDS, LENGTHS, playCases, WAYS } from './question-keys'

const open = sharedApp()

test('whatever is pressed at a research question, its ID stays with its words', async () => {
  const app = await open({ '.quillmoor/workspace.json': '{"id":"ws-0123456789","format":1}' })
  // With 16 keys, way 5 gets key 5 in the plan, key 11 in the guide and key (5 + 12) % 16 = 1 in
  // the survey.
  const keys = Object.keys(KEYS)
  const faults: string[] = []
  for (const [n, kind] of KINDS.entries()) {
    await app.page.setViewport({ width: 1500 - 300 * n, height: 800 })
    // Each file has all ways, each with another key.
    const cases = Object.keys(WAYS).map((way, at) => ({
      way,
      key: keys[(at + 6 * n) % keys.length]!,
      length: LENGTHS[(at + n) % LENGTHS.length]!,
    }))
    faults.push(...(await playCases(app, kind.view, kind, cases)))
  }
  expect(faults).toEqual([])
})
