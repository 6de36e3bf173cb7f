/** As the mended library tells of it: points are those of the page once the matrix was applied. */
export interface DrawnPath {
  /** The operator, counted from `moveTo`, with its numbers. */
  steps: readonly (readonly number[])[]
  matrix: readonly number[]
  isStroked: boolean
  isFilled: boolean
  /** The number of the piece of the text that it was drawn for, if any. */
  piece?: number
}

/** A straight line that lies level or stands upright, at one height or place. */
export interface Rule {
  at: number
  from: number
  to: number
}

export interface PageRules {
  level: Rule[]
  upright: Rule[]
}

type Point = readonly [x: number, y: number]

const [MOVE, LINE, CLOSE, RECTANGLE] = [0, 1, 5, 6]

/** In points: a filled rectangle is a line up to this width. */
const WIDEST_LINE = 4
/** A higher one is the background of the page. */
const HIGHEST_CELL = 500
/** Two lines so close are one: a double border, or those of two cells. */
const CLOSE_BY = 2.5
/** Shorter ones are signs or marks in a chart. */
const SHORTEST = 5

const isDrawing = (told: object): told is { paths: DrawnPath[] } => 'paths' in told

/** What the library tells of a page without its drawings. */
export const withoutDrawings = <Told extends object>(told: readonly Told[]): Told[] =>
  told.filter((each) => !isDrawing(each))

export const drawnPaths = (told: readonly object[]): DrawnPath[] =>
  told.filter(isDrawing).flatMap(({ paths }) => paths)

/** The room that a path takes on the page. */
export function boundsOf({ steps, matrix }: DrawnPath) {
  const [a = 1, b = 0, c = 0, d = 1, e = 0, f = 0] = matrix
  const [xs, ys]: [number[], number[]] = [[], []]
  for (const [step, ...numbers] of steps)
    for (let at = 0; at + 1 < numbers.length; at += 2) {
      // A rectangle has its width and height behind its corner.
      const [left, bottom] = step === RECTANGLE && at > 0 ? numbers : [0, 0]
      const [x, y] = [left! + numbers[at]!, bottom! + numbers[at + 1]!]
      xs.push(a * x + c * y + e)
      ys.push(b * x + d * y + f)
    }
  return { x: Math.min(...xs), end: Math.max(...xs), bottom: Math.min(...ys), top: Math.max(...ys) }
}

/** The level and upright lines of a page. The upper and lower edges of shaded cells are some, too. */
export function drawnRulesOf(told: readonly object[]): PageRules {
  const paths = drawnPaths(told)
  const level: Rule[] = []
  const upright: Rule[] = []
  const add = ([x, y]: Point, [otherX, otherY]: Point) => {
    const [width, height] = [Math.abs(x - otherX), Math.abs(y - otherY)]
    if (height < 0.5 && width > 0)
      level.push({
        at: (y + otherY) / 2,
        from: Math.min(x, otherX),
        to: Math.max(x, otherX),
      })
    else if (width < 0.5 && height > 0)
      upright.push({
        at: (x + otherX) / 2,
        from: Math.min(y, otherY),
        to: Math.max(y, otherY),
      })
  }
  for (const path of paths)
    for (const outline of outlinesOf(path)) {
      if (path.isStroked)
        for (const [index, point] of outline.slice(1).entries()) add(outline[index]!, point)
      const box = path.isFilled ? boxOf(outline) : null
      if (!box) continue
      const [left, bottom, right, top] = box
      const [x, y] = [(left + right) / 2, (bottom + top) / 2]
      if (top - bottom <= WIDEST_LINE) add([left, y], [right, y])
      else if (right - left <= WIDEST_LINE) add([x, bottom], [x, top])
      else if (top - bottom < HIGHEST_CELL) {
        add([left, bottom], [right, bottom])
        add([left, top], [right, top])
      }
    }
  return { level: joined(level), upright: joined(upright) }
}

/** The corners of each of its parts. One with a curve has none. */
function outlinesOf({ steps, matrix }: DrawnPath): Point[][] {
  const [a = 1, b = 0, c = 0, d = 1, e = 0, f = 0] = matrix
  const placed = (x: number, y: number): Point => [a * x + c * y + e, b * x + d * y + f]
  const outlines: Point[][] = []
  let outline: Point[] = []
  for (const [step = MOVE, x = 0, y = 0, width = 0, height = 0] of steps) {
    if (step === MOVE) {
      outline = [placed(x, y)]
      outlines.push(outline)
    } else if (step === LINE) outline.push(placed(x, y))
    else if (step === CLOSE) outline.push(...outline.slice(0, 1))
    else if (step === RECTANGLE)
      outlines.push([
        placed(x, y),
        placed(x + width, y),
        placed(x + width, y + height),
        placed(x, y + height),
        placed(x, y),
      ])
    else return []
  }
  return outlines
}

/** Left, bottom, right and top of a rectangle, or of a line whose ends are cut aslant, as where two borders meet. */
function boxOf(outline: readonly Point[]): [number, number, number, number] | null {
  // Its first corner may stand at its end, too, twice.
  if (outline.length < 4 || outline.length > 6) return null
  const [xs, ys] = [outline.map(([x]) => x), outline.map(([, y]) => y)]
  const box = [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)] as const
  const isLine = Math.min(box[2] - box[0], box[3] - box[1]) <= WIDEST_LINE
  const isCorner = ([x, y]: Point) =>
    Math.min(x - box[0], box[2] - x) < 0.5 && Math.min(y - box[1], box[3] - y) < 0.5
  return isLine || outline.every(isCorner) ? [...box] : null
}

/** Pieces that lie on one line and meet are one. */
function joined(rules: readonly Rule[]): Rule[] {
  const whole: Rule[] = []
  const sorted = rules.toSorted((one, other) => one.at - other.at)
  for (let first = 0; first < sorted.length; ) {
    let end = first + 1
    while (
      end < sorted.length &&
      sorted[end]!.at - sorted[end - 1]!.at < CLOSE_BY / 2 &&
      sorted[end]!.at - sorted[first]!.at < CLOSE_BY
    )
      end++
    const pieces = sorted.slice(first, end).sort((one, other) => one.from - other.from)
    let last: Rule | null = null
    for (const piece of pieces) {
      if (last && piece.from <= last.to + CLOSE_BY) {
        last.to = Math.max(last.to, piece.to)
      } else {
        last = { ...piece }
        whole.push(last)
      }
    }
    first = end
  }
  return whole.filter(({ from, to }) => to - from > SHORTEST)
}
