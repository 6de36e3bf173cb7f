/*
 * Finds a name for a slide in its parts: the first part that yields any words gives it, and the
 * slide's number stands in if none does. Markdown is parsed, so the name carries no markup.
 */
import { clip, plural } from '../../../base/text'
import {
  blockRuns,
  type MarkdownBlock,
  parseMarkdown,
} from '../../../records/model/markdown-blocks'
import { clipLabel, quoteWho } from '../../model/part-texts'
import type { ReportPart } from '../../model/report-model'
import { textOfRuns } from './markdown-text'

/** What a slide without a heading is called where slides are listed or read aloud. */
export function slideName(parts: readonly ReportPart[], n: number): string {
  // A finding goes before all others, wherever it stands. It is then in the list twice, which does
  // no harm as only the first name counts.
  const finding = parts.find(({ kind }) => kind === 'finding')
  const names = (finding ? [finding, ...parts] : parts).map(nameOf)
  return clip(names.find(Boolean) ?? `Slide ${n}`, 100)
}

/**
 * A table is named by its header row: `Task, Share`.
 */
const firstWords = (block: MarkdownBlock): string =>
  block.kind === 'table' ? block.rows[0]!.map(textOfRuns).join(', ') : textOfRuns(blockRuns(block))

function nameOf(part: ReportPart): string {
  switch (part.kind) {
    case 'text':
    case 'action':
      // Blocks without words give an empty string and are skipped.
      return parseMarkdown(part.markdown).map(firstWords).find(Boolean) ?? ''
    case 'finding':
      return part.headline
    case 'output':
      return part.title
    case 'image':
      return part.caption
    case 'question':
      return part.text
    case 'questions':
      return plural(part.items.length, 'research question')
    case 'sample':
      return part.cards.map(({ label }) => label).join(', ')
    case 'quote':
      return `Quote of ${quoteWho(part)}`
    case 'clip':
      return [part.kicker, clipLabel(part.quote)].filter(Boolean).join(' · ')
  }
}
