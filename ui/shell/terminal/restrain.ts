import type { Terminal } from '@xterm/xterm'

// What any program may print can keep the widget busy for minutes, and the window with it.

/** A terminal moves lines (L, M, S, T) or to the next tab (I, Z) as often as it is told, … */
const MOVES = ['L', 'M', 'S', 'T', 'I', 'Z']
/** … and repeats the last character. */
const REPEATS = 'b'

/** Set colours: each change draws everything anew, and the colours are the page's. */
const COLOURS = [4, 10, 11, 12, 104, 110, 111, 112]
/** Programs may ask for them, to choose colours that go with them. */
const ASKS = /^[\d;]*\?[\d;?]*$/

/** Accents and the like, more than any letter has: the browser takes minutes to draw thousands. */
const TOO_MANY_MARKS = /([\p{M}\p{Cf}]{16})[\p{M}\p{Cf}]+/gu

export const withFewMarks = (text: string): string => text.replace(TOO_MANY_MARKS, '$1')

interface Core {
  registerCsiHandler(
    sequence: { final: string },
    handler: (counts: { params: Int32Array }) => boolean,
  ): void
}

/** Has the widget do no more than fills the screen, whatever a program asks of it. */
export function restrain(widget: Terminal): void {
  // Its public handlers can't change the count that it then acts on.
  const { _core: core } = widget as unknown as { _core: Core }
  const cap = (final: string, most: () => number) =>
    core.registerCsiHandler({ final }, ({ params }) => {
      params[0] = Math.min(params[0] ?? 0, most())
      return false
    })
  for (const final of MOVES) cap(final, () => Math.max(widget.cols, widget.rows))
  cap(REPEATS, () => widget.cols * widget.rows)
  for (const sequence of COLOURS)
    widget.parser.registerOscHandler(sequence, (data) => !ASKS.test(data))
}
