import { beforeEach, expect, test, vi } from 'vitest'
import { createPlayback, NO_PLAYBACK } from './playback'

/** As far as a playhead knows a media element. */
class FakeMedia {
  currentTime = 0
  /**
   * NaN is what a media element reports before its metadata, so `seek` has no upper end until a
   * test sets a number.
   */
  duration = Number.NaN
  paused = true
  playbackRate = 1
  play = vi.fn(async () => {})
  pause = vi.fn()
}

let frames: (() => void)[] = []
beforeEach(() => {
  frames = []
  vi.stubGlobal('requestAnimationFrame', (next: () => void) => frames.push(next))
  // Dropping the whole queue is enough, as the playhead cancels its pending frame before it asks
  // for another.
  vi.stubGlobal('cancelAnimationFrame', () => {
    frames = []
  })
})

function withMedia() {
  const playback = createPlayback()
  const media = new FakeMedia()
  playback.media.current = media as unknown as HTMLMediaElement
  return { playback, media }
}

test('a place outside the recording is one at its ends', () => {
  const { playback, media } = withMedia()
  playback.seek(90)
  expect(playback.time).toBe(90)
  media.duration = 60
  playback.events.onLoadedMetadata()
  playback.seek(90)
  expect([playback.duration, playback.time]).toEqual([60, 60])
  playback.skip(-70)
  expect(playback.time).toBe(0)
})

test('a speed chosen early holds for what is loaded later', () => {
  const { playback, media } = withMedia()
  playback.setRate(1.5)
  // Put back to 1, so that only the metadata handler can make it 1.5 again.
  media.playbackRate = 1
  playback.events.onLoadedMetadata()
  expect(media.playbackRate).toBe(1.5)
})

test('time is followed only while it plays and somebody looks', () => {
  const { playback, media } = withMedia()
  const stop = playback.subscribe(() => {})
  expect(frames).toHaveLength(0)
  playback.events.onPlay()
  media.currentTime = 2
  frames.shift()?.()
  expect([playback.time, frames.length]).toEqual([2, 1])
  stop()
  // The frame asked for before `stop` still runs, but finds no listener and asks for no other.
  frames.shift()?.()
  expect(frames).toHaveLength(0)
})

test('what failed is not played until it loads again', () => {
  const { playback, media } = withMedia()
  playback.events.onError()
  playback.toggle()
  expect(media.play).not.toHaveBeenCalled()
  playback.events.onLoadedMetadata()
  playback.toggle()
  expect(media.play).toHaveBeenCalledOnce()
})

test('without a recording no time ever comes', () => {
  NO_PLAYBACK.seek(5)
  expect(NO_PLAYBACK.time).toBe(Number.NEGATIVE_INFINITY)
})
