/** A letter's outline as the library draws it: steps with their points, in parts of the text's size. */
export type Outline = ArrayLike<number>

const MOVE = 0
const LINE = 1
const CURVE = 2
const BEND = 3

/** In each direction: enough to tell any two letters apart. */
const CELLS = 16

/** What a letter looks like: which of its cells are filled, and how far it reaches. */
export interface LetterShape {
  filled: Float32Array
  width: number
  bottom: number
  top: number
}

type Edge = [x: number, y: number, toX: number, toY: number]

function edgesOf(outline: Outline): Edge[] {
  const edges: Edge[] = []
  let [x, y, startX, startY] = [0, 0, 0, 0]
  const lineTo = (toX: number, toY: number) => {
    edges.push([x, y, toX, toY])
    ;[x, y] = [toX, toY]
  }
  const point = (at: number) => [outline[at]!, outline[at + 1]!] as const
  for (let at = 0; at < outline.length; ) {
    const step = outline[at++]
    if (step === MOVE) {
      if (x !== startX || y !== startY) lineTo(startX, startY)
      ;[x, y] = point(at)
      ;[startX, startY] = [x, y]
      at += 2
    } else if (step === LINE) {
      lineTo(...point(at))
      at += 2
    } else if (step === CURVE || step === BEND) {
      const [fromX, fromY] = [x, y]
      const [ax, ay] = point(at)
      const [bx, by] = step === CURVE ? point(at + 2) : [ax, ay]
      const [endX, endY] = point(at + (step === CURVE ? 4 : 2))
      for (let part = 0.25; part <= 1; part += 0.25) {
        const rest = 1 - part
        const mix =
          step === CURVE
            ? (from: number, a: number, b: number, to: number) =>
                rest ** 3 * from +
                3 * rest ** 2 * part * a +
                3 * rest * part ** 2 * b +
                part ** 3 * to
            : (from: number, a: number, _: number, to: number) =>
                rest ** 2 * from + 2 * rest * part * a + part ** 2 * to
        lineTo(mix(fromX, ax, bx, endX), mix(fromY, ay, by, endY))
      }
      at += step === CURVE ? 6 : 4
    } else if (x !== startX || y !== startY) lineTo(startX, startY)
  }
  return edges
}

interface Part {
  outline: Outline
  /** Where it begins. */
  from: number
}

/** Null for a blank. */
export const shapeOf = (outline: Outline): LetterShape | null => shapeOfAll([{ outline, from: 0 }])

/** What several letters look like beside each other. */
export function shapeOfAll(parts: readonly Part[]): LetterShape | null {
  const edges = parts.flatMap(({ outline, from }) =>
    edgesOf(outline).map(([x, y, toX, toY]): Edge => [from + x, y, from + toX, toY]),
  )
  let [left, right, bottom, top] = [Infinity, -Infinity, Infinity, -Infinity]
  for (const [x, y] of edges) {
    left = Math.min(left, x)
    right = Math.max(right, x)
    bottom = Math.min(bottom, y)
    top = Math.max(top, y)
  }
  if (!(right > left && top > bottom)) return null
  const filled = new Uint8Array(CELLS * CELLS)
  for (let row = 0; row < CELLS; row++) {
    const y = bottom + ((row + 0.5) / CELLS) * (top - bottom)
    const crossings = edges
      .filter(([, from, , to]) => from <= y !== to <= y)
      .map(([x, from, toX, to]) => ({
        x: x + ((y - from) / (to - from)) * (toX - x),
        turn: to > from ? 1 : -1,
      }))
      .toSorted((a, b) => a.x - b.x)
    let [inside, at] = [0, 0]
    for (let cell = 0; cell < CELLS; cell++) {
      const x = left + ((cell + 0.5) / CELLS) * (right - left)
      for (; at < crossings.length && crossings[at]!.x <= x; at++) inside += crossings[at]!.turn
      filled[row * CELLS + cell] = inside === 0 ? 0 : 1
    }
  }
  return { filled: blurred(filled), width: right - left, bottom, top }
}

/** A line that stands a little beside another one is still alike. */
function blurred(filled: Uint8Array): Float32Array {
  const soft = new Float32Array(filled.length)
  for (let row = 0; row < CELLS; row++)
    for (let cell = 0; cell < CELLS; cell++) {
      let [sum, all] = [0, 0]
      for (let y = Math.max(0, row - 1); y <= Math.min(CELLS - 1, row + 1); y++)
        for (let x = Math.max(0, cell - 1); x <= Math.min(CELLS - 1, cell + 1); x++) {
          const weight = y === row && x === cell ? 2 : 1
          sum += weight * filled[y * CELLS + x]!
          all += weight
        }
      soft[row * CELLS + cell] = sum / all
    }
  return soft
}

/** From 0 for the same letter of the same font; about 1 for two that have nothing in common. */
export function difference(one: LetterShape, other: LetterShape): number {
  const apart = one.filled.reduce((sum, cell, at) => sum + Math.abs(cell - other.filled[at]!), 0)
  return (
    apart / one.filled.length +
    Math.abs(one.width - other.width) +
    2 * Math.abs(one.bottom - other.bottom) +
    2 * Math.abs(one.top - other.top)
  )
}
