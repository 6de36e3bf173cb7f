import {
  type ChangeSpec,
  EditorState,
  type Extension,
  type Line,
  type Text,
  Transaction,
  type TransactionSpec,
} from '@codemirror/state'
import { ID_COMMENT } from '../../core/base/line-id'

/**
 * The hidden comment that names a line's research question stands behind its words, where people go on
 * typing: Enter there would take it along to the next line, and Findings with it.
 */

const COMMENTS = RegExp(`[ \\t]?${ID_COMMENT.source}`, 'g')
const MARK = /^\s*(?:(?:[-*+>]|#+|\d+[.)])(?:\s+|$))*/

const idIn = (text: string): string | null => ID_COMMENT.exec(text)?.[0] ?? null
const wordsIn = (text: string): string => text.replace(COMMENTS, '').replace(MARK, '').trim()

/** Which comment each line has behind all its words, null for none. */
type Ids = Map<number, string | null>

/** One that stands there already stays as it is: the next redo may take it out. */
function settle({ text, from, to }: Line, id: string | null): ChangeSpec[] {
  const found = [...text.matchAll(COMMENTS)]
  const last = found.at(-1)
  const isThere = last && idIn(last[0]) === id && !text.slice(last.index + last[0].length).trim()
  const away = (isThere ? found.slice(0, -1) : found).map(({ 0: comment, index }) => ({
    from: from + index,
    to: from + index + comment.length,
  }))
  return isThere || id === null ? away : [...away, { from: to, insert: ` ${id}` }]
}

const settleAll = (doc: Text, ids: Ids): ChangeSpec[] =>
  [...ids].flatMap(([line, id]) => settle(doc.line(line), id))

/** Where each comment belongs after a change, so that it stays with the words it names, and goes with them. */
function lineIds({ startState, changes, newDoc }: Transaction, takesWords: boolean): Ids {
  const before = startState.doc
  const ids: Ids = new Map()
  // What an undo puts back behind a line comes after what it takes out there.
  const give = ({ number }: Line, id: string | null) => ids.has(number) || ids.set(number, id)
  changes.iterChanges((fromA, toA, fromB, toB, inserted) => {
    const [start, end] = [before.lineAt(fromA), before.lineAt(toA)]
    if (idIn(start.text) === null && idIn(end.text) === null) return
    const first = newDoc.lineAt(fromB)
    const last = toB <= first.to ? first : newDoc.lineAt(toB)
    // Lines that are pasted or redone bring theirs.
    if (idIn(inserted.toString()) !== null) {
      for (const line of [first, last]) give(line, idIn(line.text))
      return
    }
    const [head, tail] = [start.text.slice(0, fromA - start.from), end.text.slice(toA - end.from)]
    // One that somebody takes out of its line by hand is gone.
    const isLine = start.number === end.number
    const id = isLine ? (idIn(head) ?? idIn(tail)) : idIn(start.text)
    const idOfHead = wordsIn(head) ? id : null
    const idOfTail = isLine ? idOfHead === null && id : wordsIn(tail) && idIn(end.text)
    if (first !== last) {
      give(first, idOfHead)
      give(last, idOfTail || null)
    } else if (!isLine) give(first, idOfHead ?? (idOfTail || null))
    else give(first, takesWords && !wordsIn(first.text) ? null : id)
  })
  return ids
}

/** For what is typed, pasted and deleted here; what others write has its comments in place. */
export const keepLineIds: Extension = EditorState.transactionFilter.of((step) => {
  if (!step.docChanged || !step.annotation(Transaction.userEvent)) return step
  // The line in which signs are being composed mustn't change under them.
  if (step.isUserEvent('input.type.compose')) return step
  const changes = settleAll(step.newDoc, lineIds(step, false))
  return changes.length > 0 ? [step, { changes, sequential: true }] : step
})

/**
 * Undoing what was typed takes away the comment that the app wrote behind it since then, and redoing
 * it brings that back. Gives what follows each step.
 */
export function idsInHistory(): (step: Transaction) => TransactionSpec | null {
  /** By the words of the line that had them. */
  const taken = new Map<string, string>()
  return (step) => {
    if (!step.docChanged || !(step.isUserEvent('undo') || step.isUserEvent('redo'))) return null
    const { doc } = step.startState
    const ids = lineIds(step, true)
    step.changes.iterChanges((_fromA, toA, fromB, toB) => {
      const line = doc.lineAt(toA)
      const id = idIn(line.text)
      const words = wordsIn(line.text)
      if (id && words) taken.set(words, id)
      for (let at = fromB; at <= toB; ) {
        const now = step.newDoc.lineAt(at)
        const known = taken.get(wordsIn(now.text))
        if (known && idIn(now.text) === null && !step.newDoc.toString().includes(known))
          ids.set(now.number, known)
        at = now.to + 1
      }
    })
    const changes = settleAll(step.newDoc, ids)
    return changes.length > 0 ? { changes, annotations: Transaction.addToHistory.of(false) } : null
  }
}
