import { ANY_BOX, asks, hasLabel, isLettered, listText } from '../../reading/questionnaire-lines'
import { markdownTable } from '../../reading/tables/markdown-table'
import { isCounting, isPipeRow, LONGEST_ROW } from './answer-rows'
import { UNCOUNTED } from './questionnaire-numbers'

/** Statements to rate, as plain texts have them: one below the other, each with its numbers or boxes. */

const MARK = `(?:\\d+|${ANY_BOX})`
const MARKS = new RegExp(`(?:\\s+${MARK}){3,}\\s*$`)
const EACH_MARK = new RegExp(MARK, 'g')

interface RatedRow {
  text: string
  marks: string
}

function ratedRow(line: string): RatedRow | null {
  const found = line.length > LONGEST_ROW || isPipeRow(line) ? null : MARKS.exec(line)
  const text = line.slice(0, found?.index)
  const marks = found?.[0].match(EACH_MARK)?.map((mark) => mark.replace('( )', '○')) ?? []
  const isScale = marks.every((mark) => mark === marks[0]) || isCounting(marks.map(Number))
  return found && isScale && /\p{L}{2}|\p{Script=Han}|\p{Script=Hangul}/u.test(text)
    ? { text, marks: marks.join(' ') }
    : null
}

/** `Speed   1  2  3` above `Price   1  2  3`: each is a statement to rate, and none the name of a 1. */
export function withRowsAsked(written: readonly string[]): string[] {
  const lines = withTables(written)
  const rows = lines.map(ratedRow)
  const filled = lines.flatMap((line, at) => (line.trim() ? at : []))
  const places = new Map(filled.map((at, place) => [at, place]))
  let areBelowQuestion = false
  return lines.flatMap((line, at) => {
    const row = rows[at]
    const [before, next] = [-1, 1].map((by) => filled[places.get(at)! + by] ?? -1)
    const [above, below] = [rows[before!]?.marks, rows[next!]?.marks]
    if (!row || (above !== row.marks && below !== row.marks)) return [line]
    // "3. And the rooms?" may have rows that count from 1 anew.
    if (above !== row.marks)
      areBelowQuestion = asks(lines[before!] ?? '') && !/^\s*(?:[2-9]|\d\d)/.test(line)
    const isCounted = !areBelowQuestion && (hasLabel(row.text) || isLettered(row.text))
    const text = isCounted
      ? row.text.trim()
      : `${UNCOUNTED}${listText(row.text) ?? row.text.trim()}`
    return ['', text, '', row.marks, '']
  })
}

/** With tables of the rows that have names above their marks, as a table copied into a plain text has. */
function withTables(lines: readonly string[]): string[] {
  const whole: string[] = []
  for (let at = 0; at < lines.length; at++) {
    const names = /^\s|\t/.test(lines[at]!) ? lines[at]!.trim().split(/\s*\t\s*| {2,}/) : []
    // "Aspect" may stand above the statements.
    const corner = /^\s/.test(lines[at]!) ? '' : names.shift()
    const columns = names
    const marks = columns.length > 2 ? ratedRow(lines[at + 1] ?? '')?.marks : undefined
    const rows: string[][] = []
    while (marks?.split(' ').length === columns.length) {
      const row = ratedRow(lines[at + 1 + rows.length] ?? '')
      if (row?.marks !== marks) break
      rows.push([row.text.trim(), ...marks.split(' ')])
    }
    if (rows.length > 1)
      whole.push('', ...markdownTable([[corner ?? '', ...columns], ...rows]).split('\n'))
    else whole.push(lines[at]!)
    if (rows.length > 1) at += rows.length
  }
  return whole
}
