import { clip } from '../../base/text'
import type { Rows } from '../../reading/tables/csv'
import { norm } from '../model/answers'
import type { AsideKind, AsideRows } from '../model/dataset-import'
import { withoutCurrency } from './currencies'
import { isDate } from './dates'
import { type LoneHeading, loneHeading } from './lone-heading'
import { decimalSignsOf, isNumber, numberReader } from './numbers'

/** Nobody works by hand on longer tables. */
const MOST_ROWS = 10_000
/** A title, a date and a remark. */
const MOST_ABOVE = 4
/** The sum, the mean and the like. */
const MOST_BELOW = 6
/** Fewer answers may add up to another one by chance. */
const ENOUGH = 8
/** So few do where a word says what is counted, or where most left a question out. */
const FEW = 3

/** Programs add up the ones behind them in different ways. */
const MOST_DECIMALS = 9

/** What people write beside figures that they had a spreadsheet count. */
const SUM_OR_MEAN = new RegExp(
  `^(?:${[
    '(?:grand |sub)?total\\p{L}*|sum(?:me|a|ma)?|mean|average|avg|ø|⌀|σ|∑',
    'gesamt|insgesamt|mittelwert|durchschnitt|schnitt|somme|moyenne|soma|media|média|medie|promedio',
    'totaal|som|gemiddelde?|medel(?:värde)?|gennemsnit|gjennomsnitt|snitt|i alt|yhteensä|summa|keskiarvo|ka',
    'średnia|razem|łącznie|průměr|celkem|součet|priemer|spolu|súčet|összesen|összeg|átlag|ortalama|toplam',
    'среднее(?: значение)?|итого|всего|сумма|середнє|разом|сума|μέσος όρος|μ\\.ο|σύνολο|άθροισμα',
    '合計|総計|計|平均[値值]?|合计|总计|总和|均值|합계|총계|총합|평균|المجموع|المتوسط',
  ].join('|')})[^\\p{L}\\d]*$`,
  'iu',
)
/** How many answered; it mostly stands above those. */
const COUNT =
  /^(?:n|count|anzahl|nombre|n[úu]mero|cuenta|contagem|conteggio|aantal|antal|antall|liczba|počet|lukumäärä|darab|număr|sayı|πλήθος|количество|кількість|件数|计数|개수|العدد)[^\p{L}\d]*$/iu
/** The same below those: alone, "Max" may be a respondent. */
const FURTHER = /^(?:median[ae]?|mediane|min\p{L}*|max\p{L}*|st(?:d|andard).*|sd)\W*$/iu
/** What a formula gives below words, when it was dragged over all columns. */
const NO_FIGURE = /^#[\p{Lu}\d/]+[!?]$/u

const filledIn = (row: readonly string[]): string[] => row.filter(Boolean)

/** As much of such rows as tells which they are. */
export const asideText = (rows: Rows): string => clip(rows.flatMap(filledIn).join(' · '), 80)

/**
 * A table without the title above it and the sums below, which people add in a spreadsheet. Some may
 * be a respondent's after all: the researcher is told of each, and `asAnswers` stay.
 */
export function partedTable(
  rows: Rows,
  asAnswers: readonly AsideKind[],
): { rows: Rows; asides: AsideRows[]; heading?: LoneHeading } {
  const start = headerRow(rows)
  const notes = firstNote(rows.slice(start)) + start
  const sums = firstSums(rows.slice(start, notes)) + start
  const asides: AsideRows[] = []
  const kept = rows.slice(start, sums)
  const heading = start > 0 ? loneHeading(rows.slice(start - 1, sums)) : undefined
  const titles = rows.slice(0, heading ? start - 1 : start)
  if (titles.length > 0) asides.push({ kind: 'title', text: asideText(titles) })
  if (sums < notes) asides.push({ kind: 'figures', text: asideText(rows.slice(sums, notes)) })
  if (notes < rows.length) asides.push({ kind: 'notes', text: asideText(rows.slice(notes)) })
  if (asAnswers.includes('title')) kept.unshift(...rows.slice(0, start))
  if (asAnswers.includes('figures')) kept.push(...rows.slice(sums, notes))
  if (asAnswers.includes('notes')) kept.push(...rows.slice(notes))
  return { rows: kept, asides, ...(!asAnswers.includes('title') && { heading }) }
}

/** `Source: paper forms`, `注：…`, `* without children`, `n = valid answers`, `1 = very good` */
const NOTE =
  /^[*†※]|^(?:\p{L}{2,20}|\p{Script=Han})[ \u00a0]?[:：]\s*\S|^[\p{L}\d][\p{L}\d-]{0,3} ?[=＝] ?\S/u

/** `P07`, `TN-12` */
const CODE = /^\S*\d$/

/** Fewer answers each may be all that somebody gave. */
const MANY_ANSWERS = 2

/**
 * Where notes on the table begin below it; behind the last row where there are none. Each stands alone
 * in its row, among numbers or with a word for what it is: a name alone is somebody who didn't answer.
 */
