import { haveOneOrder } from './option-separator'
import { countsOf } from './remarks'

/** What several options of one answer are made of: one list for each row. */
type Lists = readonly (readonly string[])[]

/** `["Email","By phone"]`, `['Email', 'By phone']`, `{Email,"By phone"}`: as databases and programs write lists. */
const LIST = /^(?:\[\s*(?:(?:"|'|\d).*["'\d]\s*)?\]|\{(?!\s*"[^"]*"\s*:).*\})$/s
const QUOTED = /"((?:[^"\\]|\\.)*)"|'((?:[^'\\]|\\.)*)'(?=\s*(?:,|$))|([^\s,"'][^,]*)/g

const elementsOf = (cell: string): string[] =>
  [...cell.slice(1, -1).matchAll(QUOTED)].map(([, double, single, bare]) =>
    (double ?? single ?? bare ?? '').replace(/\\(["'\\/])/g, '$1').trim(),
  )

function inBrackets(cells: readonly string[]): Lists | null {
  // "{name}" alone may be left of a template.
  return cells.every((cell) => !cell || LIST.test(cell)) && cells.some((cell) => /^\[|,/.test(cell))
    ? cells.map(elementsOf)
    : null
}

/** `1 3 5`: the options by their numbers, from low to high. */
function byNumber(cells: readonly string[]): Lists | null {
  // Most columns are told by their first answers, and there may be millions.
  if (!cells.every((cell) => /^[\d ]*$/.test(cell)) || !cells.some((cell) => cell.includes(' ')))
    return null
  const lists = cells.map((cell) => cell.split(' ').filter(Boolean))
  const areOptions = lists.every((list) =>
    list.every(
      (one, at) => /^[1-9]\d?$/.test(one) && (at === 0 || Number(one) > Number(list[at - 1])),
    ),
  )
  const joined = lists.filter(({ length }) => length > 1).length
  return areOptions && joined > Math.max(1, cells.filter(Boolean).length / 5) ? lists : null
}

/** `email in_person`, where further columns are called `channels/email` and `channels/in_person`. */
function byColumns(cells: readonly string[], options: readonly string[]): Lists | null {
  if (options.length < 2) return null
  const longestFirst = [...options].sort((a, b) => b.length - a.length)
  const lists: string[][] = []
  for (const cell of cells) {
    const list: string[] = []
    for (let rest = cell; rest; ) {
      const option = longestFirst.find((each) => `${rest} `.startsWith(`${each} `))
      if (!option) return null
      list.push(option)
      rest = rest.slice(option.length + 1)
    }
    lists.push(list)
  }
  return lists.some(({ length }) => length > 1) ? lists : null
}

/** `phone mobile_app`: no blank stands within an option, and most are chosen alone, too. */
const NAMES = /^[\p{L}\p{M}\d_-]+(?: [\p{L}\p{M}\d_-]+)*$/u
const MOST_NAMES = 30
const MOSTLY = 0.8

/** Null where that is no list: the words of a text come once, and none stands alone. */
function byName(cells: readonly string[]): Lists | null {
  if (!cells.every((cell) => !cell || NAMES.test(cell))) return null
  const lists = cells.map((cell) => cell.split(' ').filter(Boolean))
  const counts = countsOf(lists.flat())
  if (counts.size < 3 || counts.size > MOST_NAMES) return null
  const alone = new Set(lists.flatMap((list) => (list.length === 1 ? list : [])))
  const hasNames = cells.some((cell) => cell.includes('_'))
  const known = [...counts].filter(([name, n]) => n > 1 && (hasNames || alone.has(name))).length
  const joined = lists.filter(({ length }) => length > 1).length
  const areOptions = known >= MOSTLY * counts.size && joined > lists.length / 10
  return areOptions && haveOneOrder(lists) ? lists : null
}

/** The options that have columns of their own, right behind this one: its header, a slash or a dot, and theirs. */
function optionsBeside(column: number, headers: readonly string[]): string[] {
  const options: string[] = []
  const begin = headers[column]!
  for (let at = column + 1; begin && headers[at]?.startsWith(begin); at++) {
    const [, option] = /^[/.](.+)$/s.exec(headers[at]!.slice(begin.length)) ?? []
    if (!option) break
    options.push(option)
  }
  return options
}

/** What was chosen in each answer of a column whose form shows that they are lists; null for others. */
export const listsIn = (
  cells: readonly string[],
  column: number,
  headers: readonly string[],
): Lists | null =>
  inBrackets(cells) ??
  byNumber(cells) ??
  byColumns(cells, optionsBeside(column, headers)) ??
  byName(cells)
