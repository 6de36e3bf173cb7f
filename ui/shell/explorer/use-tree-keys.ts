import { type FocusEvent, type KeyboardEvent, useEffect, useRef } from 'react'

const rowsOf = (tree: Element) => [...tree.querySelectorAll<HTMLElement>('[role=treeitem]')]

/**
 * The keyboard in the sidebar, as in every tree: Tab leads to one row and on to
 * what comes after the tree, the arrows lead from row to row.
 */
export function useTreeKeys() {
  const tree = useRef<HTMLDivElement>(null)

  // Rows come and go: one of them has to be reachable whenever there are any.
  useEffect(() => {
    const rows = tree.current ? rowsOf(tree.current) : []
    if (rows.some(({ tabIndex }) => tabIndex === 0)) return
    const entry = rows.find((row) => row.ariaSelected === 'true') ?? rows[0]
    if (entry) entry.tabIndex = 0
  })

  const onFocus = ({ target, currentTarget }: FocusEvent<HTMLElement>) => {
    if (target.role !== 'treeitem') return
    for (const row of rowsOf(currentTarget)) row.tabIndex = row === target ? 0 : -1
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
  return { ref: tree, onFocus, onKeyDown }
}
