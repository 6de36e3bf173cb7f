import type { Terminal } from '@xterm/xterm'

/** What a terminal does as often as it is told: it moves lines (L, M, S, T) or to the next tab (I, Z), … */
const MOVES = ['L', 'M', 'S', 'T', 'I', 'Z']
/** … or repeats the last character. */
const REPEATS = 'b'

interface Core {
  registerCsiHandler(
    sequence: { final: string },
    handler: (counts: { params: Int32Array }) => boolean,
  ): void
}

/**
 * Takes a count for what fills the screen when it is larger: the widget would go on for minutes,
 * and the window with it. Its public handlers can't change what it then acts on.
 */
export function capCounts(widget: Terminal): void {
  const { _core: core } = widget as unknown as { _core: Core }
  const cap = (final: string, most: () => number) =>
    core.registerCsiHandler({ final }, ({ params }) => {
      params[0] = Math.min(params[0] ?? 0, most())
      return false
    })
  for (const final of MOVES) cap(final, () => Math.max(widget.cols, widget.rows))
  cap(REPEATS, () => widget.cols * widget.rows)
}
