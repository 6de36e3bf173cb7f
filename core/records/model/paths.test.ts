/*
 * Checks that RECORD_PART matches files inside record folders and passes over loose ones.
 */
import { expect, test } from 'vitest'
import { RECORD_PART } from './paths'

test('a file that a record is made of is told from one that waits to be imported', () => {
  const isPart = (path: string) => RECORD_PART.test(path)
  expect(
    [
      'studies/trips/sessions/ana/recording.mp4',
      'studies/trips/images/map.png',
      'reports/brands/logo.png',
    ].filter(isPart),
  ).toHaveLength(3)
  // A file lying directly in `sessions` or in the Study folder belongs to no record yet.
  expect(
    ['Interviews 2025/Ana.mp4', 'studies/trips/Ana.mp4', 'studies/trips/sessions/Ana.mp4'].filter(
      isPart,
    ),
  ).toEqual([])
})
