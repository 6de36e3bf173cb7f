import { withoutTitle } from '../columns/interview-tables'
import { columnsOf } from '../columns/unnamed-columns'
import { countParagraphs } from '../lines/paragraphs'
import { withSaidColons } from '../lines/said-colons'
import { ANYBODY, IN_BRACKETS, mayBeName, SPAN, STAMP, type Turn } from '../lines/turn'
import { factsAbove } from '../speakers/facts-above'

/** Stands in a table's empty cell, so that the others keep their places. Nobody writes that. */
export const EMPTY_CELL = '\ue004'
/** The same before the first row of a table in Markdown. */
export const TABLE_HEADER = '\ue008'
const SIGNS = new RegExp(`[${EMPTY_CELL}${TABLE_HEADER}]`, 'g')
const HAS_SIGN = new RegExp(SIGNS.source)

/** `0:05 | Ana | words` */
const PIPE = / *\| +/g
const MOST = 0.6

/** Where most lines have cells with other signs between them, they have tabs there. */
function withCells(lines: readonly string[]): readonly string[] {
  const isRow = (line: string) => /^[^|]+\| +[^|]+\| /.test(line)
  return lines.filter(isRow).length > MOST * lines.filter(Boolean).length
    ? lines.map((line) => (isRow(line) ? line.replace(PIPE, '\t') : line))
    : lines
}

/** `0:05 Ana`, `Ana (0:05)` in one cell */
const STAMPED = [
  new RegExp(`^(${STAMP})\\s+(\\S.*)$`, 'su'),
  new RegExp(`^(${ANYBODY})\\s*(${IN_BRACKETS}|\\s${SPAN})$`, 'su'),
]

function cellsOf(line: string): string[] {
  const [first = '', ...others] = line.split('\t').map((cell) => cell.trim())
  const stamped = others.length === 1 && STAMPED.map((shape) => shape.exec(first)).find(Boolean)
  return stamped ? [...stamped.slice(1), ...others] : [first, ...others]
}

/** Where tabs stand between who speaks, a time and the words, lines as they are mostly written. */
export function withoutTabs(written: readonly string[], speakers: Set<string>): readonly string[] {
  const headers = new Set(
    written.flatMap((line, index) => (line.startsWith(TABLE_HEADER) ? [index] : [])),
  )
  const lines = written.some((line) => HAS_SIGN.test(line))
    ? written.map((line) => line.replace(SIGNS, ''))
    : written
  const tabbed = lines.some((line) => line.includes('\t')) ? lines : withCells(lines)
  if (!tabbed.some((line) => line.includes('\t'))) return lines
  const rows = tabbed.map(cellsOf)
  const width = rows.reduce((most, { length }) => Math.max(most, length), 0)
  const facts = width === 2 ? factRows(rows, lines) : new Set<number>()
  const full = [...rows.keys()].filter(
    (index) => rows[index]!.length === width && !facts.has(index),
  )
  // Answers may have several paragraphs.
  if (full.length * 4 < countParagraphs(lines)) return lines
  const table = withoutTitle(full.map((index) => rows[index]!))
  const columns = columnsOf(
    table.filter((_, at) => at === 0 || !headers.has(full[at + full.length - table.length]!)),
  )
  if (!columns) return lines
  const { header, hasHeader } = columns
  const placeOf = (role: string) => header.indexOf(role)
  const own = new Set(table)
  return rows.map((row, index) => {
    if (headers.has(index)) return ''
    if (!own.has(row) || (hasHeader && row === table[0])) return withSaidColons(lines[index]!)
    const [name, time, words] = ['speaker', 'start', 'text'].map((role) => row[placeOf(role)])
    const speaker = name!.replace(/[:：]$/, '')
    if (speaker) speakers.add(speaker)
    // Some tables name a person only where they begin.
    const said = speaker ? `${speaker}: ${words}` : withSaidColons(words!)
    return `${time ? `[${time.replace(/^\W+|\W+$/g, '')}] ` : ''}${said}`
  })
}

/** "Place→Cologne" above `Ana→words` */
function factRows(rows: readonly string[][], lines: readonly string[]): Set<number> {
  const turns = rows.flatMap(([name = '', words = ''], index): Turn[] =>
    words && mayBeName(name)
      ? [
          {
            index,
            name,
            at: 0,
            signAt: lines[index]!.indexOf('\t'),
            isTimed: false,
            hasWords: true,
          },
        ]
      : [],
  )
  return new Set(factsAbove(turns, lines).map(({ index }) => index))
}
