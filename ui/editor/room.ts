import {
  type ChangeSet,
  type ChangeSpec,
  EditorState,
  type Extension,
  StateEffect,
  StateField,
  Transaction,
} from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { isProse } from '../../core/base/join/join-text'
import { isParagraph } from '../../core/base/join/sentences'

/**
 * Others may put words right at the caret while the researcher thinks, or take out the line that it is in.
 * What is typed next is parted from theirs: only then, so that nothing changes for who types no more.
 */

/** What comes in front of the next letters, and behind them. */
type Room = [front: string, behind: string]

/** A list's item that nothing was written in, or an empty line. */
const NO_WORDS = /^\s*(?:(?:[-*+>]|\d+[.)])(?:\s+|$))*$/

const ITEM = /^\s*(?:[-*+]|\d+[.)])\s+/

/** Null where there is nothing to part. */
export function roomAtCaret(
  before: EditorState,
  changes: ChangeSet,
  now: EditorState,
  path: string,
): Room | null {
  const { empty, head } = before.selection.main
  const { text, from } = before.doc.lineAt(head)
  const [mark, rest] = [text.slice(0, head - from), text.slice(head - from)]
  const isAtEnd = !rest.trim()
  const place = now.selection.main.head
  const line = now.doc.lineAt(place)
  const front = now.sliceDoc(line.from, place)
  const behind = now.sliceDoc(place, line.to)
  const isEmpty = NO_WORDS.test(mark)
  let isGone = false
  changes.iterChanges((start, end, _from, _to, inserted) => {
    isGone ||=
      start <= from && end >= (isAtEnd ? head : from + text.length) && inserted.length === 0
  })
  if (before.doc.length === 0 || !empty || (!isAtEnd && !isGone)) return null
  const isAtItsWord = !isEmpty && front.endsWith(/\S+\s*$/.exec(mark)![0])
  if (isAtItsWord || (!isEmpty && !isGone)) {
    const before = / $/.test(mark) && /\S$/.test(front) ? ' ' : ''
    const after = / $/.test(front) && /^[\p{L}\p{N}]/u.test(behind) ? ' ' : ''
    return before || after ? [before, after] : null
  }
  // What is typed in an item's place is one, too.
  const item = isEmpty ? mark : (ITEM.exec(mark)?.[0] ?? '')
  if (isGone && item && !front) return [item, behind && '\n']
  const isOther = front !== mark && front.trim() !== ''
  const isParted = isOther && before.sliceDoc(Math.max(0, from - 2), from) === '\n\n'
  const isText = isProse(path) && !item.trim() && isParagraph(behind)
  const above = isOther ? `${isParted ? '\n\n' : '\n'}${item}` : ''
  const below = behind.trim() ? (isText ? '\n\n' : `\n${item}`) : ''
  return above || below ? [above, below] : null
}

export const keepRoom = StateEffect.define<Room>()

const room = StateField.define<Room | null>({
  create: () => null,
  update(room, step) {
    for (const effect of step.effects) if (effect.is(keepRoom)) return effect.value
    return step.annotation(Transaction.userEvent) ? null : room
  },
})

/** What parts the words of a step from others', once it is made. */
export function roomAround({ startState, changes }: Transaction) {
  const kept = startState.field(room)
  const { head } = startState.selection.main
  const around: { changes: ChangeSpec; selection: { anchor: number } }[] = []
  changes.iterChanges((fromA, toA, from, to, inserted) => {
    if (!kept || fromA > head || toA < head || inserted.length === 0) return
    // Enter takes out the blanks behind it, which may be the next line's indentation.
    const behind = kept[1] && kept[1] + startState.sliceDoc(head, toA)
    const changes = [
      { from, insert: kept[0] },
      { from: to, insert: behind },
    ]
    around.push({ changes, selection: { anchor: to + kept[0].length } })
  })
  return around[0] ?? null
}

export const roomForTyping: Extension = [
  room,
  EditorState.transactionFilter.of((step) => {
    if (!step.isUserEvent('input') || step.isUserEvent('input.type.compose')) return step
    const around = roomAround(step)
    return around ? [step, { ...around, sequential: true }] : step
  }),
  // Signs that are being composed mustn't change under the one who composes them.
  EditorView.domEventHandlers({
    compositionstart(_event, view) {
      const kept = view.state.field(room)
      const { head } = view.state.selection.main
      if (kept)
        view.dispatch({
          changes: { from: head, insert: kept.join('') },
          selection: { anchor: head + kept[0].length },
          userEvent: 'select',
          annotations: Transaction.addToHistory.of(false),
        })
    },
  }),
]

/**
 * Whether others put words behind a caret that stood at its line's end: a new line then begins behind those,
 * and takes none of them along.
 */
export function wasAtEnd(before: EditorState, now: EditorState): boolean {
  const wordsBehind = ({ doc, selection }: EditorState) => {
    const { head } = selection.main
    return doc.sliceString(head, doc.lineAt(head).to).trim()
  }
  const { main } = before.selection
  return (
    main.empty &&
    before.doc.lineAt(main.head).text.trim() !== '' &&
    !wordsBehind(before) &&
    wordsBehind(now) !== ''
  )
}

export const keepEnd = StateEffect.define<null>()

const atEnd = StateField.define<boolean>({
  create: () => false,
  update: (isAtEnd, step) =>
    step.effects.some((effect) => effect.is(keepEnd)) ||
    (isAtEnd && !step.annotation(Transaction.userEvent)),
})

export const lineBehindOthers: Extension = [
  atEnd,
  EditorState.transactionFilter.of((step) => {
    const { doc, selection } = step.startState
    if (!step.isUserEvent('input') || !step.startState.field(atEnd)) return step
    let line = ''
    step.changes.iterChanges((_fromA, _toA, _fromB, _toB, inserted) => {
      line ||= inserted.toString()
    })
    if (!line.startsWith('\n')) return step
    const { to } = doc.lineAt(selection.main.head)
    return {
      changes: { from: to, insert: line },
      selection: { anchor: to + line.length },
      scrollIntoView: true,
      userEvent: 'input',
    }
  }),
]
