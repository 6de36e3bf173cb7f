import type { Rows } from '../../reading/tables/csv'
import { isDate } from './dates'
import { decimalSignsOf, isNumber, numberReader } from './numbers'

/** Nobody works by hand on longer tables. */
const MOST_ROWS = 10_000
/** A title, a date and a remark. */
const MOST_ABOVE = 4
/** The sum, the mean and the like. */
const MOST_BELOW = 6
/** Fewer answers may add up to another one by chance. */
const ENOUGH = 8

/** What people write beside figures that they had a spreadsheet count. */
const SUM_OR_MEAN =
  /^(?:(?:grand |sub)?total\p{L}*|sum(?:me|a|ma)?|somme|soma|gesamt|insgesamt|mean|average|avg|ø|⌀|σ|∑|mittelwert|durchschnitt|schnitt|moyenne|media|média|promedio|gemiddelde?|totaal|medel(?:värde)?|gennemsnit|gjennomsnitt|średnia|suma|průměr|celkem|ortalama|toplam|среднее|итого|сумма|μέσος όρος|σύνολο|合計|平均)\W*$/iu
/** The same below those: alone, "Max" may be a respondent. */
const FURTHER =
  /^(?:median[ae]?|mediane|min\p{L}*|max\p{L}*|count|anzahl|n|st(?:d|andard).*|sd)\W*$/iu

const filledIn = (row: readonly string[]): string[] => row.filter(Boolean)

/** A table without the title above it and the sums below, which people add in a spreadsheet. */
export const withoutAsides = (rows: Rows): Rows => withoutSums(withoutTitle(rows))

/** Titles stand alone in their rows, and the headers below them are words. */
function withoutTitle(rows: Rows): Rows {
  const first = rows.findIndex((row) => filledIn(row).length > 1)
  const headers = filledIn(rows[first] ?? [])
  const isHeaders =
    headers.length > 2 &&
    new Set(headers).size > headers.length / 2 &&
    !headers.some((cell) => isNumber(cell) || isDate(cell))
  return first > 0 && first <= MOST_ABOVE && isHeaders ? rows.slice(first) : rows
}

function withoutSums(rows: Rows): Rows {
  if (rows.length > MOST_ROWS) return rows
  for (let at = Math.max(ENOUGH + 1, rows.length - MOST_BELOW); at < rows.length; at++) {
    const answers = rows.slice(1, at)
    const [sums = [], ...others] = rows.slice(at)
    const isAside = (row: string[]) => FURTHER.test(filledIn(row)[0] ?? '') || areSums(row, answers)
    if (areSums(sums, answers) && others.every(isAside)) return rows.slice(0, at)
  }
  return rows
}

/** Whether every number of the row is the sum or the mean of those above it. */
function areSums(row: readonly string[], answers: Rows): boolean {
  const words = filledIn(row).filter((cell) => !isNumber(cell))
  const isNamed = words.length === 1 && SUM_OR_MEAN.test(words[0]!)
  if (words.length > 0 && !isNamed) return false
  let counted = 0
  for (const [column, cell] of row.entries()) {
    if (!cell || words.includes(cell)) continue
    const cells = answers.map((answer) => answer[column] ?? '').filter(Boolean)
    const read = numberReader(cells, decimalSignsOf([...cells, cell], '.')?.sign)
    const numbers = cells.flatMap((each) => read(each) ?? [])
    const sum = numbers.reduce((all, number) => all + number, 0)
    const decimals = /[.,](\d+)$/.exec(cell)?.[1]?.length ?? 0
    const isIt = (figure: number) =>
      Math.abs(figure - (read(cell) ?? Number.NaN)) <= 0.5001 / 10 ** decimals
    // Somebody may have given a whole number that is the mean, too.
    const isMean = isIt(sum / numbers.length) && (isNamed || decimals > 0)
    if (numbers.length < ENOUGH || !(isMean || (isIt(sum) && sum > Math.max(...numbers))))
      return false
    counted++
  }
  return counted > (isNamed ? 0 : 1)
}
