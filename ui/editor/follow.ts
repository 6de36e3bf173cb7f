import { history, historyField, redo, undo } from '@codemirror/commands'
import {
  ChangeSet,
  EditorSelection,
  EditorState,
  type Extension,
  MapMode,
  type Text,
  Transaction,
} from '@codemirror/state'
import type { TextChange } from '../../core/base/text-changes'
import { sameLineIds } from './line-ids'

/**
 * Where a selection is once others changed the text. What they add at the caret comes behind it,
 * but for lines put above its own, and for the researcher's words that come back into the caret's line.
 */
export function followCaret(
  { doc, selection }: EditorState,
  changes: ChangeSet,
  isBack = false,
): EditorSelection {
  const above = linesAbove(doc, changes)
  if (isBack)
    changes.iterChanges((from, to, _start, _end, { lines }) => {
      if (from === to && lines === 1) above.add(from)
    })
  const place = (at: number) => changes.mapPos(at, above.has(at) ? 1 : -1)
  const { head, empty } = selection.main
  const moved = empty && changes.mapPos(head, -1, MapMode.TrackBefore) === null
  const behind = moved ? behindWord(doc, head, changes) : null
  if (behind !== null) return EditorSelection.single(behind)
  // What is typed next takes the place of what was selected, and of nothing that they add beside it.
  const end = (at: number, other: number) => changes.mapPos(at, at < other ? 1 : -1)
  return EditorSelection.create(
    selection.ranges.map(({ anchor, head, empty }) =>
      empty
        ? EditorSelection.cursor(place(head))
        : EditorSelection.range(end(anchor, head), end(head, anchor)),
    ),
    selection.mainIndex,
  )
}

/**
 * Where the word is now that was just typed: what it was added to may be gone, and it stands elsewhere.
 * Null where another could be meant.
 */
function behindWord(doc: Text, head: number, changes: ChangeSet): number | null {
  const line = doc.lineAt(head)
  const [, word = '', blank = ''] = /(\S+)(\s?)$/.exec(line.text.slice(0, head - line.from)) ?? []
  const placesIn = (text: string) =>
    [...text.matchAll(/\S+/g)].filter(([each]) => each === word).map(({ index }) => index)
  const now = changes.apply(doc).toString()
  const [place, other] = placesIn(now)
  if (place === undefined || other !== undefined || placesIn(doc.toString()).length > 1) return null
  const end = place + word.length
  return now.startsWith(blank, end) ? end + blank.length : end
}

/**
 * What can be undone and redone once others changed the text; null when the editor knows that. By
 * itself it would put what they add at the caret between the words redone before and after it. So
 * all is redone, theirs comes behind it, and all is undone again, out of sight.
 */
export function followHistory(state: EditorState, changes: ChangeSet): Extension | null {
  const { doc } = state
  let now = outOfSight(state)
  let redone = ChangeSet.empty(doc.length)
  let steps = 0
  const dispatch = (step: Transaction) => {
    now = step.state
    redone = redone.compose(step.changes)
    // One whose words others took out meanwhile isn't there to be undone.
    if (step.docChanged) steps++
  }
  while (redo({ state: now, dispatch }));
  if (steps === 0) return null
  const above = linesAbove(doc, changes)
  const theirs: { from: number; to: number; insert: Text }[] = []
  changes.iterChanges((from, to, _start, _end, insert) => {
    const start = redone.mapPos(from, above.has(from) ? -1 : 1)
    theirs.push({ from: start, to: Math.max(start, redone.mapPos(to, -1)), insert })
  })
  now = now.update({ changes: theirs, annotations: Transaction.addToHistory.of(false) }).state
  for (; steps > 0; steps--) undo({ state: now, dispatch: (step) => (now = step.state) })
  // They may have changed what a redo takes out.
  if (!now.doc.eq(changes.apply(doc))) return null
  const known = now.field(historyField)
  return historyField.init(() => known)
}

/**
 * What others changed to make `next`, so that undoing what was typed leaves it whole: lines that they put
 * right below a line break that was typed go in front of it, where it would else leave without them. And a
 * line that they took out goes with a break that was typed if it was typed itself, else with another.
 */
export function aroundTyped(
  state: EditorState,
  changed: readonly TextChange[],
  next: string,
): readonly TextChange[] {
  const text = state.doc.toString()
  /** How many line breaks stand both above lines that were put in or taken out, and at their end. */
  const breaksOf = ({ from, to, start, end }: TextChange): number => {
    if (from < to) return Number(start === end && text[from - 1] === '\n' && text[to - 1] === '\n')
    let breaks = 0
    while (
      text[from - breaks - 1] === '\n' &&
      next[end - breaks - 1] === '\n' &&
      end - breaks > start
    )
      breaks++
    return breaks
  }
  const breaks = changed.map(breaksOf)
  if (!breaks.some(Boolean)) return changed
  /** How often each would be torn less in front of them. */
  const better = changed.map(() => 0)
  let now = outOfSight(state)
  let undone = ChangeSet.empty(text.length)
  const dispatch = (step: Transaction) => {
    now = step.state
    undone = undone.compose(step.changes)
  }
  while (undo({ state: now, dispatch }))
    for (const [n, { from, to }] of changed.entries()) {
      if (from < to) {
        const wasTyped = (at: number) => undone.mapPos(at, 1, MapMode.TrackAfter) === null
        const isTyped = wasTyped(from) || to === from + 1
        better[n]! += Number(wasTyped(from - 1) === isTyped) - Number(wasTyped(to - 1) === isTyped)
        continue
      }
      const [below, above] = [undone.mapPos(from), undone.mapPos(from - breaks[n]!)]
      better[n]! += Number(now.doc.lineAt(below).from < below)
      better[n]! -= Number(above < now.doc.lineAt(above).to)
    }
  return changed.map(({ from, to, start, end }, n) => {
    const back = better[n]! > 0 ? breaks[n]! : 0
    return { from: from - back, to: to - back, start: start - back, end: end - back }
  })
}

/** The text with its history alone: without what colours its words, which would take long. */
const outOfSight = (state: EditorState): EditorState =>
  EditorState.create({
    doc: state.doc,
    extensions: [history(), historyField.init(() => state.field(historyField)), sameLineIds(state)],
  })

/** Where lines were put above one. */
function linesAbove(doc: Text, changes: ChangeSet): Set<number> {
  const above = new Set<number>()
  changes.iterChanges((from, to, _start, _end, inserted) => {
    const isLines = inserted.lines > 1 && inserted.line(inserted.lines).length === 0
    if (from === to && isLines && doc.lineAt(from).from === from) above.add(from)
  })
  return above
}
