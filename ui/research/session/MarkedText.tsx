import { Fragment } from 'react'
import { cutAtMarks } from '../notes/cut-at-marks'
import { NoteMark } from '../notes/NoteMark'
import { TagChip } from '../notes/TagChip'
import { type CodesById, splitTags } from '../notes/tags'
import type { LineMark } from './transcript-marks'

/** More tags would get between the words. */
const MOST_TAGS = 2

interface MarkedTextProps {
  text: string
  marks: readonly LineMark[]
  codes: CodesById
  /** Id of the open Note. */
  selected: string | null
}

/** One line's words with the Notes on them, each followed by its first tags. */
export function MarkedText({ text, marks, codes, selected }: MarkedTextProps) {
  if (marks.length === 0) return text
  return cutAtMarks(0, text.length, marks).map(({ start, end, marks: covering }) => (
    <Fragment key={start}>
      <NoteMark marks={covering} codes={codes} selected={selected}>
        {text.slice(start, end)}
      </NoteMark>
      {covering
        .filter((mark) => mark.last && mark.end === end)
        .map(({ note }) => (
          <InlineTags key={note.id} tags={splitTags(note.tags, codes).topic} codes={codes} />
        ))}
    </Fragment>
  ))
}

/** No part of the text: `transcript-selection.ts` leaves it out. */
const InlineTags = ({ tags, codes }: { tags: readonly string[]; codes: CodesById }) =>
  tags.length > 0 && (
    <span className="qm-line-tags" contentEditable={false}>
      {tags.slice(0, MOST_TAGS).map((tag) => (
        <TagChip key={tag} code={codes.get(tag)} />
      ))}
      {tags.length > MOST_TAGS && <small>+{tags.length - MOST_TAGS}</small>}
    </span>
  )
