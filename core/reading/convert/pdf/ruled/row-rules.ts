import type { Rule } from '../drawn/drawn-rules'
import type { PdfItem } from '../drawn/pdf-extractor'
import { apart, type GridCell, NEAR, type RuledGrid } from './ruled-grids'

/** What stands between two lines. */
interface Band {
  top: number
  bottom: number
  items: readonly PdfItem[]
}

/** Where two columns part: what all texts of a table leave free there. */
type River = readonly [from: number, to: number]

/** Fewer are a heading's or a footnote's. */
const ENOUGH = 3
/** Of the text's size: no blank is that wide in each line. */
const BETWEEN_COLUMNS = 0.5
/** Of a table's text: what is larger is a heading. */
const HEADING = 1.15
/** Of the text's size: further from a line stands no row that it ends. */
const BESIDE_LINE = 2.2

/** Lines below each other that begin and end at the same places, and whose pieces do. */
export function rowRulesOf(level: readonly Rule[]): Rule[][] {
  const groups: Rule[][] = []
  for (const rule of level.toSorted((a, b) => b.at - a.at)) {
    const group = groups.find(([first]) => isAlike(first!, rule))
    if (group) group.push(rule)
    else groups.push([rule])
  }
  return groups.filter(({ length }) => length >= ENOUGH)
}

function isAlike(one: Rule, other: Rule): boolean {
  if (Math.abs(one.from - other.from) > NEAR || Math.abs(one.to - other.to) > NEAR) return false
  const [few, many] = [one, other].map(innerJoints).sort((a, b) => a.length - b.length)
  return few!.length === 0
    ? many!.length === 0
    : few!.every((joint) => many!.some((at) => Math.abs(at - joint) < NEAR))
}

const innerJoints = ({ from, to, joints }: Rule): number[] =>
  apart(joints, NEAR).filter((joint) => joint > from + NEAR && joint < to - NEAR)

/**
 * Tables with lines between their rows alone, as those of most books, or with shaded rows: where the columns part, each
 * row leaves room.
 */
export function tablesBetween(rules: readonly Rule[], items: readonly PdfItem[]): RuledGrid[] {
  const { from, to } = rules[0]!
  const joints = jointsOf(rules)
  const within = items.filter(({ text, x, width }) => text.trim() && x + width > from && x < to)
  const tables: RuledGrid[] = []
  let bands: Band[] = []
  const end = () => {
    if (bands.length > 1 && (joints.length > 0 || (hasHeader(bands) && areAligned(bands))))
      tables.push(tableOf(bands, joints, within, from, to))
    bands = []
  }
  for (const [at, { at: bottom }] of rules.slice(1).entries()) {
    const top = rules[at]!.at
    const texts = within.filter(({ y }) => y < top && y > bottom)
    if (texts.length === 0 && top - bottom < 2 * NEAR) continue
    const band = { top, bottom, items: texts }
    const isEmpty = texts.length === 0 && joints.length === 0
    if (isEmpty || isBetweenTables(band) || hasTextAbove(band, joints)) {
      end()
      continue
    }
    if (bands.length > 0 && !areRows([...bands, band], joints)) end()
    bands.push(band)
  }
  end()
  return tables
}

/** Of the text's size: no row leaves as much above and below its texts, as what stands between two tables does. */
const MOST_FREE = 2.5

function isBetweenTables({ top, bottom, items }: Band): boolean {
  const ys = items.map(({ y }) => y)
  const free = top - bottom - (Math.max(...ys) - Math.min(...ys))
  return items.length > 0 && free > (1 + MOST_FREE) * items[0]!.size
}

/** Of the text's size: so far from each other stand no lines of one row. */
const ROW_LINES = 2

/** Whether a paragraph stands above what may be the next table's header, which is found from the line below it. */
function hasTextAbove({ items }: Band, joints: readonly River[]): boolean {
  const lines = linesIn(items)
  const last = lines.findLastIndex((line) => joints.some((joint) => runsOver(joint, line)))
  const next = lines[last + 1]?.[0]
  return last >= 0 && next !== undefined && lines[last]![0]!.y - next.y > ROW_LINES * next.size
}

