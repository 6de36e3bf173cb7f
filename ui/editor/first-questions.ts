import type { Text } from '@codemirror/state'
import { BULLET_SIGNS } from '../../core/base/bullet-signs'
import { scan } from '../../core/documents/model/scan-questions'
import type { WordRange } from './whole-lines'

interface QuestionPlace extends WordRange {
  /** The item's, with the blanks around it. */
  mark: string
  /** What stands around the words then, in place of what stood there. */
  front: string
  behind: string
}

const SIGN = `(?:[*+${BULLET_SIGNS}]|\\d+[.)])`
const SIGNS = RegExp(`^(\\s*)((?:${SIGN}\\s+)*${SIGN}?\\s*)$`)
const LISTED = RegExp(`^${SIGN}\\s+(?=\\S)`)
const EXAMPLE = /^\s*<!--.*-->\s*$/
/** A heading, a quote, a table, code or a comment. */
const OTHER = /^[#>|`~<]/

/**
 * The mark of an item that nothing was written in, or null. Who types a dash of their own behind it means
 * one item, with that mark.
 */
export function emptyItem(line: string): string | null {
  const [, indent = '', signs = ''] = SIGNS.exec(line) ?? []
  const all = signs.trim().split(/\s+/)
  // Words may begin with such a sign.
  if (!signs || (all.length > 1 && /\S$/.test(signs))) return null
  const mark = all.findLast((sign) => /^(?:[-*+]|\d+[.)])$/.test(sign))
  return mark ? `${indent}${mark} ` : null
}

/**
 * Where words belong that somebody writes below "Research questions": behind the mark of an empty item,
 * wherever in its line the caret is. Until there is a first question, words in an empty line or in the
 * example are that question. Null where words stay where they are typed.
 */
export function questionPlace(
  doc: Text,
  { from, to }: WordRange,
  text: string | null,
): QuestionPlace | null {
  const [first, last] = [doc.lineAt(from), doc.lineAt(to)]
  const rest = doc.sliceString(first.from, from) + doc.sliceString(to, last.to)
  const isExample = first.number === last.number && EXAMPLE.test(first.text) && rest.trim() !== ''
  const mark = emptyItem(rest)
  const isWords = text === null || (text.trim() !== '' && !OTHER.test(text.trimStart()))
  if (!isWords || (mark === null && rest.trim() !== '' && !isExample)) return null

  const lines = doc.toString().split('\n')
  const at = first.number - 1
  lines.splice(at, last.number - at, isExample ? first.text : rest)
  /** The questions that there would be with one in this line. */
  const withOneAt = (line: number, mark: string) => scan(lines.with(line, `${mark}?`).join('\n'))
  if (mark !== null) {
    const isQuestion = withOneAt(at, mark).some(({ line }) => line === at)
    if (!isQuestion) return null
    // Its old words go, and what names the question stays.
    const isBehind = doc.sliceString(first.from, from) === mark
    return isBehind
      ? { from, to: last.to, mark, front: '', behind: '' }
      : { from: first.from, to: last.to, mark, front: mark, behind: '' }
  }
  const isFirst = (line: number, mark: string) => {
    const [question, other] = withOneAt(line, mark)
    return question?.line === line && !other
  }
  if (!isFirst(at, '- ')) return null
  const waiting = lines.flatMap((line, index) => {
    const mark = emptyItem(line)
    return mark !== null && isFirst(index, mark) ? [{ index, mark }] : []
  })
  const item = waiting.find(({ index }) => index > at) ?? waiting.at(-1)
  if (!item && isExample)
    return { from: first.to, to: first.to, mark: '- ', front: '\n- ', behind: '' }
  if (!item) return { from: first.from, to: last.to, mark: '- ', front: '- ', behind: '' }

  const line = doc.line(item.index + 1 + (item.index > at ? last.number - first.number : 0))
  // What was selected goes, with its line.
  const isOver = from < to && !isExample
  const gone = isOver ? { from: first.from, to: Math.min(last.to + 1, doc.length) } : line
  return {
    from: Math.min(line.from, gone.from),
    to: Math.max(line.to, gone.to),
    mark: item.mark,
    front: (gone.from < line.from ? doc.sliceString(gone.to, line.from) : '') + item.mark,
    behind: gone.from > line.to ? doc.sliceString(line.to, gone.from) : '',
  }
}

/**
 * What is written behind an item's mark: each of its lines is an item, whatever sign it had. Indented ones
 * belong to the one above, and a heading begins something else.
 */
export function asItems(text: string, mark: string): string {
  const indent = /^\s*/.exec(text)![0].split('\n').at(-1)!
  const lines = text.trimStart().split('\n')
  const end = lines.findIndex((line) => OTHER.test(line))
  let number = 0
  return lines
    .map((line, index) => {
      const text = line.startsWith(indent) ? line.slice(indent.length) : line
      if ((end >= 0 && index >= end) || /^(?:\s|$)/.test(text)) return text
      const next = mark.replace(/\d+/, (first) => `${Number(first) + number}`)
      number++
      return (index > 0 ? next : '') + text.replace(LISTED, '')
    })
    .join('\n')
    .replace(/\n+$/, '')
}
