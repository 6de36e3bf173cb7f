/*
 * Checks followItems with short lists written as one text, parted by "|".
 */
import { expect, test } from 'vitest'
import { followItems } from './follow-items'

// Places count from 0: "0 -1 1" says that A stayed, B is gone and C moved up from 2 to 1.
test.each([
  ['reworded', 'Who are you?|How old?', 'Who are you, really?|How old?', '0 1'],
  ['in words of its own', 'A|What colour?|B', 'A|Which hue?|B', '0 1 2'],
  ['one more above', 'A|B', 'New|A|B', '1 2'],
  ['moved', 'A|B|C', 'C|A|B', '1 2 0'],
  ['gone', 'A|B|C', 'A|C', '0 -1 1'],
  ['reworded below a new one', 'Start|How old are you?', 'Start|Why?|How old are you now?', '0 2'],
  ['two of one name', 'Other|Other', 'Other|Other|Other', '0 1'],
])('%s', (_what, before, after, places) => {
  expect(followItems(before.split('|'), after.split('|')).join(' ')).toBe(places)
})
