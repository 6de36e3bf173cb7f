import { widestWidth } from './letter-widths'
import { lineHeight, linesInCell, textLength } from './text-estimates'

/** How wide a table's columns are, so that no number and hardly a word is cut in two. */

/** In characters: no column starves beside a long one. */
const [NARROWEST, WIDEST] = [4, 28]
/** Beside a cell's text. */
const CELL_ROOM = 2

/** Of the table's width; together 1. */
function columnShares(columns: readonly string[], rows: readonly (readonly string[])[]): number[] {
  const weights = columns.map((name, column) => {
    const texts = [...name.split(/\s+/), ...rows.map((row) => row[column] ?? '')]
    const longest = texts.reduce((most, text) => Math.max(most, textLength(text)), 0)
    return Math.min(WIDEST, Math.max(NARROWEST, longest)) + CELL_ROOM
  })
  return sharesOf(weights)
}

const sum = (values: readonly number[]): number => values.reduce((total, each) => total + each, 0)

const sharesOf = (weights: readonly number[]): number[] => {
  const total = sum(weights) || 1
  return weights.map((weight) => weight / total)
}

/** Of other letters to bold ones. */
const REGULAR = 0.9

/** About 28 letters: a longer word, such as an address, may be cut in every type. */
const LONG_WORD = 19
const NUMBER = /^\P{L}*\d\P{L}*$/u

/** The widest of what a column holds that should stay whole, to the type's size. */
interface Need {
  /** In its name. */
  name: number
  /** Below it. */
  word: number
  number: number
  /** It holds sentences, which are read in lines. */
  reads: boolean
}

/** In letters: a longer text is a sentence. */
const SENTENCE = 40

const NARROW = 1.5

const needsOf = ([head = [], ...rows]: readonly (readonly string[])[], count: number): Need[] =>
  Array.from({ length: count }, (_, column) => {
    const need = { name: NARROW, word: NARROW, number: 0, reads: false }
    const add = (text: string, kind: 'name' | 'word', weight: number) => {
      for (const word of text.split(/\s+/)) {
        const width = widestWidth(word) * weight
        if (NUMBER.test(word)) need.number = Math.max(need.number, width)
        else if (width <= LONG_WORD) need[kind] = Math.max(need[kind], width)
      }
    }
    add(head[column] ?? '', 'name', 1)
    for (const row of rows) {
      const text = row[column] ?? ''
      add(text, 'word', REGULAR)
      need.reads ||= textLength(text) > SENTENCE
    }
    return need
  })

/** The widest words that stay whole. */
type Kept = Pick<Need, 'name' | 'word'>

const ALL: Kept = { name: LONG_WORD, word: LONG_WORD }

const widthsOf = (needs: readonly Need[], kept: Kept = ALL): number[] =>
  needs.map(({ name, word, number }) =>
    Math.max(number, Math.min(word, kept.word), Math.min(name, kept.name)),
  )

/** About 14 letters, as many as most names have. */
const USUAL_WORD = 9.5

/**
 * Very long words are cut first, then columns' names, then what else stands below
 * them, and numbers never: half of one reads as another.
 */
function keptIn(needs: readonly Need[], room: number): Kept {
  const kept = { ...ALL }
  const steps = [
    ['word', USUAL_WORD],
    ['name', NARROW],
    ['word', NARROW],
  ] as const
  for (const [kind, least] of steps)
    while (kept[kind] > least && sum(widthsOf(needs, kept)) > room) kept[kind] -= 0.5
  return kept
}

/** Left and right of a cell's text, in inches. */
const CELL_MARGINS = 0.16

/** To the type's size: sentences in shorter lines are hard to read. */
const SHORTEST_LINE = 10
/** Of their column's room to that of others, where not all columns can have that much. */
const FOR_SENTENCES = 1.5

/** The least inches that each column needs. */
function leastWidths(needs: readonly Need[], pt: number, width: number): number[] {
  const parts = needs.map(({ reads }) => (reads ? FOR_SENTENCES : 1))
  const line = Math.min(
    (SHORTEST_LINE * pt) / 72 + CELL_MARGINS,
    (FOR_SENTENCES * width) / sum(parts),
  )
  return widthsOf(needs).map((each, column) => {
    const least = (each * pt) / 72 + CELL_MARGINS
    return needs[column]!.reads ? Math.max(line, least) : least
  })
}

interface FittedColumns {
  pt: number
  /** Of the table's width; together 1. */
  shares: readonly number[]
}

/** Columns by what stands in them, and the largest of the sizes that cuts no word in two. */
function wholeWordColumns(
  columns: readonly string[],
  rows: readonly (readonly string[])[],
  width: number,
  sizes: readonly number[],
): FittedColumns {
  const shares = columnShares(columns, rows)
  const needs = needsOf([columns, ...rows], columns.length)
  for (const pt of sizes) {
    const least = leastWidths(needs, pt, width)
    if (least.every((each, column) => each <= width * shares[column]!)) return { pt, shares }
    if (sum(least) <= width) return { pt, shares: sharesOf(grown(least, shares, width)) }
  }
  const pt = sizes.at(-1)!
  const room = ((width - CELL_MARGINS * columns.length) * 72) / pt
  const widths = widthsOf(needs, keptIn(needs, room))
  return { pt, shares: sharesOf(widths.map((each) => (each * pt) / 72 + CELL_MARGINS)) }
}