function firstNote(rows: Rows): number {
  if (rows.length > MOST_ROWS) return rows.length
  const respondents = rows.slice(1).filter((row) => filledIn(row).length > 1)
  const isNote = (row: readonly string[]) => {
    const [text = '', ...others] = filledIn(row)
    if (others.length > 0) return false
    const column = row.indexOf(text)
    const answers = respondents.flatMap((answer) => answer[column] || [])
    const isCounted = (cell: string) => CODE.test(cell) || isNumber(cell) || isDate(cell)
    return (
      (NOTE.test(text) && !answers.some((answer) => NOTE.test(answer))) ||
      (answers.length >= ENOUGH &&
        !isCounted(text) &&
        / \S+ /.test(text) &&
        answers.every(isCounted))
    )
  }
  let first = rows.length
  while (first > rows.length - MOST_BELOW && first > 2 && isNote(rows[first - 1]!)) first--
  const filled = rows.slice(1, first).reduce((sum, row) => sum + filledIn(row).length, 0)
  return filled >= MANY_ANSWERS * (first - 1) ? first : rows.length
}

/** Titles stand alone in their rows, and the headers below them are words. */
function headerRow(rows: Rows): number {
  const first = rows.findIndex((row) => filledIn(row).length > 1)
  const [names = [], below = []] = rows.slice(Math.max(0, first))
  // What groups some columns stands above their headers.
  const joined = Array.from(below, (cell, column) => cell || (names[column] ?? ''))
  const areHeaders = isHeaders(names) || isHeaders(joined)
  return first > 0 && first <= MOST_ABOVE && areHeaders ? first : 0
}

function isHeaders(row: readonly string[]): boolean {
  const headers = filledIn(row)
  return (
    headers.length > 2 &&
    new Set(headers).size > headers.length / 2 &&
    !headers.some((cell) => isNumber(cell) || isDate(cell))
  )
}

/** Where the sums begin; behind the last row where there are none. */
function firstSums(rows: Rows): number {
  if (rows.length > MOST_ROWS) return rows.length
  for (let at = Math.max(FEW + 1, rows.length - MOST_BELOW); at < rows.length; at++) {
    const answers = rows.slice(1, at)
    const [sums = [], ...others] = rows.slice(at)
    const isAside = (row: string[]) =>
      FURTHER.test(filledIn(row)[0] ?? '') || areSums(row, answers, true)
    if (areSums(sums, answers) && others.every(isAside)) return at
  }
  return rows.length
}

/**
 * Whether every number of the row is the sum or the mean of those above it, and some are nobody's
 * answer: "Average" may have been chosen beside a 3, and "Total" sells petrol.
 */
function areSums(row: readonly string[], answers: Rows, isBelowOthers = false): boolean {
  const words = filledIn(row).filter((cell) => !isNumber(cell) && !NO_FIGURE.test(cell))
  const isCount = words.length === 1 && COUNT.test(words[0]!)
  const isNamed = isCount || (words.length === 1 && SUM_OR_MEAN.test(words[0]!))
  if (words.length > 0 && !isNamed) return false
  if (answers.length < ENOUGH && !isNamed) return false
  let telling = isNamed && row.some((cell) => NO_FIGURE.test(cell)) ? 1 : 0
  for (const [column, written] of row.entries()) {
    if (!written || words.includes(written) || NO_FIGURE.test(written)) continue
    const cell = withoutCurrency(written)
    const cells = answers.map((answer) => withoutCurrency(answer[column] ?? '')).filter(Boolean)
    const read = numberReader(cells, decimalSignsOf([...cells, cell], '.')?.sign)
    const numbers = cells.flatMap((each) => read(each) ?? [])
    if (numbers.length === 0 && isNamed) continue
    if (numbers.length < FEW) return false
    if (isCount && Number(cell) === numbers.length) {
      telling++
      continue
    }
    const sum = numbers.reduce((all, number) => all + number, 0)
    const decimals = decimalsOf(cell)
    // A workbook counts with points where people typed commas.
    const figures = [read(cell) ?? Number.NaN, Number(cell)]
    const isIt = (figure: number) =>
      figures.some(
        (each) => Math.abs(figure - each) <= 0.5001 / 10 ** Math.min(decimals, MOST_DECIMALS),
      )
    const most = Math.max(...numbers)
    const isSum = isIt(sum) && sum > most
    if (!isSum && !isIt(sum / numbers.length)) return false
    const isFiner = cells.every((each) => decimalsOf(each) < decimals)
    const isOwn = isFiner || (/\d[.,]\d\d|\d{4}/.test(cell) && !cells.includes(cell))
    if (isSum ? sum > 2 * most : isOwn) telling++
  }
  if (telling > (isNamed ? 0 : 1)) return true
  const hasFigures = isNamed ? filledIn(row).length > 1 : telling > 0
  return hasFigures && (isBelowOthers || standsAlone(row, answers))
}

/** Whether it says nothing but its figures and their name, where respondents say more. */
function standsAlone(row: readonly string[], answers: Rows): boolean {
  const filled = answers.reduce((sum, answer) => sum + filledIn(answer).length, 0) / answers.length
  const given = new Set(answers.flat().map(norm))
  return (
    filledIn(row).length < filled - 1 &&
    row.every((cell) => !cell || isNumber(cell) || !given.has(norm(cell)))
  )
}

const decimalsOf = (cell: string): number => /[.,](\d+)$/.exec(cell)?.[1]?.length ?? 0
