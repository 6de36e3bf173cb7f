import { type FocusEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react'
import { whenShown } from '../../kit/when-shown'

const rowsOf = (tree: Element) => [...tree.querySelectorAll<HTMLElement>('[role=treeitem]')]

/** Gives the keyboard to the sidebar's tree once it shows. */
export const enterTree = (): void =>
  whenShown('.qm-tree [role=treeitem][tabindex="0"]', (row) => row.focus())

/**
 * The keyboard in the sidebar, as in every tree: Tab leads to one row and on to
 * what comes after the tree, the arrows lead from row to row. `pane` tells one list from another.
 */
export function useTreeKeys(pane: string) {
  const tree = useRef<HTMLDivElement>(null)
  /** Where in the tree the keyboard is, if it is there. */
  const place = useRef<{ pane: string; index: number } | null>(null)

  // Rows come and go: one of them has to be reachable whenever there are any, and the keyboard
  // stays in the tree when its row was renamed or gave way to what is in it, before a view that
  // opens at the same time could take it for lost.
  useLayoutEffect(() => {
    const rows = tree.current ? rowsOf(tree.current) : []
    const lost = document.activeElement === document.body ? place.current : null
    if (!lost && rows.some(({ tabIndex }) => tabIndex === 0)) return
    const entry =
      (lost?.pane === pane && (rows[lost.index] ?? rows.at(-1))) ||
      (rows.find((row) => row.ariaSelected === 'true') ?? rows[0])
    if (!entry) return
    entry.tabIndex = 0
    if (lost) entry.focus()
  })

  const onFocus = ({ target, currentTarget }: FocusEvent<HTMLElement>) => {
    const rows = rowsOf(currentTarget)
    const at = rows.indexOf(target)
    // A name field stands where its row will be.
    const after = (row: HTMLElement) =>
      row.compareDocumentPosition(target) & Node.DOCUMENT_POSITION_PRECEDING
    place.current = { pane, index: at >= 0 ? at : rows.findIndex(after) }
    if (at < 0) return
    for (const row of rows) row.tabIndex = row === target ? 0 : -1
  }
  const onBlur = () => {
    place.current = null
  }

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const row = event.target as HTMLElement
    if (row.role !== 'treeitem') return
    const rows = rowsOf(event.currentTarget)
    const at = rows.indexOf(row)
    const level = Number(row.ariaLevel)
    const fold = () => row.querySelector<HTMLElement>('.qm-row-chevron')?.click()
    const moves: Record<string, () => void> = {
      ArrowDown: () => rows[at + 1]?.focus(),
      ArrowUp: () => rows[at - 1]?.focus(),
      Home: () => rows[0]?.focus(),
      End: () => rows.at(-1)?.focus(),
      ArrowRight: () => (row.ariaExpanded === 'false' ? fold() : rows[at + 1]?.focus()),
      ArrowLeft: () =>
        row.ariaExpanded === 'true'
          ? fold()
          : rows.findLast((each, index) => index < at && Number(each.ariaLevel) < level)?.focus(),
    }
    const move = moves[event.key]
    if (!move || event.metaKey || event.ctrlKey || event.altKey) return
    event.preventDefault()
    move()
  }
  return { ref: tree, onFocus, onBlur, onKeyDown }
}
