import { RangeSetBuilder } from '@codemirror/state'
import {
  type Command,
  Decoration,
  Direction,
  EditorView,
  keymap,
  ViewPlugin,
} from '@codemirror/view'

/** Hebrew, Arabic and the scripts beside them. */
const FROM_THE_RIGHT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/

const ownDirection = Decoration.line({ attributes: { dir: 'auto' } })

function linesFromTheRight({ state: { doc }, viewport }: EditorView) {
  const found = new RangeSetBuilder<Decoration>()
  for (let at = viewport.from; at <= viewport.to; ) {
    const { from, to, text } = doc.lineAt(at)
    if (FROM_THE_RIGHT.test(text)) found.add(from, from, ownDirection)
    at = to + 1
  }
  return found.finish()
}

/**
 * To the end of the words, also where the last one runs the other way, as “Excel” in a Hebrew line. The
 * editor's own key goes by the place, where that word begins. Only for lines that end in the caret's row.
 */
const toEnd =
  (isSelecting: boolean, direction?: Direction): Command =>
  (view) => {
    const { doc, selection } = view.state
    const { anchor, head } = selection.main
    const { from, to, text } = doc.lineAt(head)
    const [here, end] = [view.coordsAtPos(head), view.coordsAtPos(to)]
    const isRow = here && end && here.top < end.bottom && end.top < here.bottom
    const isMeant = direction === undefined || direction === view.textDirectionAt(from)
    if (!FROM_THE_RIGHT.test(text) || !isRow || !isMeant) return false
    view.dispatch({
      selection: { anchor: isSelecting ? anchor : to, head: to },
      scrollIntoView: true,
      userEvent: 'select',
    })
    return true
  }

/** Without this, a line is drawn from the right, and its End key goes to where its words begin. */
export const lineDirections = [
  EditorView.perLineTextDirection.of(true),
  keymap.of([
    { key: 'End', run: toEnd(false), shift: toEnd(true) },
    { mac: 'Cmd-ArrowRight', run: toEnd(false, Direction.LTR), shift: toEnd(true, Direction.LTR) },
    { mac: 'Cmd-ArrowLeft', run: toEnd(false, Direction.RTL), shift: toEnd(true, Direction.RTL) },
  ]),
  ViewPlugin.define(
    (view) => ({
      lines: linesFromTheRight(view),
      update({ docChanged, viewportChanged, view }) {
        if (docChanged || viewportChanged) this.lines = linesFromTheRight(view)
      },
    }),
    { decorations: ({ lines }) => lines },
  ),
]
