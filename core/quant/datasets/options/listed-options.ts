import { countsOf } from '../numbers/answer-counts'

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

/** `1 3 5`, `1+3+5`: the options by their numbers, from low to high; in any order all have their rank. */
function byNumber(cells: readonly string[]): Lists | null {
  // Most columns are told by their first answers, and there may be millions.
  const areFigures = cells.every((cell) => /^(?!\+)[\d +/]*$/.test(cell))
  if (!areFigures || !cells.some((cell) => /[ +/]/.test(cell))) return null
  const lists = cells.map((cell) => cell.split(/[ +/]/).filter(Boolean))
  // `1/2`, `03/2018`, `24/8/3`
  const hasSlashes = cells.some((cell) => cell.includes('/'))
  if (hasSlashes && !lists.some(({ length }) => length > MOST_IN_DATE)) return null
  const rises = (list: readonly string[]) =>
    list.every((one, at) => at === 0 || Number(one) > Number(list[at - 1]))
  const areRanks = lists.every((list) => list.every((one) => Number(one) <= MOST_RANKS))
  const areOptions = lists.every(
    (list) =>
      list.every((one) => /^[1-9]\d?$/.test(one)) &&
      (rises(list) || (areRanks && new Set(list).size === list.length)),
  )
  const joined = lists.filter(({ length }) => length > 1)
  // `3 4` may be somebody's mark between the two.
  const apart = joined.filter((list) => Number(list.at(-1)) - Number(list[0]) > 1)
  const answered = cells.filter(Boolean).length
  const areSeveral = joined.length > answered / 5 || apart.length > answered / 20
  return areOptions && joined.length > 1 && areSeveral ? lists : null
}
const MOST_IN_DATE = 3
/** Two digits each may be those of a phone number. */
const MOST_RANKS = 15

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

/** `mobile_app`, `3`: an option's name where no blank stands within one */
const NAME = /^(?:[\p{Ll}\p{Lo}\p{M}\d]+(?:[_-][\p{Ll}\p{Lo}\p{M}\d]+)*)$/u
const MOST_NAMES = 30
/** So many in a hundred may add something in their own words. */
const MOST_OWN = 0.3

/** `phone mobile_app`, `3 5 by pigeon`; null for all else, as the words of a text. */
function byName(cells: readonly string[]): Lists | null {
  const filled = cells.filter(Boolean)
  const areNumbers = filled.every((cell) => /^[1-9]\d?(?: |$)/.test(cell))
  if (!areNumbers && !filled.some((cell) => cell.includes('_'))) return null
  const counts = countsOf(filled.flatMap((cell) => [...new Set(cell.split(' '))]))
  const alone = new Set(filled)
  const isOften = (word: string) => counts.get(word)! > Math.max(2, filled.length / 10)
  const isOption = (word: string) =>
    NAME.test(word) &&
    (areNumbers ? /^\d/.test(word) : word.includes('_') || alone.has(word) || isOften(word))
  const lists = cells.map((cell) => {
    const words = cell.split(' ').filter(Boolean)
    // Own words stand behind all options.
    const own = words.findLastIndex(isOption) + 1
    return own < words.length ? [...words.slice(0, own), words.slice(own).join(' ')] : words
  })
  const options = [...counts.keys()].filter(isOption)
  // `1 = Never` names one point.
  const joined = lists.filter((list) => list.filter(isOption).length > 1).length
  const ownWords = lists.filter((list) => list.some((one) => !isOption(one))).length
  const areOptions =
    options.length > 2 && options.length <= MOST_NAMES && ownWords <= MOST_OWN * filled.length
  return areOptions && joined > (areNumbers ? filled.length / 5 : 0) ? lists : null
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
