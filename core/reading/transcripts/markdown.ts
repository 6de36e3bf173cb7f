import { readYamlWithLines } from '../../base/yaml'
import { mayDictate } from './forms/names-above'
import { EMPTY_CELL, TABLE_HEADER } from './forms/tabbed-lines'
import { MARKS } from './lines/marks'
import { takingTurns } from './lines/named-line'
import { speakerAbove } from './lines/timed-line'
import { writtenLines } from './subtitles/cues'

/** Markdown as plain lines, for the text reader. */
export function markdownText(markdown: string): string {
  const lines = writtenLines(withoutFrontMatter(markdown)).map((line) =>
    line.replace(MARKED_TIME, '$1$2$3'),
  )
  const headings = lines.flatMap((line) => HEADING.exec(line)?.[1] ?? [])
  const again = takingTurns(headings)
  // Somebody dictates, and nobody else has a heading.
  const isAlone = (name: string) =>
    mayDictate(name, headings.filter((each) => each === name).length)
  const alone = again.size === 1 ? [...again].find(isAlone) : undefined
  return lines
    .map((line, index) => {
      if (TABLE_ROW.test(line) && TABLE_RULE.test(lines[index + 1] ?? ''))
        return `${TABLE_HEADER}${cellsOf(line)}`
      const heading = HEADING.exec(line)?.[1] ?? ''
      if (heading && heading === alone) return plainLine(heading)
      return heading && again.size > 1 && !speakerAbove(plainLine(heading))
        ? `${MARKS.heading}${plainLine(heading)}${MARKS.heading}`
        : plainLine(line.replace(BOLD, `$1${MARKS.bold}$3${MARKS.bold}`))
    })
    .join('\n')
}

/** `00:12` as code, or with a link to that moment */
const MARKED_TIME = /(?:`|(\[))(\d{1,2}(?::\d\d){1,2})(?:`|(\])\([^()\s]*\))/g

const HEADING = /^\s*#{1,6}\s+(.*)$/
/** Or italic. Where a paragraph begins, and behind its time. */
const BOLD = /^((?:[^\p{L}#*_|]|[*+]\s)*)(\*\*|__|[*_](?=[^\s*_]))(.+?)\2/u

/**
 * Its keys would read as speakers. The lines stay, so that messages name the right one. Between two
 * rules people speak again, as no key does.
 */
const withoutFrontMatter = (markdown: string): string =>
  markdown.replace(/^---[ \t]*(\r\n|\r|\n)([\s\S]*?)\1---[ \t]*(?=\1|$)/, (front, _, yaml) =>
    readYamlWithLines(yaml).problems.length > 0 ? front : front.replace(/[^\r\n]/g, ''),
  )

const TABLE_ROW = /^\s*\|.*\|\s*$/
/** Below a table's header */
const TABLE_RULE = /^\s*\|[\s|:-]*-[\s|:-]*\|\s*$/

/** A table's row with tabs between its cells; the line below its header says nothing. */
const cellsOf = (row: string): string =>
  /^[\s|:-]*$/.test(row)
    ? ''
    : row
        .trim()
        .slice(1, -1)
        .split(/(?<!\\)\|/)
        .map((cell) => plainLine(cell.trim().replace(/\\\|/g, '|')) || EMPTY_CELL)
        .join('\t')

/** Between two parts of a page. */
const RULE = /^\s*([-*_])(?:\s*\1){2,}\s*$/

function plainLine(line: string): string {
  if (RULE.test(line)) return ''
  if (TABLE_ROW.test(line)) return cellsOf(line)
  const heading = HEADING.exec(line)?.[1]
  if (heading !== undefined) return speakerAbove(plainLine(heading)) ? plainLine(heading) : ''
  return line
    .replace(/^\s*(?:>\s?|[-*+]\s+)/, '')
    .replace(/\*\*|__/g, '')
    .replace(/(^|\s)([*_])(\S[^*_]*)\2(?=\s|:|$)/g, '$1$3')
}
