import { TOKEN, tokenKind } from '../../../core/records/model/bracket-tokens'

export type SummaryPiece =
  | { kind: 'text'; text: string }
  /** `marker`: a general tag that opens a bullet. */
  | { kind: 'note' | 'code' | 'other'; id: string; marker: boolean }

/** Cuts a text at what it cites; `leading` when it opens a list item. */
export function summaryPieces(text: string, leading = false): SummaryPiece[] {
  const pieces: SummaryPiece[] = []
  let from = 0
  let opens = leading
  const addText = (to: number) => {
    if (to <= from) return
    const piece = text.slice(from, to)
    if (piece.trim()) opens = false
    pieces.push({ kind: 'text', text: piece })
  }
  for (const { 0: token, 1: inner, index } of text.matchAll(TOKEN)) {
    addText(index)
    from = index + token.length
    const id = inner!.trim()
    const kind = tokenKind(id)
    opens &&= kind === 'code'
    pieces.push({ kind, id, marker: opens })
  }
  addText(text.length)
  return pieces
}

/**
 * The end of a text that stands with the citation after it, so that no line break parts the two: its last
 * word. Of a web address it is only the last letters, or the citation would lie behind the page's edge.
 */
export function besideCitation(pieces: readonly SummaryPiece[], at: number): string {
  const piece = pieces[at]
  const isCited = piece?.kind === 'text' && pieces[at + 1]?.kind === 'note'
  return isCited ? (/\S{1,30}\s*$/.exec(piece.text)?.[0] ?? '') : ''
}
