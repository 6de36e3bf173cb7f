import { Fragment, type ReactNode } from 'react'
import type { InlineRun } from '../../../core/records/model/inline-runs'
import './markdown.css'
import { besideCitation, type SummaryPiece, summaryPieces } from './summary-pieces'

interface RunPiecesProps {
  run: InlineRun
  /** It opens a list item. */
  leading?: boolean
  /** Whether `marker` can draw this code. */
  known(code: string): boolean
  marker(code: string): ReactNode
  /** Draws the citation of a Note. */
  chip(note: string): ReactNode
}

/** A run of text with its citations as chips. */
export function RunPieces({ run, leading = false, known, marker, chip }: RunPiecesProps) {
  const pieces = summaryPieces(run.text, leading)
  const heldBack = (at: number) => besideCitation(pieces, at)
  const draw = (piece: SummaryPiece, at: number): ReactNode => {
    if (piece.kind === 'text') return piece.text.slice(0, piece.text.length - heldBack(at).length)
    if (piece.kind === 'note') {
      return (
        <span className="qm-cited">
          {heldBack(at - 1)}
          {chip(piece.id)}
        </span>
      )
    }
    if (piece.marker && known(piece.id)) return marker(piece.id)
    return (
      <code
        className="qm-unknown-token"
        title="Not a Note or a general tag for summaries (quillmoor validate says why)"
      >
        {`[[${piece.id}]]`}
      </code>
    )
  }
  return withRunMarks(
    run,
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one fixed text
    pieces.map((piece, at) => <Fragment key={at}>{draw(piece, at)}</Fragment>),
  )
}

/** Puts a run's own marks around its text. Links don't lead anywhere. */
export function withRunMarks({ code, em, strong, href }: InlineRun, text: ReactNode): ReactNode {
  let marked = text
  if (code) marked = <code>{marked}</code>
  if (em) marked = <em>{marked}</em>
  if (strong) marked = <strong>{marked}</strong>
  if (href !== undefined) {
    marked = (
      <span className="qm-markdown-link" title={href}>
        {marked}
      </span>
    )
  }
  return marked
}
