import { TOKEN } from '../../records/model/bracket-tokens'
import { citedIds } from '../file/line-forms'
import type { ParsedReport } from '../file/parse-report'
import { unwrap } from '../file/scan-report'

/** Every id that a report cites, each once, in order. */
export function citedInReport({ sections }: ParsedReport): string[] {
  const ids = new Set<string>()
  for (const part of sections.flatMap(({ parts }) => parts)) {
    const cited =
      part.kind === 'cite'
        ? [part.id]
        : part.kind === 'questions'
          ? part.ids
          : part.kind === 'image'
            ? []
            : idsIn(part.markdown)
    for (const id of cited) ids.add(id)
  }
  return [...ids]
}

const idsIn = (markdown: string): string[] =>
  [...unwrap(markdown).matchAll(TOKEN)].flatMap(([, raw]) => citedIds(raw!))