function runsOver([from, to]: River, line: readonly PdfItem[]): boolean {
  const middle = (from + to) / 2
  const isBefore = ({ x, width }: PdfItem) => x + width / 2 < middle
  const end = Math.max(...line.filter(isBefore).map(({ x, width }) => x + width))
  const next = Math.min(...line.filter((item) => !isBefore(item)).map(({ x }) => x))
  return end > to || next < from || next - end < BETWEEN_COLUMNS * line[0]!.size
}

/** Of the lines: where so many have a joint, columns meet. */
const MOST = 0.6

/** Many programs draw the border of each cell for itself. */
function jointsOf(rules: readonly Rule[]): River[] {
  const places = apart(rules.flatMap(innerJoints), NEAR)
  const isCommon = (place: number) =>
    rules.filter(({ joints }) => joints.some((at) => Math.abs(at - place) < NEAR)).length >
    MOST * rules.length
  return places.filter(isCommon).map((place) => [place - NEAR, place + NEAR])
}

function areRows(bands: readonly Band[], joints: readonly River[]): boolean {
  const items = bands.flatMap((band) => band.items)
  const [first] = items
  return (
    first !== undefined &&
    items.every(({ size }) => size < HEADING * first.size) &&
    (joints.length > 0
      ? [bands[0]!, bands.at(-1)!].every((band) => areWithin(band.items, joints))
      : riversOf(bands).length > 0)
  )
}

/** But for a text that stands in several cells: the lines of a paragraph have few blanks where columns meet. */
function areWithin(items: readonly PdfItem[], joints: readonly River[]): boolean {
  const lines = linesIn(items)
  const across = lines.filter((line) =>
    line.some(({ x, width }) => joints.some(([from, to]) => x < from && x + width > to)),
  )
  return across.length <= Math.max(1, lines.length / 3)
}

/** The words of a header may reach over the edge of its column. */
function riversOf([header, ...others]: readonly Band[], least = BETWEEN_COLUMNS): River[] {
  const items = (others.length > 0 ? others : [header!]).flatMap((band) => band.items)
  const rivers: River[] = []
  let end = Number.POSITIVE_INFINITY
  for (const { x, width, size } of items.toSorted((a, b) => a.x - b.x)) {
    if (x - end > least * size) rivers.push([end, x])
    end = end === Number.POSITIVE_INFINITY ? x + width : Math.max(end, x + width)
  }
  const parting = partingRivers(rivers, linesIn(items))
  return rivers.filter((river) => parting.has(river) && placeIn(river, header!.items) !== null)
}

/** In lines: no more blanks stand below each other by chance. */
const MOST_BLANKS = 3

/** In ordinary text above a table, a blank may stand where the columns part. */
const hasHeader = (bands: readonly Band[]): boolean => {
  const rivers = riversOf(bands)
  return linesIn(bands[0]!.items).every((line) => isRowOf(rivers, line))
}

/** In points: so far from each other begin, end or stand the texts of one column. */
const ALIGNED = 2.5
/** Of the lines: the others are the rest of a text, or stand further in. */
const MOST_ALIGNED = 0.7

/** Whether the texts of each column begin, end or have their middle below each other, or are figures. */
function areAligned(bands: readonly Band[]): boolean {
  const rivers = riversOf(bands)
  const lines = linesIn(bands.flatMap(({ items }) => items))
  const edges = [Number.NEGATIVE_INFINITY, ...rivers.map(([from, to]) => (from + to) / 2)]
  return edges.every((left, at) => {
    const right = edges[at + 1] ?? Number.POSITIVE_INFINITY
    const texts = lines.flatMap((line) => {
      const cell = line.filter(({ x, width }) => x + width / 2 > left && x + width / 2 < right)
      return cell.length > 0 ? [cell] : []
    })
    if (texts.flat().every(({ text }) => /^[\p{N}\p{P}\p{S}\s]+$/u.test(text))) return true
    const places = texts.map((cell) => {
      const x = Math.min(...cell.map((item) => item.x))
      const end = Math.max(...cell.map((item) => item.x + item.width))
      return [x, end, (x + end) / 2]
    })
    return [0, 1, 2].some((kind) =>
      places.some((place) => {
        const near = places.filter((other) => Math.abs(other[kind]! - place[kind]!) < ALIGNED)
        return near.length >= MOST_ALIGNED * places.length
      }),
    )
  })
}

