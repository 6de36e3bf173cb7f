import { withPlainDigits } from '../../../base/digits'
import type { Rows } from '../../../reading/tables/csv'
import { norm } from '../../model/answers'
import { missingCodesAmong } from '../../model/missing-answers'
import { decimalSignsOf } from '../numbers/decimal-signs'
import { withoutKnownUnit } from '../numbers/known-units'
import { isNumber, numberReader } from '../numbers/numbers'
import { withoutSharedUnits } from '../numbers/shared-units'
import { filledIn } from './survey-table'

/** Fewer answers may add up to another one by chance. */
const ENOUGH = 8
/** So few do where a word says what is counted, or where most left a question out. */
export const FEWEST_SUMMED = 3
/** Programs round further ones in different ways. */
const MOST_DECIMALS = 9

/** What people write beside figures that they had a spreadsheet count. */
const SUMS_AND_MEANS = [
  'median[ae]?n?|médiane?|медиана|медіана|中央値|中位数|중앙값',
  '(?:grand |sub)?total\\p{L}*|sum(?:me|a|ma)?|mean|average|avg|ø|⌀|σ|∑',
  'gesamt|insgesamt|mittelwert|durchschnitt|schnitt|somme|moyenne|soma|media|média|medie|promedio',
  'totaal|som|gemiddelde?|medel(?:värde)?|gennemsnit|gjennomsnitt|snitt|i alt|yhteensä|summa|keskiarvo|ka',
  'średnia|razem|łącznie|průměr|celkem|součet|priemer|spolu|súčet|összesen|összeg|átlag|ortalama|toplam',
  'среднее(?: значение)?|итого|всего|сумма|середнє|разом|сума|μέσος όρος|μ\\.ο|σύνολο|άθροισμα',
  '合計|総計|計|平均[値值]?|合计|总计|总和|均值|합계|총계|총합|평균|المجموع|المتوسط|trung bình|tổng(?: cộng)?',
  'prosjek|prosek|просек|укупно|ukupno|средно|общо|povprečje|skupaj|vidurkis|iš viso|vidēj(?:i|ais)|kopā|keskmine|kokku|mitjana|rata-rata|jumlah|purata',
  'ממוצע|סה["״”]?כ|میانگین|مجموع|معدل|औसत|कुल|योग|গড়|মোট|ค่าเฉลี่ย|เฉลี่ย|รวม|mw',
].join('|')
const SUM_OR_MEAN = new RegExp(`^(?:${SUMS_AND_MEANS})[^\\p{L}\\d]*$`, 'iu')
/** `Ø 3,4`, `Mean: 3.4` below each column */
const NAMED_FIGURE = new RegExp(`^(?:${SUMS_AND_MEANS})[ :=]+(?=-?\\d[\\d.,]*$)`, 'iu')
/** How many answered: mostly the row above the sums. */
const COUNT =
  /^(?:n|count|anzahl|nombre|n[úu]mero|cuenta|contagem|conteggio|aantal|antal|antall|liczba|počet|lukumäärä|darab|număr|sayı|πλήθος|количество|кількість|件数|计数|개수|العدد)[^\p{L}\d]*$/iu
/** Further rows below the sums: alone, "Max" may be a respondent. */
const FURTHER = /^(?:median[ae]?|mediane|min\p{L}*|max\p{L}*|st(?:d|andard).*|sd)\W*$/iu
/** What a formula gives below words, when it was dragged over all columns. */
const NO_FIGURE = /^#[\p{Lu}\d/]+[!?]$/u

/** What a row calls its figures; `other` where it has other words, which mostly somebody answered with. */
function callsThem(words: readonly string[]): 'nothing' | 'count' | 'sumOrMean' | 'other' {
  const [word, ...others] = words
  if (word === undefined) return 'nothing'
  if (others.length > 0) return 'other'
  return COUNT.test(word) ? 'count' : SUM_OR_MEAN.test(word) ? 'sumOrMean' : 'other'
}

/**
 * Whether every number of the row is the sum or the mean of those above it, and some are nobody's
 * answer: "Average" may have been chosen beside a 3, and "Total" sells petrol. Where two are, it
 * doesn't matter what the row calls them.
 */
