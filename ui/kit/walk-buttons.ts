import type { KeyboardEvent } from 'react'

const WAYS: Record<string, { down?: number; right?: number }> = {
  ArrowUp: { down: -1 },
  ArrowDown: { down: 1 },
  ArrowLeft: { right: -1 },
  ArrowRight: { right: 1 },
}

/** The arrows lead from button to button in a table: Tab would take a stop at each of its cells. */
export function walkCells(event: KeyboardEvent): void {
  const way = WAYS[event.key]
  const cell = (event.target as Element).closest<HTMLTableCellElement>('td, th')
  const row = cell?.closest('tr')
  if (!way || !cell || !row) return
  const { down = 0, right = 0 } = way
  const next = row.closest('table')?.rows[row.rowIndex + down]?.cells[cell.cellIndex + right]
  event.preventDefault()
  next?.querySelector('button')?.focus()
}
