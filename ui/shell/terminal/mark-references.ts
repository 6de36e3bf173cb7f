import type { IBufferLine, IDisposable, Terminal } from '@xterm/xterm'
import { findReferences } from './find-references'
import { referenceColours } from './theme'

/** The column at which each character of a row's text stands, and the row's end. */
function columnsOf(line: IBufferLine, columns: number): number[] {
  const places: number[] = []
  for (let column = 0; column < columns; column++) {
    const cell = line.getCell(column)
    // The second half of a wide character has no text.
    if (!cell || cell.getWidth() === 0) continue
    for (let unit = 0; unit < (cell.getChars().length || 1); unit++) places.push(column)
  }
  return [...places, columns]
}

/** Tints the references to what is on the screen, wherever a terminal shows them. */
export function markReferences(widget: Terminal): void {
  let marks: IDisposable[] = []
  let requested = false

  const mark = () => {
    requested = false
    for (const each of marks) each.dispose()
    marks = []
    const { active } = widget.buffer
    // Programs that fill the screen draw it themselves.
    if (active.type === 'alternate') return
    const rows = Array.from({ length: widget.rows }, (_, row) =>
      active.getLine(active.viewportY + row),
    )
    const cursor = active.baseY + active.cursorY
    for (const { row, start, end } of findReferences(
      rows.map((line) => line?.translateToString() ?? ''),
    )) {
      const line = rows[row]
      if (!line) continue
      const columns = columnsOf(line, widget.cols)
      const x = columns[start] ?? 0
      const marker = widget.registerMarker(active.viewportY + row - cursor)
      const { background, text } = referenceColours()
      const decoration = widget.registerDecoration({
        marker,
        x,
        width: Math.max(1, (columns[end] ?? widget.cols) - x),
        backgroundColor: background,
        foregroundColor: text,
        layer: 'bottom',
      })
      marks.push(marker, ...(decoration ? [decoration] : []))
    }
  }
  const request = () => {
    if (requested) return
    requested = true
    requestAnimationFrame(mark)
  }
  widget.onWriteParsed(request)
  widget.onScroll(request)
  widget.onResize(request)
}
