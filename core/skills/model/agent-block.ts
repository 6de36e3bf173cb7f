import { linesFor } from '../../base/text'

/** What all agents read first. The researcher may write in it, outside the app's block. */
export const AGENTS_FILE = 'AGENTS.md'

export const START_MARKER =
  '<!-- quillmoor:start (kept up to date by the app; add your own text outside this block) -->'
export const END_MARKER = '<!-- quillmoor:end -->'

/** The text in three: before the block, the block, and after it. Null without both markers. */
function partsOf(text: string): [before: string, block: string, after: string] | null {
  const start = text.indexOf(START_MARKER)
  const end = text.indexOf(END_MARKER, start)
  if (start < 0 || end < 0) return null
  const after = text.slice(end + END_MARKER.length).replace(/^\r?\n/, '')
  return [text.slice(0, start), text.slice(start, text.length - after.length), after]
}

export const blockIn = (text: string): string | null => partsOf(text)?.[1] ?? null

/** Puts a block in the place of the one that is there; null where there is none. */
export function withBlock(text: string, block: string): string | null {
  const parts = partsOf(text)
  return parts && parts[0] + linesFor(text, block) + parts[2]
}