function linesIn(items: readonly PdfItem[]): PdfItem[][] {
  const lines: PdfItem[][] = []
  for (const item of items.toSorted((a, b) => b.y - a.y || a.x - b.x)) {
    const line = lines.at(-1)
    if (line && line[0]!.y - item.y < item.size / 3) line.push(item)
    else lines.push([item])
  }
  return lines
}

/**
 * The blanks of justified lines may stand below each other, too: between columns, some line leaves far more free, or
 * many do there.
 */
function partingRivers(
  rivers: readonly River[],
  lines: readonly (readonly PdfItem[])[],
): ReadonlySet<River> {
  const counts = new Map<River, number>()
  for (const line of lines) {
    const items = line.toSorted((a, b) => a.x - b.x)
    const gaps = new Map<River, number>()
    let blank = 0
    for (const [at, { x }] of items.slice(1).entries()) {
      const end = items[at]!.x + items[at]!.width
      const within = rivers.filter(([from, to]) => end <= from + 0.1 && x >= to - 0.1)
      if (within.length === 0) blank = Math.max(blank, x - end)
      else if (within.length === 1) gaps.set(within[0]!, x - end)
    }
    for (const [river, free] of gaps) {
      const isWide = free > 1.5 * blank && free > WIDE * items[0]!.size
      counts.set(river, (counts.get(river) ?? 0) + (isWide ? MOST_BLANKS + 1 : 1))
    }
  }
  return new Set([...counts].flatMap(([river, count]) => (count > MOST_BLANKS ? [river] : [])))
}

/** Where texts leave the river free, too: its widest place, or null. */
function placeIn(
  [from, to]: River,
  items: readonly PdfItem[],
): { at: number; width: number } | null {
  let widest: { at: number; width: number } | null = null
  let start = from
  const see = (end: number) => {
    const width = end - start
    if (width > (widest?.width ?? 0)) widest = { at: (start + end) / 2, width }
  }
  for (const { x, width } of items.toSorted((a, b) => a.x - b.x)) {
    if (x + width < from || x > to) continue
    see(x)
    start = Math.max(start, x + width)
  }
  see(to)
  return widest
}

/** A header on the left of a column may end before the figures on the right of it begin. */
function placeBefore([from, to]: River, end: number, header: readonly PdfItem[]): number | null {
  const within = header.filter(({ x, width }) => x > from && x + width < to)
  const isAbove = header.some(({ x, width }) => x < end && x + width > to)
  if (within.length === 0 || isAbove) return null
  return (from + Math.min(...within.map(({ x }) => x))) / 2
}

/** Of the text's size: so much is free somewhere between a row's texts, and no blank is as wide. */
const WIDE = 0.75

/** Whether one line's texts part where the columns do: there, more is free than its blanks take. */
function isRowOf(rivers: readonly River[], line: readonly PdfItem[]): boolean {
  const places = rivers.map((river) => placeIn(river, line)?.at)
  if (places.includes(undefined)) return false
  const items = line.toSorted((a, b) => a.x - b.x)
  let [blank, narrowest] = [0, Number.POSITIVE_INFINITY]
  for (const [at, { x }] of items.slice(1).entries()) {
    const end = items[at]!.x + items[at]!.width
    if (places.some((place) => place! > end && place! < x)) narrowest = Math.min(narrowest, x - end)
    else blank = Math.max(blank, x - end)
  }
  return narrowest > 1.2 * blank && narrowest > 0.28 * items[0]!.size
}

/**
 * Whether a line stands in the same cells as those that are already a row's. A short line of the text beside a table
 * leaves the columns free, too, but begins elsewhere.
 */