/** What is left of the width goes first to the columns that have less than their share. */
function grown(least: readonly number[], shares: readonly number[], width: number): number[] {
  const wanted = least.map((each, column) => Math.max(0, width * shares[column]! - each))
  const left = width - sum(least)
  return least.map((each, column) => each + (left * wanted[column]!) / (sum(wanted) || 1))
}

/** A column with so little text, to an equal share of it, is one of mere names. */
const SHORT = 0.3

/** How much of the room that is left goes by the length of the texts: all, or less. */
const BY_LENGTH = [1, 0.75, 0.5]

/** Columns by their longest texts; none where words would be cut. */
function columnsByText(
  rows: readonly (readonly string[])[],
  pt: number,
  width: number,
): readonly number[][] {
  const count = rows[0]!.length
  const least = leastWidths(needsOf(rows, count), pt, width)
  if (sum(least) > width) return []
  const longest = longestTexts(rows, count)
  return BY_LENGTH.map((power) =>
    sharesOf(grown(least, sharesOf(longest.map((length) => length ** power)), width)),
  )
}

const longestTexts = (rows: readonly (readonly string[])[], count: number): number[] =>
  Array.from({ length: count }, (_, column) =>
    Math.max(...rows.map((row) => textLength(row[column] ?? ''))),
  )

/** The first of those in which the rows take the fewest lines. */
function fewestLines(
  candidates: readonly (readonly number[])[],
  rows: readonly (readonly string[])[],
  pt: number,
  width: number,
): readonly number[] {
  const linesIn = (shares: readonly number[]) => (row: readonly string[]) =>
    row.map((cell, column) => linesInCell(cell, pt, width * shares[column]! - CELL_MARGINS))
  const lines = candidates.map((shares) =>
    sum(rows.map(linesIn(shares)).map((cells) => Math.max(1, ...cells))),
  )
  return candidates[lines.indexOf(Math.min(...lines))]!
}

/** Of a Quant Result: by what stands in them, and by its length where that saves lines. */
export function fitColumns(
  columns: readonly string[],
  rows: readonly (readonly string[])[],
  width: number,
  sizes: readonly number[],
): FittedColumns {
  const { pt, shares } = wholeWordColumns(columns, rows, width, sizes)
  const candidates = [shares, ...columnsByText([columns, ...rows], pt, width)]
  return { pt, shares: fewestLines(candidates, rows, pt, width) }
}

/** Equal columns, unless others keep words whole in larger type or save lines. */
export function readableColumns(
  [head = [], ...rows]: readonly (readonly string[])[],
  width: number,
  sizes: readonly number[],
): FittedColumns {
  const count = Math.max(1, head.length, ...rows.map((row) => row.length))
  const names = Array.from({ length: count }, (_, column) => head[column] ?? '')
  const { pt, shares: fitted } = wholeWordColumns(names, rows, width, sizes)
  const all = [names, ...rows]
  const least = leastWidths(needsOf(all, count), pt, width)
  const equal = least.every((each) => each <= width / count) ? [names.map(() => 1 / count)] : []
  const byText = columnsByText(all, pt, width)
  // Beside sentences, a column of mere names needs no more than those take.
  const hasNames = Math.min(...sharesOf(longestTexts(all, count))) < SHORT / count
  const candidates = hasNames ? [...byText, fitted, ...equal] : [...equal, fitted, ...byText]
  return { pt, shares: fewestLines(candidates, rows, pt, width) }
}

/** Of a Markdown table in a deck, whose widths are its columns' in inches. */
export const tableHeight = (
  rows: readonly (readonly string[])[],
  pt: number,
  widths: readonly number[],
): number =>
  sum(
    rows.map((row) => {
      const lines = row.map((cell, column) => linesInCell(cell, pt, widths[column]! - CELL_MARGINS))
      return Math.max(1, ...lines) * lineHeight(pt) + 0.1
    }),
  )

/** Beside a cell's text in the page, to its type. */
const PAGE_MARGINS = 1.3
/** The page brings its fonts along, so letters take less than where others stand in. */
const PAGE_WIDTH = 0.9
/** Smaller type is hard to read; rather a long word is cut. */
const SMALLEST = 0.56

/**
 * How far a table's type is shrunk in the page, where the browser itself finds each
 * column's width, and how many letters a word may have there and still stay whole.
 * `room` is the table's width to its usual type.
 */
export function pageTable(
  rows: readonly (readonly string[])[],
  room: number,
): { scale: number; letters: Record<keyof Kept, number> } {
  const needs = needsOf(rows, Math.max(1, ...rows.map((row) => row.length)))
  const margins = PAGE_MARGINS * needs.length
  const kept = keptIn(needs, (room / SMALLEST - margins) / PAGE_WIDTH)
  const lettersIn = (width: number) => Math.floor(width / widestWidth('n'))
  return {
    scale: Math.min(1, room / (sum(widthsOf(needs, kept)) * PAGE_WIDTH + margins)),
    letters: { name: lettersIn(kept.name), word: lettersIn(kept.word / REGULAR) },
  }
}
