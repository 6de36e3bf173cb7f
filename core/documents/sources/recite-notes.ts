import { isMap, visit } from 'yaml'
import { openYaml } from '../../base/yaml'
import type { Workspace } from '../../kernel/model/workspace'
import { serially } from '../../kernel/serially'
import { joinFront, splitSummary } from '../../records/files/front-matter'
import { recordFilesBelow } from '../../records/files/record-files'

const NOTE_ID = /note-[0-9a-z]{10}/

/** What a Note is cited as, by what it was taken on. */
export type NoteCitation = 'transcript-note' | 'source-note'
const TYPE = /(?<![\w-])(["']?)(?:transcript|source)-note\1(?![\w-])/

/**
 * Findings and Insights go on citing Notes that moved from a Document to a
 * Session: only the type of that evidence changes.
 */
export async function reciteNotes(
  workspace: Workspace,
  folders: readonly string[],
  moved: ReadonlySet<string>,
): Promise<void> {
  if (moved.size === 0) return
  for (const folder of folders)
    for (const file of await recordFilesBelow(workspace, folder)) {
      if (!file.endsWith('.md')) continue
      await serially(workspace, async () => {
        const text = await workspace.readFile(file)
        const changed = recited(text, moved)
        if (changed !== text) await workspace.writeFile(file, changed, { over: text })
      })
    }
}

export function recited(
  text: string,
  moved: ReadonlySet<string>,
  type: NoteCitation = 'transcript-note',
): string {
  const { front } = splitSummary(text)
  if (front === null || ![...moved].some((id) => front.includes(id))) return text
  // Citations usually stand on one line each: the rest of the file stays as it is.
  const inPlace = front.replace(/\{[^{}\n]*\}/g, (citation) =>
    moved.has(NOTE_ID.exec(citation)?.[0] ?? '')
      ? citation.replace(TYPE, (old) => old.replace(/\w+-note/, type))
      : citation,
  )
  if (inPlace !== front) {
    const start = text.indexOf('\n') + 1
    return text.slice(0, start) + inPlace + text.slice(start + front.length)
  }
  const document = openYaml(front)
  let isChanged = false
  if (document)
    visit(document, {
      Map(_, evidence) {
        const isMoved = isMap(evidence) && moved.has(String(evidence.get('id')))
        if (!isMoved || !TYPE.test(String(evidence.get('type')))) return
        if (evidence.get('type') === type) return
        evidence.set('type', type)
        isChanged = true
      },
    })
  return document && isChanged ? joinFront(text, document) : text
}
