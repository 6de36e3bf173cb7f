import { blockRuns, type MarkdownBlock } from '../../../core/records/model/markdown-blocks'
import type { Note, SourceAnchor } from '../../../core/records/model/records'

/** Whether a Note stands on a Document's passage. */
export const onSource = (note: Note): note is Note & { anchor: SourceAnchor } =>
  note.anchor.kind === 'source'

/** Where a block's own text begins and ends; undefined when it has none. */
export function runRange(block: MarkdownBlock): { start: number; end: number } | undefined {
  const runs = blockRuns(block)
  const [first] = runs
  const last = runs.at(-1)
  return first && last && { start: first.start, end: last.start + last.text.length }
}
