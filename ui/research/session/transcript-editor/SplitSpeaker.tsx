/*
 * Asks who speaks from a line onwards, with a new speaker offered first and the existing ones
 * after. The choice lives in local state until it is confirmed, so each opening starts at the new
 * speaker again.
 */
import { useState } from 'react'
import { Select } from '../../../kit/fields'
import { SpeakerQuestion } from './SpeakerQuestion'

interface SplitSpeakerProps {
  caption: string
  newSpeaker: string
  others: readonly string[]
  /** Null for a new speaker. */
  onSplit(speaker: string | null): void
  onClose(): void
}

/** Gives the rest of a run to somebody else. */
export function SplitSpeaker({ caption, newSpeaker, others, onSplit, onClose }: SplitSpeakerProps) {
  // Empty stands for the new speaker and is passed on as null; 'B' stays 'B'.
  const [speaker, setSpeaker] = useState('')
  return (
    <SpeakerQuestion
      label="Split from here"
      confirm="Split"
      onConfirm={() => onSplit(speaker || null)}
      onClose={onClose}
    >
      <span>{caption}</span>
      <Select
        aria-label="Speaker from here"
        value={speaker}
        onChange={({ target }) => setSpeaker(target.value)}
      >
        <option value="">{`${newSpeaker} (new)`}</option>
        {others.map((name) => (
          <option key={name}>{name}</option>
        ))}
      </Select>
    </SpeakerQuestion>
  )
}
