/*
 * Pins the exact wording of `linkedSentences` for three mixes: no recordings, three linked with
 * one elsewhere, and two elsewhere with one missing.
 */
import { expect, test } from 'vitest'
import type { LinkedRecording } from '../../../core/sessions/model/linked-recordings'
import { linkedSentences } from './linked-sentences'

/**
 * The slots stay empty, which is enough because only the lengths are read.
 */
const some = (count: number) => new Array<LinkedRecording>(count)

test.each([
  [0, 0, 0, ''],
  [
    3,
    1,
    0,
    "3 recordings in this Workspace are linked from this Mac, so teammates can't play them. One is on another Mac: whoever has it can copy it in.",
  ],
  [
    0,
    2,
    1,
    '2 recordings in this Workspace are on another Mac: whoever has them can copy them in. One recording linked from this Mac is missing: put it back where it was, or import it again.',
  ],
])('%i linked from here, %i from elsewhere, %i missing', (here, elsewhere, missing, text) => {
  // An exact match, so spaces between sentences count too.
  expect(
    linkedSentences({ here: some(here), elsewhere: some(elsewhere), missing: some(missing) }),
  ).toBe(text)
})