function isInCellOf(
  row: readonly PdfItem[],
  line: readonly PdfItem[],
  rivers: readonly River[],
): boolean {
  const second = rivers.reduce((least, [, to]) => Math.min(least, to), Number.POSITIVE_INFINITY)
  const isFirst = ({ x }: PdfItem) => x < second - 0.1
  if (!line.every(isFirst)) return true
  const [cell, text] = [row.filter(isFirst), line].map((items) => {
    const x = Math.min(...items.map((item) => item.x))
    const end = Math.max(...items.map((item) => item.x + item.width))
    return [x, end, (x + end) / 2]
  })
  return text!.some((place, kind) => Math.abs(place - cell![kind]!) < ALIGNED)
}

/** Where a header's lowest line leaves a column free, its first one stands above. */
function areAllFilled(rivers: readonly River[], items: readonly PdfItem[]): boolean {
  const columnOf = ({ x, width }: PdfItem) =>
    rivers.filter(([from, to]) => (from + to) / 2 < x + width / 2).length
  return new Set(items.map(columnOf)).size > rivers.length
}

function tableOf(
  bands: readonly Band[],
  joints: readonly River[],
  items: readonly PdfItem[],
  left: number,
  right: number,
): RuledGrid {
  const rivers = joints.length > 0 ? joints : riversOf(bands)
  // The first row may be empty.
  const { size } = bands.flatMap((band) => band.items)[0]!
  const [first, last] = [bands[0]!, bands.at(-1)!]
  const [above, below] = [linesBeside(first.top, 1), linesBeside(last.bottom, -1)]
  const beside = [...above, ...below, ...first.items]
  const header = above.length > 0 ? above : first.items
  const inner = rivers.map((river, at) =>
    joints.length > 0
      ? river[0] + NEAR
      : (placeBefore(river, rivers[at + 1]?.[0] ?? right, header) ??
        (placeIn(river, beside) ?? placeIn(river, first.items)!).at),
  )
  const columns = apart([left - NEAR, ...inner, right + NEAR], NEAR)
  const rows = bands.map(({ top, bottom }) => ({ top, bottom }))
  if (above.length > 0) rows.unshift({ top: above.at(-1)!.y + size, bottom: first.top })
  if (below.length > 0) rows.push({ top: last.bottom, bottom: below.at(-1)!.y - size / 2 })
  const cells: GridCell[] = rows.flatMap((row, at) =>
    columns.slice(1).map((end, column) => ({
      ...{ row: at, column, rows: 1, columns: 1 },
      ...{ left: columns[column]!, right: end, ...row },
    })),
  )
  const [top, bottom] = [rows[0]!.top, rows.at(-1)!.bottom]
  const hasColumnsDrawn = joints.length > 0
  return { left: columns[0]!, right: columns.at(-1)!, top, bottom, columns, hasColumnsDrawn, cells }

  /** The texts of a row that ends, or begins, at the table's first or last line: those next to it come first. */
  function linesBeside(line: number, way: 1 | -1): PdfItem[] {
    const taken: PdfItem[] = []
    const away = ({ y }: PdfItem) => way * (y - (taken.at(-1)?.y ?? line))
    let isRow = false
    for (;;) {
      const isPart = way === 1 && taken.length > 0 && !areAllFilled(rivers, taken)
      const most = (taken.length === 0 ? BESIDE_LINE : isPart ? ROW_LINES : 1.5) * size
      const next = items.filter((item) => away(item) > size / 3 && away(item) < most)
      const nearest = next.reduce((least, item) => Math.min(least, away(item)), most)
      const texts = next.filter((item) => away(item) < nearest + size / 3)
      const isHeading = texts.some((text) => text.size > HEADING * size)
      if (texts.length === 0 || isHeading || !isRowOf(rivers, texts)) break
      if (taken.length > 0 && !isInCellOf(taken, texts, rivers)) break
      isRow ||= riversOf([{ top: 0, bottom: 0, items: texts }], WIDE).length > 0
      taken.push(...texts)
    }
    return isRow ? taken : []
  }
}
