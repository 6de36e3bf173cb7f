import { BULLET } from '../../../core/records/model/bracket-tokens'
import type { SummaryRecord } from '../../../core/records/model/summary-records'

/** What a summary written by hand begins with: a bullet under each research question. */
export const template = ({ questions }: Pick<SummaryRecord, 'questions'>): string =>
  (questions.length > 0 ? questions.map(({ text }) => text) : ['Summary'])
    .map((heading) => `## ${heading}\n\n- `)
    .join('\n\n')

const EMPTY_BULLET = /^[ \t]*[-*+][ \t]*$/
const PLAIN = /^[ \t]*[^\s\-*+#>|]/

/**
 * Without the bullets that nobody filled in: words written below one later would run on in its
 * line. Right under a text a dash makes that a heading, and stays.
 */
export function withoutEmptyBullets(text: string): string {
  const lines = text.split('\n')
  const drops = (at: number) =>
    EMPTY_BULLET.test(lines[at] ?? '?') && !PLAIN.test(lines[at - 1] ?? '')
  const isBlank = (at: number) => !lines[at]?.trim()
  return lines
    .filter((_, at) => !drops(at) && !(isBlank(at) && drops(at - 1) && isBlank(at - 2)))
    .join('\n')
}

export interface Insertion {
  at: number
  text: string
}

/** Cites a Note where the caret is. */
export const citation = (text: string, caret: number, note: string): Insertion => ({
  at: caret,
  text: `${caret === 0 || /\s/.test(text[caret - 1]!) ? '' : ' '}[[${note}]]`,
})

/** Marks the caret's line with a general tag, which makes it a bullet if it is none. */
export function marker(text: string, caret: number, tag: string): Insertion {
  const start = text.slice(0, caret).lastIndexOf('\n') + 1
  const bullet = BULLET.exec(text.slice(start))?.[0]
  return { at: start + (bullet?.length ?? 0), text: `${bullet ? '' : '- '}[[${tag}]] ` }
}
