import { StateField } from '@codemirror/state'
import { wordsOfLines } from './whole-lines'

/** An item's mark, and that something stands behind it. */
const ITEM = /^(\s*(?:[-*+]|\d+[.)])\s+)\S/

interface DeletedItem {
  at: number
  /** The mark that went. */
  mark: string
  /** The line break that went, or nothing. */
  end: string
}

/**
 * Items that were selected as lines, marks and all, and deleted. With the last one's break, as three presses
 * select it, the caret is before the next one's mark now, where nobody means to write; without, it is in an
 * empty line, whose words would belong to the item above. Holds the first of them until anything else is done.
 */
export const deletedItem = StateField.define<DeletedItem | null>({
  create: () => null,
  update(known, step) {
    if (!step.docChanged) return step.selection ? null : known
    if (!step.isUserEvent('delete')) return null
    const { from, to } = step.startState.selection.main
    const { doc } = step.startState
    const isGone = step.newDoc.length === doc.length - (to - from)
    const lines = isGone && wordsOfLines(doc, { from, to }, false)
    const mark = lines && ITEM.exec(doc.sliceString(from, to))?.[1]
    return mark ? { at: from, mark, end: doc.sliceString(lines.to, to) } : null
  },
})
