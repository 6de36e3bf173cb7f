/*
 * Counts words for the parts of a report. partWords turns a part into one string by its kind,
 * wordCount counts that string, and partsWords adds up the counts.
 */
import type { ReportPart } from './report-model'

/** Languages written without spaces; two of their letters are about a word. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/gu

/**
 * An empty run adds 0 and any other at least 1. “用户测试 ok” gives round(4 / 2) = 2 for the first run
 * and 1 for the second, so 3; Latin letters in a mixed run add nothing.
 */
export const wordCount = (text: string): number =>
  text
    .split(/\s+/)
    .reduce(
      (words, run) =>
        words + (run ? Math.max(1, Math.round((run.match(UNSPACED)?.length ?? 0) / 2)) : 0),
      0,
    )

/** The words that a part shows, as one text. */
export function partWords(part: ReportPart): string {
  switch (part.kind) {
    case 'text':
      return part.markdown
    case 'action':
      return `What to do ${part.markdown}`
    case 'image':
      return part.caption
    case 'question':
      return part.text
    case 'questions':
      return part.items.map(({ text, reason = '' }) => `${text} ${reason}`).join(' ')
    case 'quote':
      // With a translation both versions count; without one, the quote, or the text when the quote
      // is empty.
      return part.translation ? `${part.translation} ${part.quote}` : part.quote || part.text
    case 'finding':
      return part.repeats ? '' : part.headline
    case 'clip':
      return part.quote.translation || part.quote.quote || part.quote.text
    case 'sample':
      return part.cards
        .map(({ label, facts, markdown }) => [label, ...facts, markdown].join(' '))
        .join(' ')
    case 'output':
      // Only the cells of the rows count, not the table's column names.
      return [part.title, part.caption ?? '', ...(part.table?.rows.flat() ?? [])].join(' ')
  }
}

export const partsWords = (parts: readonly ReportPart[]): number =>
  parts.reduce((words, part) => words + wordCount(partWords(part)), 0)
