/*
 * Draws a Note for reading: the whole summary for a closed card, plus the head and the
 * missing-passage notice, which the open editor uses as well. Tags are split into topic and
 * general ones and looked up by id in the map of codes, and parts without content are left out. No
 * state is held here, so what shows depends on the props.
 */
import { memo } from 'react'
import type { Dimension, Note } from '../../../core/records/model/records'
import { codeColours } from '../../kit/Chip'
import { Icon } from '../../kit/icons/Icon'
import { AuthorBadge } from './AuthorBadge'
import { noteTime } from './moments'
import './notes.css'
import { GeneralChip, TagChip } from './TagChip'
import { type CodesById, colourOf, dimensionName, splitTags } from './tags'

/**
 * One shared array, so that a summary without dimensions doesn't make a new one at each render.
 */
const NO_DIMENSIONS: readonly Dimension[] = []

interface NoteSummaryProps {
  note: Note
  codes: CodesById
  /**
   * Serves only to name the dimension in the tip of a general tag.
   */
  dimensions?: readonly Dimension[]
  /** False for a transcript that only has line positions. */
  timed?: boolean
  /** Its quote is no longer in the Document. */
  unplaced?: boolean
  /** The names of a Dataset's variables, by id. */
  variables?: Readonly<Record<string, string>> | undefined
}

/** A Note as a card shows it while it is closed. */
export const NoteSummary = memo(function NoteSummary({
  note,
  codes,
  dimensions = NO_DIMENSIONS,
  timed = true,
  unplaced = false,
  variables,
}: NoteSummaryProps) {
  // Both lists come from the same `note.tags`; general tags are drawn ahead of topic ones,
  // whatever their order on the Note.
  const { topic, general } = splitTags(note.tags, codes)
  return (
    <span className="qm-note-summary">
      <NoteHead note={note} codes={codes} timed={timed} variables={variables} />
      {unplaced && <Unplaced />}
      {note.text && <span className="qm-note-text">{note.text}</span>}
      {note.quote && <span className="qm-note-quote">{`“${note.quote}”`}</span>}
      {note.tags.length > 0 && (
        <span className="qm-note-tags">
          {general.map((tag) => {
            // An id missing from the map gives `undefined`, which GeneralChip shows as `Unknown`.
            const code = codes.get(tag)
            return <GeneralChip key={tag} code={code} dimension={dimensionName(dimensions, code)} />
          })}
          {topic.map((tag) => (
            <TagChip key={tag} code={codes.get(tag)} />
          ))}
        </span>
      )}
    </span>
  )
})

/** Where the Note is, who speaks, who wrote it. */
export const NoteHead = ({
  note,
  codes,
  timed,
  variables,
}: {
  note: Note
  codes: CodesById
  timed: boolean
} & Pick<NoteSummaryProps, 'variables'>) => {
  // The kind of anchor decides what follows the icon: a transcript shows its time, a response its
  // respondent and variable, and other kinds neither. A variable without a known name shows its
  // id: with `{ v3: 'Age' }`, `v3` reads `Age`, and without the map it stays `v3`. The speaker is
  // named only when there is a quote.
  const { anchor } = note
  return (
    <span className="qm-note-head">
      <span className="qm-note-mark-icon" style={codeColours(colourOf(note, codes))}>
        <Icon name="comment" size={14} />
      </span>
      {anchor.kind === 'transcript' && (
        <span className="qm-note-time">{noteTime(anchor, timed)}</span>
      )}
      {anchor.kind === 'response' && (
        <span className="qm-cut">{`${anchor.respondent} · ${variables?.[anchor.variable] ?? anchor.variable}`}</span>
      )}
      {note.speaker && note.quote && <span className="qm-cut">{note.speaker}</span>}
      <AuthorBadge note={note} />
    </span>
  )
}

/**
 * Whether the passage is missing is decided by the caller; this only words it, the same for card
 * and editor.
 */
export const Unplaced = () => (
  <span
    className="qm-note-unplaced"
    title="Its words are no longer in the document's text, so it isn't marked there. Edit the quote to match the text, or delete the note."
  >
    <Icon name="info" size={14} /> Passage not found in the text
  </span>
)
