import { asParagraph, escapeMarkdown } from '../markdown-text'
import { withWordsAcrossPages } from './across-pages'
import { isHeading, type PdfBlock } from './blocks/pdf-block'
import { pdfBlocks } from './blocks/pdf-blocks'
import { settingOf } from './blocks/text-setting'
import { textSize } from './column-edges'
import { joinedLines } from './line-ends'
import type { PrintedLine } from './printed-lines'
import { withEdgesBesideTables, withRowsAsLines } from './told/row-lines'
import { withoutRepeated, withToldTables } from './told/told-tables'
import { tornWords } from './told/torn-words'
import { withTrueParts } from './told/true-parts'
import { withUnspacedLines } from './unspaced-lines'
import { withWholeRows } from './whole-rows'
import { withPartedWords, wordsOfText } from './whole-words'

/** A text's headings, paragraphs, lists and tables. `program` is what its file says of the one that set it. */
export function linesMarkdown(printed: readonly PrintedLine[], program: string): string {
  const words = wordsOfText(
    printed.map(({ text }) => text),
    program,
  )
  const bodySize = textSize(withRowsAsLines(printed))
  const withRoom = withWholeRows(withEdgesBesideTables(withTrueParts(printed, bodySize)))
  const areJoined = joinedLines(withRoom)
  const lines = withWordsAcrossPages(withRoom, words, bodySize, areJoined)
  const withWholeWords = tornWords(lines)
  const textsOf = (block: PdfBlock, isWhole: boolean): string[] => {
    const own = withWholeWords(withoutRepeated(block.lines))
    return withPartedWords(withUnspacedLines(own, areJoined, isWhole), words)
  }
  const blocks = pdfBlocks(lines, settingOf(lines, bodySize, areJoined))
  return withToldTables(blocks.map((block) => written(block, textsOf)))
    .map(({ text, bullet }, at, all) => {
      const gap = bullet && all[at - 1]?.bullet ? '\n' : '\n\n'
      return (at > 0 ? gap : '') + text
    })
    .join('')
}

function written(block: PdfBlock, textsOf: (block: PdfBlock, isWhole: boolean) => string[]) {
  const { marks, bullet } = block
  const { told } = block.lines[0]!
  const isWhole = isHeading(block) || Boolean(told?.cell)
  const texts = textsOf(block, isWhole)
  const lines = (isWhole ? [texts.join(' ')] : texts).map((text, at) =>
    marks && at === 0 ? marks + escapeMarkdown(text) : asParagraph(escapeMarkdown(text)),
  )
  // A dash that goes on with a sentence would begin a list there.
  const joined = lines.join('\n').replace(/(?<!:)\n- /g, ' -\n')
  const text = marks ? joined : joined.replace(/^- /, '\\- ')
  const indent = '  '.repeat(Math.max(0, (told?.items.length ?? 0) - 1))
  return { text: bullet ? indent + text.replaceAll('\n', `\n${indent}  `) : text, bullet, told }
}
