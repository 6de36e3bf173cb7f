import { type KeyboardEvent, useCallback, useLayoutEffect, useRef } from 'react'
import { useStable } from '../../kit/use-stable'
import { whenShown } from '../../kit/when-shown'

const rowsOf = (tree: Element) => [...tree.querySelectorAll<HTMLElement>('[role=treeitem]')]

/** Gives the keyboard to the sidebar's tree once it shows, and the ring, also after a click. */
export const enterTree = (): void =>
  whenShown('.qm-tree [role=treeitem][tabindex="0"]', (row) => row.focus({ focusVisible: true }))

/** Gives the keyboard to the row of a file, unless it has left the tree's rows by then. */
export function enterRow(path: string): void {
  whenShown(`.qm-tree [data-path="${CSS.escape(path)}"] [role=treeitem]`, (row) => {
    const { activeElement } = document
    if (activeElement === document.body || activeElement?.matches('.qm-tree [role=treeitem]'))
      row.focus()
  })
}

/**
 * The keyboard in the sidebar, as in every tree: Tab leads to one row and on to
 * what comes after the tree, the arrows lead from row to row. `pane` tells one list from another.
 */
export function useTreeKeys(pane: string) {
  const tree = useRef<HTMLElement | null>(null)
  /** Where in the tree the keyboard is, if it is there. */
  const place = useRef<{ pane: string; index: number } | null>(null)
  /** The row of the tab in front. */
  const front = useRef<HTMLElement | undefined>(undefined)

  const entered = useStable(({ target }: FocusEvent) => {
    if (!tree.current || !(target instanceof HTMLElement)) return
    const rows = rowsOf(tree.current)
    const at = rows.indexOf(target)
    // A name field stands where its row will be.
    const after = (row: HTMLElement) =>
      row.compareDocumentPosition(target) & Node.DOCUMENT_POSITION_PRECEDING
    place.current = { pane, index: at >= 0 ? at : rows.findIndex(after) }
    if (at < 0) return
    for (const row of rows) row.tabIndex = row === target ? 0 : -1
  })

  // Rows come and go: one of them has to be reachable whenever there are any, and the keyboard
  // stays in the tree when its row was renamed or gave way to what is in it, before a view that
  // opens at the same time could take it for lost. From elsewhere it comes to the tab in front.
  useLayoutEffect(() => {
    const rows = tree.current ? rowsOf(tree.current) : []
    const lost = document.activeElement === document.body ? place.current : null
    const selected = rows.find((row) => row.ariaSelected === 'true')
    const moved = selected && selected !== front.current && !place.current
    front.current = selected
    if (!lost && !moved && rows.some(({ tabIndex }) => tabIndex === 0)) return
    const entry =
      (lost?.pane === pane && (rows[lost.index] ?? rows.at(-1))) || (selected ?? rows[0])
    if (!entry) return
    for (const row of rows) row.tabIndex = row === entry ? 0 : -1
    if (lost) entry.focus()
  })

  const ref = useCallback(
    (element: HTMLDivElement) => {
      tree.current = element
      // React doesn't tell of the focus that a dialog gives back as it goes.
      element.addEventListener('focusin', entered)
      return () => {
        element.removeEventListener('focusin', entered)
        tree.current = null
      }
    },
    [entered],
  )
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
  return { ref, onBlur, onKeyDown }
}
