/*
 * Draws the form controls that decide how a recording is imported: copied or referenced,
 * transcribed or not, and split into how many voices. It holds no state of its own: the present
 * choices come in as `options`, and a control reports only the field it changed through
 * `onChange`. The probe and `shared` decide what can be used: the speaker count appears once sound
 * was found, and a shared Workspace rules out the reference.
 */
import { formatBytes } from '../../core/base/text'
import type { RecordingProbe } from '../../core/sessions/model/import'
import { MAX_SPEAKERS } from '../../core/sessions/model/session'
import { Checkbox, Labelled, Radio, Select } from '../kit/fields'

export interface RecordingOptions {
  mode: 'copy' | 'reference'
  transcribe: boolean
  /** How many people speak; 0 when nobody is sure. */
  speakers: number
}

/** Until somebody chooses. */
export const USUAL_RECORDING_OPTIONS: RecordingOptions = {
  mode: 'copy',
  transcribe: true,
  speakers: 2,
}

interface RecordingChoicesProps {
  /** Null while the file is being read. */
  probe: RecordingProbe | null
  /** "in <drive>" or "via git": teammates need a copy. */
  shared: string | null
  options: RecordingOptions
  /**
   * Gets just the field that changed, so the parent has to merge it into `options`. The third
   * numbered speaker option has no `value`, so its text "3" is what arrives, and `Number` makes it
   * `{ speakers: 3 }`.
   */
  onChange(change: Partial<RecordingOptions>): void
}

/** Where a recording is kept, and whether it is transcribed. */
export function RecordingChoices({ probe, shared, options, onChange }: RecordingChoicesProps) {
  const { mode, transcribe, speakers } = options
  // No probe counts as no sound yet, which keeps the checkbox disabled while the file is read. It
  // still shows its tick then, through `hasSound || !probe`, and loses it only when a probe found
  // no audio. `transcribe` itself isn't changed by that.
  const hasSound = probe?.audio === true
  return (
    <>
      <fieldset className="qm-import-choices" aria-label="Recording">
        <Radio name="mode" checked={mode === 'copy'} onChange={() => onChange({ mode: 'copy' })}>
          Copy into the Workspace
          <small> · {probe ? `uses ${formatBytes(probe.size)}` : 'self-contained'}</small>
        </Radio>
        <Radio
          name="mode"
          disabled={shared !== null}
          checked={mode === 'reference'}
          onChange={() => onChange({ mode: 'reference' })}
        >
          Reference it where it is
          <small>
            {shared
              ? ` · not in a Workspace shared ${shared}: your teammates couldn't play it`
              : ' · no copy; only this Mac can play it'}
          </small>
        </Radio>
      </fieldset>
      <Checkbox
        disabled={!hasSound}
        checked={transcribe && (hasSound || !probe)}
        onChange={({ target }) => onChange({ transcribe: target.checked })}
      >
        Transcribe after import
        {probe && !hasSound && <small> · the recording has no sound</small>}
      </Checkbox>
      {hasSound && (
        <Labelled label="Speakers">
          <span className="qm-import-speakers">
            <Select
              title="How many people speak in the recording, so transcription can tell them apart"
              value={speakers}
              onChange={({ target }) => onChange({ speakers: Number(target.value) })}
            >
              <option value={0}>Not sure</option>
              {Array.from({ length: MAX_SPEAKERS }, (_, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: they are numbers
                <option key={at}>{at + 1}</option>
              ))}
            </Select>
            <span className="qm-quiet-text">
              {speakers === 0
                ? 'Transcription tells by the voices how many there are.'
                : 'The person you spoke with and you, unless more joined. Transcription splits the voices into this many.'}
            </span>
          </span>
        </Labelled>
      )}
    </>
  )
}
