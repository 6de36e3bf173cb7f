/*
 * Checks how files of synced drives are told apart by size and blocks, how downloads are shared,
 * and how uses are counted. Downloads and uses are kept per process, so each test ends its own
 * listeners and uses.
 */
import { truncate, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import {
  download,
  downloadedShare,
  evict,
  freeUpUnsupported,
  markInUse,
  onPlaceChanged,
  useOf,
  whereaboutsOf,
  whileInUse,
} from './cloud-files'

// Blocks have 512 bytes: 5 of them are 2,560 of 10,240, a quarter. 24 blocks exceed the size, so
// nothing is left to fetch, and an empty file needs no blocks to be here.
test.each([
  [{ size: 10_240, blocks: 0 }, 'cloud', null],
  [{ size: 10_240, blocks: 5 }, 'here', 0.25],
  [{ size: 10_240, blocks: 24 }, 'here', null],
  [{ size: 0, blocks: 0 }, 'here', null],
])('%o is %s', (sizes, place, share) => {
  expect(whereaboutsOf('/x', sizes)).toBe(place)
  expect(downloadedShare(sizes)).toBe(share)
})

test('a file is downloaded once for everybody who waits, and they are told once', async () => {
  const file = join(await temporaryFolder(), 'call.mp4')
  await writeFile(file, '')
  // Lengthens the file without writing its content.
  await truncate(file, 1_000_000)
  const told = vi.fn()
  const stop = onPlaceChanged(told)
  const running = download(file)
  expect(download(file)).toBe(running)
  expect(whereaboutsOf(file, { size: 1_000_000, blocks: 0 })).toBe('downloading')
  await running
  await expect(download(`${file}.gone`)).rejects.toThrow('ENOENT')
  // A failed download is told as well, since the place is no longer “downloading”.
  expect(told.mock.calls).toEqual([[file], [`${file}.gone`]])
  stop()
})

test('a recording in use says for what', async () => {
  const stopPlaying = markInUse('/x', 'playing')
  await whileInUse('/x', 'transcribing', () => {
    expect(useOf('/x')).toBe('playing')
    stopPlaying()
    // The second call must do nothing: `playing` is no longer in the list, so another removal
    // would take `transcribing` out instead.
    stopPlaying()
    expect(useOf('/x')).toBe('transcribing')
  })
  expect(useOf('/x')).toBeNull()
})

test('only some drives free up files from here, and only on macOS', async () => {
  expect(freeUpUnsupported('iCloud Drive')).toBeNull()
  expect(freeUpUnsupported('OneDrive')).toBe(
    'Use Finder → Remove Download for this drive (OneDrive).',
  )
  if (process.platform !== 'darwin') expect(await evict('/x')).toBe(false)
})
