import type { KeyboardEvent } from 'react'

type Row = readonly HTMLButtonElement[]

const WAYS: Record<string, { down?: number; right?: number }> = {
  ArrowUp: { down: -1 },
  ArrowDown: { down: 1 },
  ArrowLeft: { right: -1 },
  ArrowRight: { right: 1 },
}

export const buttonsIn = (element: Element): Row => [...element.querySelectorAll('button')]

/** With room for what stays at the page's edges, which the browser's own way doesn't leave. */
function enter(button: HTMLButtonElement | undefined): void {
  button?.focus({ preventScroll: true })
  button?.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' })
}

const first = (row: Row): HTMLButtonElement | undefined => row.find(({ disabled }) => !disabled)

/**
 * The arrows lead from button to button where Tab would take a stop at each: in a table, or in what
 * can be done with each of hundreds of rows.
 */
export function walkButtons(event: KeyboardEvent, rows: readonly Row[]): void {
  const { target, key, ctrlKey, metaKey, altKey } = event
  const way = WAYS[key]
  const isHere = (button: HTMLButtonElement) => button.contains(target as Node)
  const at = rows.findIndex((row) => row.some(isHere))
  const row = rows[at]
  if (!way || !row || ctrlKey || metaKey || altKey) return
  event.preventDefault()
  const place = row.findIndex(isHere)
  if (way.right) {
    enter(first(way.right > 0 ? row.slice(place + 1) : row.slice(0, place).reverse()))
    return
  }
  const next = rows[at + (way.down ?? 0)] ?? []
  enter(first(next.slice(place)) ?? first(next.toReversed()))
}

/** The same for a choice among many, in as many lines as they need. */
export function walkChoice(event: KeyboardEvent): void {
  const buttons = buttonsIn(event.currentTarget)
  const isSideways = WAYS[event.key]?.right !== undefined
  const lines = [...new Set(buttons.map(({ offsetTop }) => offsetTop))]
  const lineAt = (top: number) => buttons.filter(({ offsetTop }) => offsetTop === top)
  walkButtons(event, isSideways ? [buttons] : lines.map(lineAt))
}
