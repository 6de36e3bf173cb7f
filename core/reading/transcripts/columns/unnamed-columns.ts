import { saysYesOrNo } from '../../../quant/model/missing-answers'
import { clockSeconds } from '../lines/clock-time'
import { takingTurns } from '../lines/named-line'
import { STOPS } from '../lines/sentence-ends'
import { ASKS } from '../lines/turn'
import { isCommonName } from '../names/common-names'
import { nameIn, transcriptColumns } from './table'

/** A name has no more signs. */
export const LONGEST_NAME = 80
/** Of a column's cells. */
const MOST = 0.6

type Rows = readonly (readonly string[])[]

interface Columns {
  /** In the words that tables are known by. */
  header: string[]
  speakers: ReadonlySet<string>
  /** The first row is no turn. */
  hasHeader: boolean
}

/**
 * What a table's columns hold, whatever language its header is in, and without one: few names take turns
 * in one, beside another that has most of the words. Null where nobody does.
 */
export function columnsOf(rows: Rows): Columns | null {
  const [first = []] = rows
  const given = transcriptColumns(first)
  const width = rows.reduce((most, { length }) => Math.max(most, length), 0)
  const columns = Array.from({ length: width }, (_, column) =>
    rows.flatMap((row) => (row.length === width ? [row[column]!.trim()] : [])),
  )
  const start = columns.findIndex((cells) => cells.filter(isTime).length > MOST * cells.length)
  // Names come again and again, which makes much of them beside short answers. Some times have no known form.
  const lengths = columns.map((cells, column) =>
    column === start ? 0 : [...new Set(cells)].join('').replace(/\P{L}/gu, '').length,
  )
  const longest = Math.max(...lengths)
  const text = given?.text ?? lengths.indexOf(longest)
  if (!given && longest * 2 <= lengths.reduce((sum, length) => sum + length, 0)) return null
  const mayBe = (column: number) => column !== text && column !== start
  const isAlone = speaksAlone(columns, text)
  const [speaker, ...others] = columns.flatMap((cells, column) =>
    mayBe(column) && areNames(given ? cells.slice(1) : cells, start >= 0 || isAlone)
      ? [column]
      : [],
  )
  if (speaker === undefined) return null
  const mayBeRemarks = !given && start < 0 && !isAlone && !isAsked(columns[text]!)
  // Beside tasks may stand both who does them and whether they are done.
  const haveAnswers = columns.some((cells, column) => mayBe(column) && areYesAndNo(cells))
  if (mayBeRemarks && (others.length > 0 || haveAnswers || comeAsTheyFall(columns[speaker]!)))
    return null
  const speakers = takingTurns(columns[speaker]!)
  const header = columns.map((_, column) => (given ? (first[column] ?? '') : ''))
  header[text] = 'text'
  header[speaker] = 'speaker'
  if (start >= 0) header[start] = 'start'
  const isTurn = isTime(first[start] ?? '') || speakers.has(first[speaker]?.trim() ?? '')
  return { header, speakers, hasHeader: given !== null || !isTurn }
}

/** "[0:05]", "0:05 – 0:09": where it begins. */
export const timeInCell = (cell: string): string =>
  /^[[(]?([\d:.,]*\d)(?:[\])]?\s*(?:-->|[-–—])\s*[[(]?[\d:.,]+)?[\])]?$/.exec(cell.trim())?.[1] ??
  ''

export const isTime = (cell: string): boolean => clockSeconds(timeInCell(cell)) !== null

/** A full stop behind a single letter ends none: `J.H.` and `Jana H.` are names. */
export const ENDS_SENTENCE = /(?:[?!。？！]|(?<!(?<!\p{L}\p{M}*)\p{L}\p{M}*)\.)$/u

/** `Int.`, `Befr.`, and not "Yes." */
const SHORTENED = /^[\p{L}\p{M}]{1,6}\.$/u
const isSentence = (cell: string): boolean =>
  ENDS_SENTENCE.test(cell) &&
  !(SHORTENED.test(cell) && !saysYesOrNo(cell.slice(0, -1).toLowerCase()))

/** Of a short meeting's many people, some speak once. */
function areNames(cells: readonly string[], isTimed: boolean): boolean {
  const names = cells.filter(Boolean)
  const { size } = new Set(names)
  return (
    takingTurns(names).size > (isTimed ? 0 : 1) &&
    names.every((name) => name.length <= LONGEST_NAME && !isSentence(name)) &&
    size <= 2 + names.length * (isTimed ? 2 / 3 : 1 / 2)
  )
}

const FEWEST_ALONE = 4
const SENTENCE = new RegExp(`[${STOPS}]\\P{L}*$`, 'u')

/**
 * Whoever dictates stands in each row, but for a header, beside sentences. An "X" ticks them off. Where the header
 * says "speaker", they may be called anything, and have an empty cell as they go on.
 */
function speaksAlone(columns: readonly (readonly string[])[], text: number): boolean {
  const said = columns[text]!
  const isOne = ([first = '', ...cells]: readonly string[]) => {
    const [name = ''] = cells
    const hasHeader = first !== name
    const isName = name.length > 1 && isCommonName(nameIn(name))
    return (
      cells.length >= FEWEST_ALONE &&
      (isName || (hasHeader && isCommonName(first))) &&
      cells.every((cell) => !cell || cell === name) &&
      !(hasHeader && SENTENCE.test(said[0]!))
    )
  }
  return (
    said.filter((cell) => SENTENCE.test(cell)).length > MOST * said.length && columns.some(isOne)
  )
}

/** Of all rows. Where more ask, it is a list of questions with "yes" or "no" beside them. */
const MOST_ASKING = 0.8

/** Thai has no question marks. "Nobody" has its word for "who". */
export const ASKS_IN_THAI = /ไหม|อะไร|ทำไม|อย่างไร|ยังไง|หรือเปล่า|หรือยัง|(?<!ไม่มี)ใคร|เมื่อไ|ที่ไหน|เท่าไ/

function isAsked(texts: readonly string[]): boolean {
  const asking = texts.filter((text) => ASKS.test(text) || ASKS_IN_THAI.test(text)).length
  return asking > 1 && asking <= MOST_ASKING * texts.length
}

/** Of all rows: those with the same beside them as the row above. */
const MOST_REPEATED = 1 / 16

/** Whoever talks takes turns. "Yes", "no" and "partly" beside remarks don't. */
export const comeAsTheyFall = (cells: readonly (string | null)[]): boolean =>
  cells.filter((cell, row) => cell && cell === cells[row - 1]).length > MOST_REPEATED * cells.length

/** In a short list, they may come in turns. */
const areYesAndNo = (cells: readonly string[]): boolean =>
  [...new Set(cells)].filter((cell) => saysYesOrNo(cell.toLowerCase())).length > 1
