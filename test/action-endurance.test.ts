import { expect, test } from 'vitest'
import { playActions } from '../scripts/endurance/actions/run-actions'

// `npm run endurance` plays all that may come after an action, a Sync among it.
test('whatever is done is undone as a whole, and done again', async () => {
  const found = await playActions({ steps: ['undo, and undo that'] })
  expect(found.faults).toEqual([])
})
