import { RangeSetBuilder } from '@codemirror/state'
import { Decoration, EditorView, ViewPlugin } from '@codemirror/view'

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

/** Without this, a line is drawn from the right, and its End key goes to where its words begin. */
export const lineDirections = [
  EditorView.perLineTextDirection.of(true),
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
