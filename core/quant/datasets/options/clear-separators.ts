import type { Rows } from '../../../reading/tables/csv'
import { norm } from '../../model/answers'
import { listsIn } from './listed-options'
import { separatorOf, withInnerCommas } from './option-separator'

const CLEAR_SIGNS = [';', '|']
/** In place of a comma within an option: nothing that people type. */
const KEPT = '\ue000'
/** So often, nobody chooses two options only ever together. */
const MORE_THAN_CHANCE = 10

/**
 * Survey platforms join the options of one answer by commas, and leave those within an option as
 * they are: of `Email, Support, by phone or chat` two were chosen. A comma inside brackets separates
 * nothing. Puts another sign between such options, so that whoever parts them needs to know nothing of this.
 */
export function withClearSeparators(
  rows: Rows,
  headers: readonly string[],
  hasTightCommas: boolean,
): { rows: Rows; lists?: ReadonlySet<number> } {
  const columns = new Map<number, string[]>()
  const lists = new Set<number>()
  for (const column of headers.keys()) {
    const written = rows.map((row) => row[column]!)
    const ofLists = joined(listsIn(written, column, headers))
    if (ofLists) lists.add(column)
    const listed = ofLists ?? withClearSigns(written) ?? withoutWideCommas(written)
    if (listed) {
      columns.set(column, listed)
      continue
    }
    const commas = written.filter((cell) => cell.includes(','))
    const decimals = commas.filter((cell) => /\d,\d/.test(cell))
    // `3,50` beside `5,00 Euro, no more`
    if (commas.length === 0 || decimals.length > commas.length / 2) continue
    const cells = written.map((cell) => withInnerCommas(cell, KEPT))
    const sign = CLEAR_SIGNS.find((each) => !cells.some((cell) => cell.includes(each)))
    if (!sign) continue
    const kept = hasTightCommas || standTight(cells) ? blanksKept(cells) : pairsKept(cells)
    if (kept.some((cell) => cell.includes(KEPT)) && joinsOptions(kept))
      columns.set(
        column,
        kept.map((cell) => cell.replaceAll(',', sign).replaceAll(KEPT, ',')),
      )
  }
  if (columns.size === 0) return { rows }
  return {
    rows: rows.map((row, at) => row.map((cell, column) => columns.get(column)?.[at] ?? cell)),
    lists,
  }
}

const joinsOptions = (cells: readonly string[], sign = ','): boolean => {
  const answers = cells.filter(Boolean)
  return separatorOf(answers, new Set(answers.map(norm))) === sign
}

/** With a sign between them that none of them has. */
function joined(lists: ReturnType<typeof listsIn>): string[] | null {
  const sign = CLEAR_SIGNS.find((each) => !lists?.flat().some((option) => option.includes(each)))
  return lists && sign ? lists.map((list) => list.join(sign)) : null
}

/**
 * Some forms write each option on a line of its own, with a bullet or without; others part them by `;#` or `┋`. By
 * hand, people write `Bike + train`.
 */
const BETWEEN_OPTIONS = [/\s*(?:\n|<br ?\/?>)\s*(?:[•*–-] )?/g, /;#/g, /┋/g, / [+&＋＆] /g]
const AROUND_OPTIONS = /^(?:[•*–-] |;#)|;#$/g
/** Most columns have none of these. */
const ANY_BETWEEN = /[\n┋]|<br|;#| [+&＋＆] /

/** Null where nothing of the kind parts options, as lines of a text. */
function withClearSigns(cells: readonly string[]): string[] | null {
  if (!cells.some((cell) => ANY_BETWEEN.test(cell))) return null
  const sign = CLEAR_SIGNS.find((each) => !cells.some((cell) => cell.includes(each)))
  // Only texts have paragraphs.
  if (!sign || cells.some((cell) => /\n\s*\n/.test(cell))) return null
  for (const between of BETWEEN_OPTIONS) {
    const joined = cells.map((cell) => cell.replace(AROUND_OPTIONS, '').replace(between, sign))
    // People may have typed them so, as they do texts: then a blank stands behind a sign.
    const typed = joined.map((cell) => cell.replaceAll(sign, `${sign} `))
    if (joined.some((cell, at) => cell !== cells[at]) && joinsOptions(typed, sign)) return joined
  }
  return null
}

/** `メール、電話`, `التحويل، الفواتير`; by hand, people write `茶；咖啡` and `りんご・ぶどう`, too. */
const WIDE_SIGNS = [/[、،，]\s*/g, /[；؛]\s*/g, /・/g]

/** Null where no such sign parts options, as where some answers are sentences. */
function withoutWideCommas(cells: readonly string[]): string[] | null {
  if (!cells.some((cell) => /[、،，；؛・]/.test(cell)) || cells.some((cell) => /[,;。]/.test(cell)))
    return null
  for (const sign of WIDE_SIGNS) {
    const usual = cells.map((cell) => cell.replace(sign, ','))
    if (usual.some((cell, at) => cell !== cells[at]) && joinsOptions(usual))
      return usual.map((cell) => cell.replaceAll(',', ';'))
  }
  return null
}

const TIGHT_COMMA = /,(?=\S)/

/**
 * Whether options stand apart by a comma alone though nothing in the file says so: some do, and what
 * stands beside a comma with a blank is nowhere an option by itself.
 */
function standTight(cells: readonly string[]): boolean {
  if (!cells.some((cell) => TIGHT_COMMA.test(cell))) return false
  const options = new Set(cells.flatMap((cell) => cell.split(TIGHT_COMMA)))
  return [...options].every((option) => {
    const parts = option.split(', ')
    return parts.length === 1 || !parts.some((part) => options.has(part))
  })
}

/** Where options stand apart by a comma alone, one before a blank belongs to a text. */
const blanksKept = (cells: readonly string[]): string[] =>
  cells.map((cell) => cell.replaceAll(', ', `${KEPT} `))

/** Where a blank follows every comma, parts that only ever stand together are one option. */
function pairsKept(cells: readonly string[]): string[] {
  const counts = new Map<string, number>()
  const add = (text: string) => counts.set(text, (counts.get(text) ?? 0) + 1)
  const pairs = new Set<string>()
  for (const cell of cells) {
    const parts = cell.split(', ')
    for (const [at, part] of parts.entries()) {
      add(part)
      if (at === 0) continue
      const pair = `${parts[at - 1]}, ${part}`
      add(pair)
      pairs.add(pair)
    }
  }
  const isOne = (pair: string) => {
    const [first, second] = pair.split(', ') as [string, string]
    const count = counts.get(pair)!
    // An option of its own begins like the others, though German texts go on in capitals too.
    const least = /^\p{Ll}/u.test(second) ? 2 : MORE_THAN_CHANCE
    return count >= least && count === counts.get(first) && count === counts.get(second)
  }
  const options = new Set([...pairs].filter(isOne))
  if (options.size === 0) return cells.map((cell) => cell.replaceAll(', ', ','))
  return cells.map((cell) =>
    cell
      .split(', ')
      .reduce((before, part, at, parts) =>
        options.has(`${parts[at - 1]}, ${part}`) ? `${before}${KEPT} ${part}` : `${before},${part}`,
      ),
  )
}
