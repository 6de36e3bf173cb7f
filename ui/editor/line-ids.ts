import { undoDepth } from '@codemirror/commands'
import {
  type ChangeSpec,
  EditorState,
  type Extension,
  type Line,
  StateField,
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
export const withoutId = (text: string): string => text.replace(COMMENTS, '')
const wordsIn = (text: string): string => withoutId(text).replace(MARK, '').trim()

/** Which comment each line has behind all its words, null for none. */
type Ids = Map<number, string | null>

/** One that stands there already stays as it is: the next redo may take it out. */
function settle({ text, from, to }: Line, id: string | null): ChangeSpec[] {
  const found = [...text.matchAll(COMMENTS)]
  const last = found.at(-1)
  const isThere = last && idIn(last[0]) === id && !text.slice(last.index + last[0].length).trim()
  const away = (isThere ? found.slice(0, -1) : found).map(({ 0: comment, index }) => {
    const front = text.slice(0, index)
    // The only blank behind an item's dash is the item's.
    const isItems = /\S$/.test(front) && !wordsIn(front) && /^\s/.test(comment)
    return { from: from + index + Number(isItems), to: from + index + comment.length }
  })
  // Words typed right before it don't run into it.
  if (isThere && /\S$/.test(text.slice(0, last.index)) && !/^\s/.test(last[0]))
    return [...away, { from: from + last.index, insert: ' ' }]
  return isThere || id === null ? away : [...away, { from: to, insert: ` ${id}` }]
}

const settleAll = (doc: Text, ids: Ids): ChangeSpec[] =>
  [...ids].flatMap(([line, id]) => settle(doc.line(line), id))

/** Where each comment belongs after a change, so that it stays with the words it names, and goes with them. */
function lineIds({ startState, changes, newDoc }: Transaction): Ids {
  const before = startState.doc
  const ids: Ids = new Map()
  const give = ({ number }: Line, id: string | null) => ids.has(number) || ids.set(number, id)
  changes.iterChanges((fromA, toA, fromB, toB, inserted) => {
    const [start, end] = [before.lineAt(fromA), before.lineAt(toA)]
    if (idIn(start.text) === null && idIn(end.text) === null) return
    const first = newDoc.lineAt(fromB)
    const last = toB <= first.to ? first : newDoc.lineAt(toB)
    // Lines that are pasted bring theirs.
    if (idIn(inserted.toString()) !== null) {
      for (const line of [first, last]) give(line, idIn(line.text))
      return
    }
    const [head, tail] = [start.text.slice(0, fromA - start.from), end.text.slice(toA - end.from)]
    // One that somebody takes out of its line by hand is gone.
    const isLine = start.number === end.number
    const id = isLine ? (idIn(head) ?? idIn(tail)) : idIn(start.text)
    const isSplit = isLine && first !== last
    const isOther = !wordsIn(head) || (isSplit && isOlderBehind(startState, start, fromA, toA))
    const idOfHead = isOther ? null : id
    const idOfTail = isLine ? idOfHead === null && id : wordsIn(tail) && idIn(end.text)
    if (first !== last) {
      give(first, idOfHead)
      give(last, idOfTail || null)
    } else give(first, isLine ? id : (idOfHead ?? (idOfTail || null)))
  })
  return ids
}

/** What was typed in the caret's line since it came there, in this order. */
const typedThere = StateField.define<readonly { from: number; to: number }[]>({
  create: () => [],
  update(typed, step) {
    const { startState, state, changes } = step
    const [was, is] = [startState, state].map(({ doc, selection }) =>
      doc.lineAt(selection.main.head),
    ) as [Line, Line]
    // Lines may come above it.
    if (![-1, 1].some((side) => changes.mapPos(was.from, side) === is.from)) return []
    if (changes.empty) return typed
    const now = typed.map(({ from, to }) => ({
      from: changes.mapPos(from, 1),
      to: changes.mapPos(to, -1),
    }))
    if (step.isUserEvent('input') || step.isUserEvent('redo'))
      changes.iterChanges((_fromA, _toA, from, to) => {
        const start = now.at(-1)?.to === from ? now.pop()!.from : from
        now.push({ from: Math.min(start, from), to })
      })
    return now
  },
})

/**
 * A comment names the oldest words of its line, whenever it came: those that were there before the caret,
 * else those typed first. Whether they stand behind a place where the line is split.
 */
function isOlderBehind(state: EditorState, line: Line, end: number, start: number): boolean {
  const typed = state.field(typedThere)
  const blank = (text: string) => ' '.repeat(text.length)
  const words = line.text.replace(COMMENTS, blank).replace(MARK, blank)
  let [front, behind] = [Infinity, Infinity]
  for (const { index } of words.matchAll(/[\p{L}\p{N}]/gu)) {
    const at = line.from + index
    const age = typed.findLastIndex(({ from, to }) => from <= at && at < to)
    if (at < end) front = Math.min(front, age)
    else if (at >= start) behind = Math.min(behind, age)
  }
  return behind < front
}

/** The End key leads into a comment where a long line is folded there: Enter means the line's end. */
function behindComment({ startState, changes }: Transaction): TransactionSpec | null {
  let spec: TransactionSpec | null = null
  changes.iterChanges((fromA, toA, _fromB, _toB, insert) => {
    const { from, text } = startState.doc.lineAt(fromA)
    const comment = ID_COMMENT.exec(text)
    const start = from + (comment?.index ?? 0)
    const end = start + (comment?.[0].length ?? 0)
    if (insert.lines < 2 || fromA <= start || toA >= end) return
    const selection = { anchor: end + insert.length }
    spec = { changes: { from: end, insert }, selection, userEvent: 'input', scrollIntoView: true }
  })
  return spec
}

/** For what is typed, pasted and deleted here; what others write has its comments in place. */
export const keepLineIds: Extension = [
  typedThere,
  EditorState.transactionFilter.of((step) => {
    if (!step.docChanged || !step.annotation(Transaction.userEvent)) return step
    // The line in which signs are being composed mustn't change under them.
    if (step.isUserEvent('input.type.compose')) return step
    const behind = behindComment(step)
    if (behind) return behind
    const changes = settleAll(step.newDoc, lineIds(step))
    return changes.length > 0 ? [step, { changes, sequential: true }] : step
  }),
]

/**
 * The app writes such comments while the editor's own history knows nothing of them: one that came since
 * a step leaves with the words that undoing this takes out, and is there again when they are. All else
 * the history puts back as it was. Gives what follows each step.
 */
export function idsInHistory(): (step: Transaction) => TransactionSpec | null {
  /** The text before each step that can be undone, and redone. */
  let [done, undone]: [Text[], Text[]] = [[], []]
  return (step) => {
    if (!step.docChanged) return null
    const { startState, newDoc, changes } = step
    const isUndo = step.isUserEvent('undo')
    if (!isUndo && !step.isUserEvent('redo')) {
      const [before, now] = [undoDepth(startState), undoDepth(step.state)]
      if (step.annotation(Transaction.addToHistory) === false) return null
      if (now !== before) done.push(startState.doc)
      done = done.slice(-now)
      undone = []
      return null
    }
    const then = (isUndo ? done : undone).pop()?.toString() ?? ''
    const others = isUndo ? undone : done
    others.push(startState.doc)
    if (!idIn(then) && !idIn(startState.doc.toString())) return null
    const touched = new Map<number, Line>()
    changes.iterChanges((_fromA, _toA, fromB, toB) => {
      for (let at = fromB; at <= toB; ) {
        const line = newDoc.lineAt(at)
        touched.set(line.number, line)
        at = line.to + 1
      }
    })
    const known = then.split('\n')
    const words = known.map(withoutId)
    const ids: Ids = new Map([...touched].map(([at, line]) => [at, idAfter(line)]))
    const settled = settleAll(newDoc, ids)
    return settled.length > 0
      ? { changes: settled, annotations: Transaction.addToHistory.of(false) }
      : null

    function idAfter({ number, text }: Line): string | null {
      const found = [...text.matchAll(COMMENTS)].map(([comment]) => idIn(comment)!)
      const wasThere = (id: string) => then.includes(id)
      const line = known[nearest(words, withoutId(text), number - 1)]
      const id = line === undefined ? found.find(wasThere) : idIn(line)
      if (id && !isElsewhere(id)) return id
      return found.find((id) => !wasThere(id) && hasWords(id)) ?? null
    }

    function isElsewhere(id: string): boolean {
      const at = newDoc.toString().indexOf(id)
      return at >= 0 && !touched.has(newDoc.lineAt(at).number)
    }

    /** Whether the words of a comment that came since then are still there, or others in their place. */
    function hasWords(id: string): boolean {
      const { doc } = startState
      const { from, to } = doc.lineAt(doc.toString().indexOf(id))
      let left = ''
      changes.iterGaps((start, _startB, length) => {
        left += doc.sliceString(Math.max(from, start), Math.max(from, Math.min(to, start + length)))
      })
      changes.iterChanges((start, _end, _startB, _endB, inserted) => {
        if (start >= from && start <= to) left += inserted.toString()
      })
      // A plan's example stands in a comment.
      return wordsIn(left.replace(/<!--.*?-->/gs, '')) !== ''
    }
  }
}

/** Where a line stands, nearest to a place; -1 for nowhere. */
function nearest(lines: readonly string[], line: string, place: number): number {
  const [above, below] = [lines.lastIndexOf(line, place), lines.indexOf(line, place)]
  return above < 0 || (below >= 0 && below - place < place - above) ? below : above
}
