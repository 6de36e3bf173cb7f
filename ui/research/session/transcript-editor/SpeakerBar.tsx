/*
 * Lists the speakers with their numbers of lines. A click swaps a speaker's tag for a rename
 * field, and a separate question merges one speaker into another; both end in a TranscriptEdit
 * passed to onEdit. Lines without a speaker are counted under null, which is shown as No speaker
 * and keyed by an empty string. SpeakerNames renders the datalist that the rename field refers to
 * by id.
 */
import { useState } from 'react'
import { figure, plural } from '../../../../core/base/text'
import type { TranscriptEdit } from '../../../../core/sessions/model/transcript'
import { Button } from '../../../kit/Button'
import { fieldKeys } from '../../../kit/field-keys'
import { Select } from '../../../kit/fields'
import { Icon } from '../../../kit/icons/Icon'
import { selectAll } from '../../../kit/take-focus'
import type { speakerCounts } from './lines'
import { SpeakerQuestion } from './SpeakerQuestion'

/**
 * Pairs of a speaker and a line count, typed from the function that makes them so that the two
 * can't drift apart.
 */
type Counts = ReturnType<typeof speakerCounts>

/** Offered before the names in the transcript. */
const SUGGESTED_NAMES = ['Interviewer']

/** What speaker fields suggest. */
export const SpeakerNames = ({
  id,
  speakers,
}: {
  id: string
  /**
   * Null is left out and repeats collapse in the Set, so a transcript that already has an
   * Interviewer lists the name once.
   */
  speakers: readonly (string | null)[]
}) => (
  <datalist id={id}>
    {[...new Set([...SUGGESTED_NAMES, ...speakers.filter((name) => name !== null)])].map((name) => (
      <option key={name}>{name}</option>
    ))}
  </datalist>
)

interface SpeakerBarProps {
  counts: Counts
  /** Id of the list of names that speaker fields suggest. */
  names: string
  /** False: refused, which the window has said. */
  onEdit(edit: TranscriptEdit): Promise<boolean>
}

/** Who speaks: renamed everywhere at once, or two that are one brought together. */
export function SpeakerBar({ counts, names, onEdit }: SpeakerBarProps) {
  /** In place of a speaker's tag; undefined for none, as null has lines too. */
  const [renaming, setRenaming] = useState<string | null | undefined>(undefined)
  const [merging, setMerging] = useState(false)
  return (
    <div className="qm-speaker-bar">
      <span className="qm-quiet-text">Speakers</span>
      {counts.map(([speaker, lines]) =>
        renaming === speaker ? (
          <RenameField
            key={speaker ?? ''}
            speaker={speaker}
            names={names}
            onRename={(to) => onEdit({ kind: 'renameSpeaker', from: speaker, to })}
            onClose={() => setRenaming((now) => (now === speaker ? undefined : now))}
          />
        ) : (
          <Button
            key={speaker ?? ''}
            small
            title={`Rename ${speaker ?? 'the unnamed speaker'} in all ${plural(lines, 'line')}`}
            onClick={() => setRenaming(speaker)}
          >
            <span className="qm-cut">{speaker ?? 'No speaker'}</span>
            <small>{figure(lines)}</small>
            <Icon name="edit" size={11} />
          </Button>
        ),
      )}
      {counts.length > 1 && !merging && (
        <Button
          kind="quiet"
          small
          title="Speaker separation heard one voice as two? Give all of one speaker's lines to another."
          onClick={() => {
            // Undefined closes the rename field; null would open the one for the unnamed speaker.
            setRenaming(undefined)
            setMerging(true)
          }}
        >
          Merge speakers…
        </Button>
      )}
      {counts.length > 1 && merging && (
        <MergeSpeakers
          counts={counts}
          onMerge={(from, into) => onEdit({ kind: 'mergeSpeakers', from, into })}
          onClose={() => setMerging(false)}
        />
      )}
    </div>
  )
}

interface RenameFieldProps {
  speaker: string | null
  names: string
  onRename(to: string): Promise<boolean>
  /**
   * Runs after an awaited rename, by which time another speaker's field may be open. SpeakerBar
   * therefore clears renaming only if it still holds this speaker.
   */
  onClose(): void
}

/**
 * The input is uncontrolled, so what was typed survives a render while an edit is pending or after
 * it was refused.
 */
const RenameField = ({ speaker, names, onRename, onClose }: RenameFieldProps) => (
  <input
    ref={selectAll}
    className="qm-field qm-rename-speaker"
    list={names}
    defaultValue={speaker ?? ''}
    placeholder="Name, e.g. P07"
    aria-label={`Rename ${speaker ?? 'unnamed speaker'}`}
    onBlur={async ({ target }) => {
      // Trimmed before comparing, so leaving Ana as it was, or with only spaces added, closes the
      // field without sending an edit.
      const to = target.value.trim()
      // A refused name stays, to be tried again.
      if (to === (speaker ?? '') || (await onRename(to))) onClose()
    }}
    onKeyDown={fieldKeys(speaker ?? '')}
  />
)

function MergeSpeakers({
  counts,
  onMerge,
  onClose,
}: {
  counts: Counts
  onMerge(from: string | null, into: string | null): void
  onClose(): void
}) {
  // Sorted on a copy, as sort would reorder the caller's array. The smallest speaker is suggested
  // to go into the largest: with Ana 40, Ben 3 and null 12, Ben goes into Ana.
  const rising = [...counts].sort(([, a], [, b]) => a - b)
  // These are starting values only; later counts don't change a choice. SpeakerBar shows the
  // question for two speakers or more, so the two start out different.
  const [from, setFrom] = useState(rising[0]?.[0] ?? null)
  const [into, setInto] = useState(rising.at(-1)?.[0] ?? null)
  // Options carry a place in counts, not a name, as an option's value is a string and couldn't
  // tell null from a name. Choosing turns the place back into a speaker, and placeOf goes the
  // other way.
  const menu = (label: string, value: string | null, choose: (name: string | null) => void) => (
    <Select
      aria-label={label}
      value={placeOf(counts, value)}
      onChange={({ target }) => choose(counts[Number(target.value)]?.[0] ?? null)}
    >
      {counts.map(([speaker, lines], at) => (
        <option
          key={speaker ?? ''}
          value={at}
        >{`${speaker ?? 'No speaker'} (${figure(lines)})`}</option>
      ))}
    </Select>
  )
  return (
    <SpeakerQuestion
      label="Merge speakers"
      confirm="Merge"
      disabled={from === into}
      tip={
        from === into
          ? 'Choose two different speakers'
          : `All ${from ?? 'the unnamed speaker'}'s lines become ${into ?? 'the unnamed speaker'}'s`
      }
      onConfirm={() => onMerge(from, into)}
      onClose={onClose}
    >
      {menu('Merge this speaker', from, setFrom)}
      <span>into</span>
      {menu('Into this speaker', into, setInto)}
    </SpeakerQuestion>
  )
}

const placeOf = (counts: Counts, speaker: string | null): number =>
  counts.findIndex(([name]) => name === speaker)
