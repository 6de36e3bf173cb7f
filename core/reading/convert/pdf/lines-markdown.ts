/*
 * Turns the printed lines of a text into one Markdown string. The lines are first prepared, then
 * cut into blocks and put in order, and each block is written with its own marks, escapes and
 * indent. What is found out about joined lines, before dash lists and page ends are dealt with, is
 * shared by the steps that follow. Indents are kept by block object, so they hold only for the
 * very blocks they were made from.
 */
import { asParagraph, escapeMarkdown } from '../markdown-text'
import { withWordsAcrossPages } from './across-pages'
import { withDashLists } from './blocks/list-items'
import { isHeading, type PdfBlock } from './blocks/pdf-block'
import { pdfBlocks } from './blocks/pdf-blocks'
import { settingOf } from './blocks/text-setting'
import { textSize } from './column-edges'
import type { PrintedLine } from './printed-lines'
import { withCircles } from './told/circle-marks'
import { withEdgesBesideTables, withRowsAsLines } from './told/row-lines'
import { inToldOrder } from './told/told-order'
import { withoutRepeated, withToldTables } from './told/told-tables'
import { tornWords } from './told/torn-words'
import { withTrueParts } from './told/true-parts'
import { withUntoldBlocks } from './told/untold-blocks'
import { joinedLines } from './words/line-ends'
import { withUnspacedLines } from './words/unspaced-lines'
import { withPartedWords } from './words/whole-words'
import { wordsOfText } from './words/words-of-text'

/** A text's headings, paragraphs, lists and tables. `program` is what its file says of the one that set it. */
export function linesMarkdown(printed: readonly PrintedLine[], program: string): string {
  const words = wordsOfText(
    printed.map(({ text }) => text),
    program,
  )
  const bodySize = textSize(withRowsAsLines(printed))
  const withRoom = withUntoldBlocks(
    withEdgesBesideTables(withCircles(withTrueParts(printed, bodySize))),
    bodySize,
  )
  const areJoined = joinedLines(withRoom, program)
  const lines = withWordsAcrossPages(withDashLists(withRoom), words, bodySize, areJoined)
  const withWholeWords = tornWords(lines, program)
  const textsOf = (block: PdfBlock, isWhole: boolean): string[] => {
    const own = withWholeWords(withoutRepeated(block.lines))
    return withPartedWords(withUnspacedLines(own, areJoined, isWhole), words)
  }
  const blocks = inToldOrder(pdfBlocks(lines, settingOf(lines, bodySize, areJoined)), program)
  const indents = itemIndents(blocks)
  return withToldTables(blocks.map((block) => written(block, indents.get(block) ?? '', textsOf)))
    .map(({ text, bullet }, at, all) => {
      // Two bullets in a row stay one list; between other blocks Markdown needs an empty line.
      const gap = bullet && all[at - 1]?.bullet ? '\n' : '\n\n'
      return (at > 0 ? gap : '') + text
    })
    .join('')
}

function written(
  block: PdfBlock,
  indent: string,
  textsOf: (block: PdfBlock, isWhole: boolean) => string[],
) {
  const { marks, bullet } = block
  const { told } = block.lines[0]!
  // A line break would end a heading or a table's row, so their texts become one line.
  const isWhole = isHeading(block) || Boolean(told?.cell)
  const texts = textsOf(block, isWhole)
  const lines = (isWhole ? [texts.join(' ')] : texts).map((text, at) => {
    if (marks && at === 0) return marks + escapeMarkdown(text)
    const line = asParagraph(escapeMarkdown(text))
    return told && at > 0 ? withoutItem(line, texts) : line
  })
  // A dash that goes on with a sentence would begin a list there.
  const joined = lines.join('\n').replace(/(?<!:)\n- /g, ' -\n')
  const text = marks ? joined : joined.replace(/^- /, '\\- ')
  // Further lines of a bullet stand two blanks further in, as wide as its "- ", so they stay
  // within the item.
  return {
    text: bullet ? indent + text.replaceAll('\n', `\n${indent}  `) : indent + text,
    ...{ bullet, told, lines: block.lines },
  }
}

const NUMBER = /^\d{1,9}[.)] /

/** In a paragraph that the file tells of, "31. December" begins no item of a list, but "2." below "1." does. */
function withoutItem(line: string, texts: readonly string[]): string {
  if (!NUMBER.test(line)) return line
  // With "1. " among the texts, "2. " stays an item; without a "30. ", "31. December" becomes
  // "31\. December".
  const isNext = (text: string) =>
    NUMBER.test(text) && Number.parseInt(text, 10) + 1 === Number.parseInt(line, 10)
  return texts.some(isNext) ? line : line.replace(/[.)]/, '\\$&')
}

/** How far the items of lists within others stand further in: as far as the text of those that they belong to. */
function itemIndents(blocks: readonly PdfBlock[]): ReadonlyMap<PdfBlock, string> {
  // Outer items must come first: below "1. " at no indent, a bullet gets three blanks, and an item
  // within that bullet five.
  const indents = new Map<PdfBlock, string>()
  const texts = new Map<string, string>()
  for (const block of blocks) {
    const { told, text } = block.lines[0]!
    const [item, ...around] = told?.items ?? []
    if (item === undefined || texts.has(item)) continue
    const indent = texts.get(around[0] ?? '') ?? ''
    const label = block.bullet ? '- ' : (NUMBER.exec(text)?.[0] ?? '')
    // An item without a label gets no indent of its own, but hands on the one around it to those
    // within.
    if (label) indents.set(block, indent)
    texts.set(item, indent + ' '.repeat(label.length))
  }
  return indents
}
