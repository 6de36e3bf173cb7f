import { capitalise } from '../../base/text'
import { LIST_ITEM, listChunks } from '../model/list-chunks'
import type { ReportPart } from '../model/report-model'

/** A list under the research questions that has an item for each says why they were asked. */
export function withReasons(parts: readonly ReportPart[]): ReportPart[] {
  const shaped: ReportPart[] = []
  for (const part of parts) {
    const above = shaped.at(-1)
    const reasons = above?.kind === 'questions' && part.kind === 'text' && reasonsIn(part.markdown)
    if (reasons && reasons.length === above.items.length)
      shaped[shaped.length - 1] = {
        ...above,
        items: above.items.map((item, index) => ({ ...item, reason: reasons[index]! })),
      }
    else shaped.push(part)
  }
  return shaped
}

/** Null when there is anything beside the list, or a list inside it. */
function reasonsIn(markdown: string): string[] | null {
  const chunks = listChunks(markdown).filter(({ text }) => text.trim())
  const indents = new Set(chunks.map(({ text }) => text.search(/\S/) >> 1))
  return indents.size === 1 && chunks.every(({ item }) => item)
    ? chunks.map(({ text }) => reasonOf(text))
    : null
}

/** `**Why:**` before a reason says nothing that its place doesn't say. */
const LABEL = /^\s*(?:\*\*[^*_\n]+:\*\*|\*\*[^*_\n]+\*\*:|__[^*_\n]+:__|__[^*_\n]+__:)/

const reasonOf = (item: string): string =>
  capitalise(
    item
      .replace(LIST_ITEM, '')
      .replace(LABEL, '')
      .replace(/\s*\n\s*/g, ' ')
      .trim(),
  )
