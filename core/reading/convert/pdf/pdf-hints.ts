import { UNREADABLE } from './drawn/unreadable'
import { picturePages } from './pdf-pictures'
import type { PrintedLine } from './printed-lines'

/** As in "Pages 1–3, 5": `one` and `several` say what goes before. */
function pageList(pages: readonly number[], one: string, several: string): string {
  const runs: [first: number, last: number][] = []
  for (const page of pages.toSorted((a, b) => a - b)) {
    const run = runs.at(-1)
    if (run?.[1] === page - 1) run[1] = page
    else runs.push([page, page])
  }
  const list = runs.map(([first, last]) => (first === last ? first : `${first}–${last}`)).join(', ')
  return `${pages.length === 1 ? one : several} ${list}`
}

/** Says that there is more than a reader sees; empty where the pages without a text are just empty. */
export async function picturesHint(bytes: Uint8Array, empty: readonly number[]): Promise<string> {
  const pages = await picturePages(bytes, empty)
  if (pages.length === 0) return ''
  const list = pageList(pages, 'Page', 'Pages')
  return pages.length === 1
    ? `_${list} is a picture: its text isn't in here. Ask your agent to transcribe it._`
    : `_${list} are pictures: their text isn't in here. Ask your agent to transcribe it._`
}

/** Says where letters can't be read, or may be others: `seen` are the pages of which they were told by their looks. */
export function lettersHint(lines: readonly PrintedLine[], seen: readonly number[]): string {
  const unread = new Set(
    lines.filter(({ text }) => text.includes(UNREADABLE)).map(({ page }) => page + 1),
  )
  if (unread.size > 0)
    return `_${pageList([...unread], 'Page', 'Pages')} ${unread.size === 1 ? 'has' : 'have'} letters that can't be read: each is a ${UNREADABLE} here. Ask your agent to transcribe them._`
  if (seen.length === 0) return ''
  const list = pageList(seen, 'page', 'pages')
  return `_The fonts of ${list} don't say which letters they draw. They were told by their shape, and a few may be wrong._`
}