export function areSums(written: readonly string[], answers: Rows, isBelowOthers = false): boolean {
  const row = written.map((cell) => cell.replace(NAMED_FIGURE, ''))
  const words = filledIn(row).filter((cell) => !isNumber(cell) && !NO_FIGURE.test(cell))
  const called = row.some((cell, at) => cell !== written[at]) ? 'sumOrMean' : callsThem(words)
  const isNamed = called === 'count' || called === 'sumOrMean'
  if (answers.length < ENOUGH && !isNamed) return false
  let telling = isNamed && row.some((cell) => NO_FIGURE.test(cell)) ? 1 : 0
  let others = 0
  for (const [column, cell] of row.entries()) {
    if (!cell || words.includes(cell) || NO_FIGURE.test(cell)) continue
    const above = answers.flatMap((answer) => answer[column] || [])
    const figure = figureBelow(above, cell, called)
    if (figure === 'other' || (figure === 'belowWords' && !isNamed)) others++
    if (figure === 'telling') telling++
  }
  // Whoever counts by hand leaves out an answer here and there.
  if (isNamed ? telling > 0 && telling >= others : telling > 1 && telling > 2 * others) return true
  if (others > 0 || called === 'other') return false
  const hasFigures = isNamed ? filledIn(row).length > 1 : telling > 0
  return hasFigures && (isBelowOthers || standsAlone(row, answers))
}

/** Whether nothing but `Average` stands in a row, above the figures. */
export const isNameOfSums = (row: readonly string[]): boolean =>
  filledIn(row).length === 1 && ['count', 'sumOrMean'].includes(callsThem(filledIn(row)))

/** Whether it begins with `Max` or the like, and has figures behind it. */
export const isNameOfFurther = (row: readonly string[]): boolean => {
  const [name = '', ...figures] = filledIn(row)
  return FURTHER.test(name) && figures.length > 0 && figures.every(isNumber)
}

/** Whether a row below sums goes on with them, as `Max`. */
export const isFurtherFigure = (row: readonly string[], answers: Rows): boolean =>
  FURTHER.test(filledIn(row)[0] ?? '') || areSums(row, answers, true)

/**
 * What a number is to those above it. As their sum or mean it is `telling` where hardly anybody would
 * have answered with it, else `possible`.
 */
function figureBelow(
  above: readonly string[],
  written: string,
  called: ReturnType<typeof callsThem>,
): 'telling' | 'possible' | 'other' | 'belowWords' {
  const cell = withoutKnownUnit(written)
  const cells = withoutSharedUnits(above.map(withPlainDigits)).map(withoutKnownUnit).filter(Boolean)
  const read = numberReader(cells, decimalSignsOf([...cells, cell], '.')?.sign)
  const codes = missingCodesAmong(cells)
  const withCodes = cells.flatMap((each) => read(each) ?? [])
  const numbers = cells.flatMap((each) => (codes.has(each) ? [] : (read(each) ?? [])))
  // The sum of ticks is how many there are.
  const isCounted = called === 'count' || (called === 'sumOrMean' && numbers.length === 0)
  if (isCounted && Number(cell) === (numbers.length || above.length))
    return above.length < FEWEST_SUMMED ? 'possible' : 'telling'
  if (numbers.length === 0) return 'belowWords'
  if (numbers.length < FEWEST_SUMMED) return 'other'

  const decimals = decimalsOf(cell)
  // A workbook counts with points where people typed commas.
  const figures = [read(cell) ?? Number.NaN, Number(cell)]
  const mostApart = 0.5001 / 10 ** Math.min(decimals, MOST_DECIMALS)
  const isIt = (result: number) => figures.some((each) => Math.abs(result - each) <= mostApart)
  const sum = sumOf(numbers)
  const most = Math.max(...numbers)
  if (isIt(sum) && sum > most) return sum > 2 * most ? 'telling' : 'possible'
  const isMedian = called === 'sumOrMean' && isIt(medianOf(numbers))
  // A spreadsheet takes -99 for a number.
  const isMean = isIt(sum / numbers.length) || isIt(sumOf(withCodes) / withCodes.length)
  const isFiner = cells.every((each) => decimalsOf(each) < decimals)
  // Whoever calls it a mean may have left out some.
  if (!isMean && !isMedian)
    return called === 'sumOrMean' && isFiner && decimals > 1 ? 'telling' : 'other'
  const isOwn = isFiner || (/\d[.,]\d\d|\d{4}/.test(cell) && !cells.includes(cell))
  return isOwn ? 'telling' : 'possible'
}

const sumOf = (numbers: readonly number[]): number => numbers.reduce((all, each) => all + each, 0)

function medianOf(numbers: readonly number[]): number {
  const sorted = [...numbers].sort((a, b) => a - b)
  const [low, high] = [(sorted.length - 1) >> 1, sorted.length >> 1]
  return (sorted[low]! + sorted[high]!) / 2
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
