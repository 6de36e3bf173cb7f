import { Fragment } from 'react'
import { cutAtMarks, type MarkedPiece } from '../notes/cut-at-marks'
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

const CLOSING = /^[\p{Pe}\p{Pf}\p{Po}]+/u

/** The Notes whose words end with a piece. */
const endedIn = (piece: MarkedPiece<LineMark> | undefined): readonly LineMark[] =>
  piece?.marks.filter(({ last, end }) => last && end === piece.end) ?? []

/** One line's words with the Notes on them, each followed by its first tags. */
export function MarkedText({ text, marks, codes, selected }: MarkedTextProps) {
  if (marks.length === 0) return text
  const pieces = cutAtMarks(0, text.length, marks)
  const tagsAfter = (piece: MarkedPiece<LineMark> | undefined) =>
    endedIn(piece).map(({ note }) => (
      <InlineTags key={note.id} tags={splitTags(note.tags, codes).topic} codes={codes} />
    ))
  return (
    <>
      {pieces.map(({ start, end, marks: covering }, at) => {
        // The full stop after a quote stays with it.
        const closing = (covering.length === 0 && CLOSING.exec(text.slice(start, end))?.[0]) || ''
        return (
          <Fragment key={start}>
            {closing}
            {tagsAfter(pieces[at - 1])}
            <NoteMark marks={covering} codes={codes} selected={selected}>
              {text.slice(start + closing.length, end)}
            </NoteMark>
          </Fragment>
        )
      })}
      {tagsAfter(pieces.at(-1))}
    </>
  )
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
