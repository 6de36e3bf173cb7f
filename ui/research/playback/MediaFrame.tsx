/*
 * Shows a recording with its play button, position slider, skip buttons and speed choice. The
 * `playback` object is the shared centre: its ref and event handlers sit on the video element, the
 * components read single values from it through usePlayed, and clicks go back to it as toggle,
 * seek, skip or setRate. No component here keeps its own copy of position or speed. When playing
 * fails, a cover offers the default player in place of the controls row; when just the picture or
 * the sound is missing, the row stays and a notice appears.
 */
import type { ReactNode, RefObject } from 'react'
import { clock } from '../../../core/base/time'
import type { RecordingState } from '../../../core/sessions/model/session'
import { quillmoor } from '../../bridge/quillmoor'
import { Button, IconButton } from '../../kit/Button'
import { Icon } from '../../kit/icons/Icon'
import { PlainSelect } from '../../kit/PlainSelect'
import './playback.css'
import { type Playback, SKIP_SECONDS, SPEEDS } from './playback'
import { usePlayable } from './use-playable'
import { usePlayed, useWholeFile } from './use-playback'

/**
 * `children` stand in the player's row and so vanish with it when playing fails. `onOpenElsewhere`
 * serves both the failure cover and the notice of a missing part.
 */
interface MediaFrameProps {
  playback: Playback
  /** The Session's reference. */
  session: string
  recording: RecordingState
  onOpenElsewhere(): void
  /** More controls in the player's row. */
  children?: ReactNode
}

/** The player of a recording. */
export function MediaFrame(props: MediaFrameProps) {
  const { playback, session, recording, onOpenElsewhere, children } = props
  // The stored length gets another name because the player reports a `duration` of its own, which
  // Scrubber prefers.
  const { kind, duration: knownDuration } = recording
  const failed = usePlayed(playback, ({ failed }) => failed)
  const { version, playable } = usePlayable(session, recording)
  // The video element's source comes from here, built from the Session's recording address and the
  // version that usePlayable gives.
  const address = useWholeFile(playback, quillmoor.media.recordingUrl(session), version)
  const lacks = usePlayed(playback, ({ lacks }) => lacks)
  // A part counts as lost when the file is known to have it. A missing picture in an audio
  // recording is no loss, and while `playable` is not there yet no notice shows.
  const lost = lacks === 'picture' ? playable?.video && kind === 'video' : playable?.audio
  // Audio runs through the same video element, under a cover that toggles like the picture does.
  // That cover is left out of the tab order, as the play button does the same for the keyboard.
  // The failure cover takes its place, so the two never show together.
  return (
    <>
      <div className={`qm-screen qm-screen-${kind}`}>
        <video
          ref={playback.media as RefObject<HTMLVideoElement | null>}
          src={address}
          preload="metadata"
          playsInline
          onClick={playback.toggle}
          {...playback.events}
        />
        {kind === 'audio' && !failed && (
          <button type="button" className="qm-screen-cover" tabIndex={-1} onClick={playback.toggle}>
            <Icon name="play" size={28} />
            <span className="qm-quiet-text">Audio recording</span>
          </button>
        )}
        {failed && (
          <div className="qm-screen-cover" role="alert">
            <p>This recording can't be played in the app.</p>
            <p className="qm-quiet-text">
              Its format isn't supported here; the transcript still works.
            </p>
            <Button onClick={onOpenElsewhere}>Open in the default player</Button>
          </div>
        )}
      </div>
      {!failed && lacks && lost && (
        <div className="qm-player-lacks" role="status">
          <span>The {lacks} of this recording can't be played in the app.</span>
          <Button small onClick={onOpenElsewhere}>
            Open in the default player
          </Button>
        </div>
      )}
      {!failed && (
        <div className="qm-player-row">
          <PlayButton playback={playback} />
          <Scrubber playback={playback} knownDuration={knownDuration} />
          {children && <span className="qm-player-more">{children}</span>}
        </div>
      )}
    </>
  )
}

/**
 * The label names what a press will do, not the present state, and changes together with the icon.
 */
function PlayButton({ playback }: { playback: Playback }) {
  const playing = usePlayed(playback, ({ playing }) => playing)
  const does = playing ? 'Pause' : 'Play'
  return (
    <IconButton
      icon={playing ? 'pause' : 'play'}
      size={12}
      label={does}
      title={`${does} (Space)`}
      onClick={playback.toggle}
    />
  )
}

/**
 * A controlled slider: a drag calls playback.seek, and the thumb follows the time that playback
 * reports.
 */
function Scrubber({
  playback,
  knownDuration,
}: {
  playback: Playback
  /** Seconds as stored with the recording, until the player knows them. */
  knownDuration: number | null
}) {
  // The player's own length comes first, then the stored one, then 0. At 0 the slider has no range
  // and the time is held at 0 too.
  const duration = usePlayed(playback, ({ duration }) => duration) ?? knownDuration ?? 0
  // Tenths match the slider's step. Rounding can pass the end, so the length caps it: at 12.36 of
  // 12.36 seconds the rounded 12.4 becomes 12.36 again. It needs `duration` from the line above.
  const time = usePlayed(playback, ({ time }) => Math.min(Math.round(time * 10) / 10, duration))
  // The played share goes to the stylesheet as a percentage: 30 of 120 seconds gives 25%. The test
  // for a length above 0 avoids dividing by zero.
  return (
    <>
      <span className="qm-player-time">
        {clock(time)} <span>/ {clock(duration)}</span>
      </span>
      <input
        type="range"
        aria-label="Position"
        aria-valuetext={clock(time)}
        min={0}
        max={duration}
        step={0.1}
        value={time}
        style={{ '--qm-played': `${duration > 0 ? (time / duration) * 100 : 0}%` } as object}
        onChange={(event) => playback.seek(Number(event.target.value))}
      />
    </>
  )
}

/** Skipping and speed. */
export function PlaybackControls({ playback }: { playback: Playback }) {
  // A failure disables these controls but leaves them in place, unlike the player's row in
  // MediaFrame.
  const failed = usePlayed(playback, ({ failed }) => failed)
  const rate = usePlayed(playback, ({ rate }) => rate)
  // Both buttons call the same skip, with a negative number for back. Their labels follow
  // SKIP_SECONDS while the titles spell the seconds out, so a change to the constant has to reach
  // the titles too.
  return (
    <>
      <Button
        kind="quiet"
        small
        disabled={failed}
        title="Back 5 seconds (←)"
        data-press-on
        onClick={() => playback.skip(-SKIP_SECONDS)}
      >
        −{SKIP_SECONDS}s
      </Button>
      <Button
        kind="quiet"
        small
        disabled={failed}
        title="Forward 5 seconds (→)"
        data-press-on
        onClick={() => playback.skip(SKIP_SECONDS)}
      >
        +{SKIP_SECONDS}s
      </Button>
      <span className="qm-select qm-player-speed">
        <PlainSelect
          aria-label="Speed"
          title="Playback speed"
          disabled={failed}
          value={rate}
          onChange={({ target }) => {
            // The select gives its value as text, so it is turned back into one of the SPEEDS
            // numbers.
            playback.setRate(Number(target.value))
            // Chosen with the mouse, it would keep the page's keys.
            if (!target.matches(':focus-visible')) target.blur()
          }}
        >
          {SPEEDS.map((speed) => (
            <option key={speed} value={speed}>
              {speed}×
            </option>
          ))}
        </PlainSelect>
        <Icon name="chevron-down" size={12} />
      </span>
    </>
  )
}
