import type { RefObject } from 'react'

/**
 * The one playhead of a Session's page. Everything that follows it reads it
 * here, so a page isn't drawn again for each frame: see `usePlayed`.
 */
export interface Playback {
  /** Filled while the player shows. */
  readonly media: RefObject<HTMLMediaElement | null>
  /** Seconds; before every Note where nothing can play. */
  readonly time: number
  /** Null until the recording says it. */
  readonly duration: number | null
  readonly playing: boolean
  /** 1 is the speed it was recorded at. */
  readonly rate: number
  /** The recording can't be played here. */
  readonly failed: boolean
  /** What the player doesn't give of a recording that it plays, whether or not there is any. */
  readonly lacks: 'picture' | 'sound' | null
  toggle(): void
  /** Starts playing unless it plays already. */
  play(): void
  pause(): void
  seek(time: number): void
  skip(seconds: number): void
  setRate(rate: number): void
  /** For the media element. */
  readonly events: Readonly<Record<MediaEvent, () => void>>
  /** Tells of every change, while playing at each frame. */
  subscribe(listener: () => void): () => void
}

type MediaEvent =
  'onPlay' | 'onPause' | 'onEnded' | 'onTimeUpdate' | 'onSeeked' | 'onLoadedMetadata' | 'onError'

/** How far the buttons and the arrow keys go. */
export const SKIP_SECONDS = 5
export const SPEEDS = [0.5, 0.75, 1, 1.25, 1.5, 1.75, 2] as const

/** Played without any sound for so long, a recording has none for the player. */
const HEARD_SECONDS = 0.5

/** What the window's browser tells beyond the standard. */
interface Decoding {
  webkitAudioDecodedByteCount?: number
}

class Playhead implements Playback {
  readonly media: Playback['media'] = { current: null }
  time = 0
  duration: number | null = null
  playing = false
  rate = 1
  failed = false
  lacks: Playback['lacks'] = null
  /** Where it began to play, to hear whether there is sound. */
  #playedFrom: number | null = null
  readonly #listeners = new Set<() => void>()
  #frame = 0

  // A refused start needs no words: nothing plays, and the button says so.
  play = () => {
    if (this.media.current?.paused && !this.failed) this.media.current.play().catch(() => {})
  }
  pause = () => this.media.current?.pause()
  toggle = () => (this.media.current?.paused ? this.play() : this.pause())
  seek = (time: number) => {
    const media = this.media.current
    if (!media) return
    if (this.failed) {
      // Nothing plays, but there is a place to stand on.
      this.time = Math.max(0, time)
      this.#tell()
      return
    }
    const most = Number.isFinite(media.duration) ? media.duration : Number.POSITIVE_INFINITY
    media.currentTime = Math.min(Math.max(0, time), most)
    this.#takeTime()
  }
  skip = (seconds: number) => this.seek(this.time + seconds)
  setRate = (rate: number) => {
    this.rate = rate
    if (this.media.current) this.media.current.playbackRate = rate
    this.#tell()
  }

  subscribe = (listener: () => void) => {
    this.#listeners.add(listener)
    this.#follow()
    return () => void this.#listeners.delete(listener)
  }

  readonly events: Playback['events'] = {
    onPlay: () => this.#setPlaying(true),
    onPause: () => this.#setPlaying(false),
    onEnded: () => this.#setPlaying(false),
    onTimeUpdate: () => {
      this.#listen()
      this.#takeTime()
    },
    onSeeked: () => this.#takeTime(),
    onLoadedMetadata: () => {
      const media = this.media.current
      if (!media) return
      if (Number.isFinite(media.duration)) this.duration = media.duration
      media.playbackRate = this.rate
      this.failed = false
      this.lacks = (media as HTMLVideoElement).videoWidth === 0 ? 'picture' : null
      this.#tell()
    },
    onError: () => {
      this.failed = true
      this.#tell()
    },
  }

  /** Sound that can't be decoded is left out without an error. */
  #listen() {
    const media = this.media.current as (HTMLVideoElement & Decoding) | null
    if (!media || !this.playing || this.lacks) return
    this.#playedFrom ??= media.currentTime
    if (media.currentTime < this.#playedFrom + HEARD_SECONDS) return
    if (media.webkitAudioDecodedByteCount !== 0) return
    this.lacks = 'sound'
    this.#tell()
  }

  #setPlaying(playing: boolean) {
    this.playing = playing
    this.#playedFrom = null
    this.#follow()
    this.#tell()
  }

  /** Reads the time at each frame, as long as it moves and somebody looks. */
  #follow = () => {
    cancelAnimationFrame(this.#frame)
    if (!this.playing || this.#listeners.size === 0) return
    this.#frame = requestAnimationFrame(() => {
      this.#takeTime()
      this.#follow()
    })
  }

  #takeTime() {
    const time = this.media.current?.currentTime ?? this.time
    if (time === this.time) return
    this.time = time
    this.#tell()
  }

  #tell() {
    for (const listener of [...this.#listeners]) listener()
  }
}

export const createPlayback = (): Playback => new Playhead()

const nothing = () => {}

/** For pages without a recording. */
export const NO_PLAYBACK: Playback = {
  media: { current: null },
  time: Number.NEGATIVE_INFINITY,
  duration: null,
  playing: false,
  rate: 1,
  failed: true,
  lacks: null,
  toggle: nothing,
  play: nothing,
  pause: nothing,
  seek: nothing,
  skip: nothing,
  setRate: nothing,
  events: {
    onPlay: nothing,
    onPause: nothing,
    onEnded: nothing,
    onTimeUpdate: nothing,
    onSeeked: nothing,
    onLoadedMetadata: nothing,
    onError: nothing,
  },
  subscribe: () => nothing,
}
