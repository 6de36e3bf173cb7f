/** A top item of a list with its number, from the start of its line. */
const NUMBERED = /^\s?(\d{1,9})(?=[.)][ \t])/
const PLUS = /^\s?(?=\+[ \t])/
const BULLET = /^\s?[-*][ \t]/
const WITHIN = /^(?:\s{2}|\t)\s*\S/
const FENCE = /^\s{0,3}(```|~~~)/

/** Lines that count on from each other. */
interface List {
  first: number
  lines: number[]
  /** It stands right below a paragraph's line. */
  isInText: boolean
  /** Only blank lines part it from the list before. */
  isBehindList: boolean
}

/**
 * Who reads a Document sees its lists counted from 1, each unbroken one anew, whatever its numbers say. A
 * diary's "3. Mai" would be the 1st, and so would every question of a form that has answers between them:
 * such a number is text, as is the plus of "+ saves time".
 */
export function withOwnNumbers(markdown: string): string {
  if (!/^\s?(?:\d+[.)]|\+)[ \t]/m.test(markdown)) return markdown
  const lines = markdown.split('\n')
  const lists = numberedLists(lines)
  let isListBefore = false
  for (const [at, list] of lists.entries()) {
    const isAlone = list.lines.length === 1
    isListBefore =
      list.first === 1 &&
      !(list.isBehindList && isListBefore) &&
      !(isAlone && (list.isInText || lists[at + 1]?.first === 2))
    if (!isListBefore) asText(list, lines)
  }
  return lines.map((line) => line.replace(PLUS, '$&\\')).join('\n')
}

function asText(list: List, lines: string[]): void {
  for (const line of list.lines) {
    const isApart = !lines[line - 1]?.trim() || (list.isInText && line === list.lines[0])
    lines[line] = (isApart ? '' : '\n') + lines[line]!.replace(NUMBERED, '$&\\')
  }
}

function numberedLists(lines: readonly string[]): List[] {
  const lists: List[] = []
  let open: List | undefined
  let fence = ''
  /** Whether the line above belongs to a paragraph. */
  let isInText = false
  for (const [at, line] of lines.entries()) {
    const mark = FENCE.exec(line)?.[1] ?? ''
    const number = Number(NUMBERED.exec(line)?.[1])
    if (fence || mark) {
      if (!fence) fence = mark
      else if (mark === fence) fence = ''
      open = undefined
      isInText = false
    } else if (number >= 0) {
      if (open && number === open.first + open.lines.length) open.lines.push(at)
      else {
        open = { first: number, lines: [at], isInText, isBehindList: open !== undefined }
        lists.push(open)
      }
      isInText = false
    } else if (!line.trim()) isInText = false
    else if (!WITHIN.test(line)) {
      open = undefined
      isInText = !BULLET.test(line) && !/^\s{0,3}[#|>]/.test(line)
    }
  }
  return lists
}
