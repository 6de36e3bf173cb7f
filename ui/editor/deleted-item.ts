import { StateField } from '@codemirror/state'

/** An item's mark, and whatever else is in its line. */
const ITEM = /^(\s*(?:[-*+]|\d+[.)])\s+)\S.*\n/

/**
 * An item that was selected by three presses and deleted went with its line: the caret is before the next
 * one's mark now, where nobody means to write. Holds where that is, and the mark that went, until anything
 * else is done.
 */
export const deletedItem = StateField.define<{ at: number; mark: string } | null>({
  create: () => null,
  update(known, step) {
    if (!step.docChanged) return step.selection ? null : known
    if (!step.isUserEvent('delete')) return null
    const { from, to } = step.startState.selection.main
    const { doc } = step.startState
    const isGone = step.newDoc.length === doc.length - (to - from)
    if (!isGone || doc.lineAt(from).from !== from || doc.lineAt(to).from !== to) return null
    const mark = ITEM.exec(doc.sliceString(from, to))?.[1]
    return mark ? { at: from, mark } : null
  },
})
