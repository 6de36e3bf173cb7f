import { escapeHtml } from '../../base/character-references'
import type { InlineRun } from '../../records/model/inline-runs'
import { type MarkdownBlock, parseMarkdown } from '../../records/model/markdown-blocks'
import { ListHtml } from './list-html'

/** Moves a text's headings so that its highest stands one level below `under`. */
function levelBelow(blocks: readonly MarkdownBlock[], under: number): (level: number) => number {
  const top = blocks.reduce(
    (least, block) => (block.kind === 'heading' ? Math.min(least, block.level) : least),
    6,
  )
  return (level) => Math.min(6, under + 1 + level - top)
}

/** Markdown to stand under a heading of that level. */
export function nestHeadings(markdown: string, under: number): string {
  const blocks = parseMarkdown(markdown)
  const levelOf = levelBelow(blocks, under)
  let nested = ''
  let copied = 0
  for (const block of blocks) {
    if (block.kind !== 'heading') continue
    nested += markdown.slice(copied, block.start) + '#'.repeat(levelOf(block.level))
    copied = block.start + block.level
  }
  return nested + markdown.slice(copied)
}

/** Web and mail addresses, and a report's own sections. Nothing that would run or open a file. */
const SAFE_LINK = /^(?:https?:|mailto:)|^#section-\d+$/i

function runHtml({ text, code, em, strong, href }: InlineRun): string {
  if (text === '\n') return '<br>'
  let html = escapeHtml(text.replace(/\r?\n/g, ' '))
  if (code) html = `<code>${html}</code>`
  if (em) html = `<em>${html}</em>`
  if (strong) html = `<strong>${html}</strong>`
  return href && SAFE_LINK.test(href) ? `<a href="${escapeHtml(href)}">${html}</a>` : html
}

const runsHtml = (runs: readonly InlineRun[]): string => runs.map(runHtml).join('')

function tableHtml(rows: readonly InlineRun[][][]): string {
  const row = (cells: readonly InlineRun[][], tag: 'th' | 'td') =>
    `<tr>${cells.map((cell) => `<${tag}>${runsHtml(cell)}</${tag}>`).join('')}</tr>`
  const [head, ...body] = rows
  const top = head ? `<thead>${row(head, 'th')}</thead>` : ''
  return `<table>${top}<tbody>${body.map((cells) => row(cells, 'td')).join('')}</tbody></table>`
}

/**
 * Markdown as HTML to stand under a heading of that level, one element a line.
 * Unless `nested`, a list's items all stand at one level.
 */
export function markdownHtml(markdown: string, under: number, { nested = false } = {}): string {
  const blocks = parseMarkdown(markdown)
  const levelOf = levelBelow(blocks, under)
  const lists = new ListHtml()
  for (const block of blocks) {
    const html = blockHtml(block, levelOf)
    const [, indent = '', number] = INDENT.exec(markdown.slice(block.start, block.end)) ?? []
    if (block.kind === 'item')
      lists.item(html, nested ? block.depth : 0, block.ordered ? Number(number) : null)
    else lists.other(html, nested && indent.length > 1)
  }
  return lists.close().join('\n')
}

/** What stands before a block's text, and the number of an item that has one. */
const INDENT = /^([ \t]*)(\d*)/

function blockHtml(block: MarkdownBlock, levelOf: (level: number) => number): string {
  switch (block.kind) {
    case 'heading': {
      const tag = `h${levelOf(block.level)}`
      return `<${tag}>${runsHtml(block.runs)}</${tag}>`
    }
    case 'item':
      return `<li>${runsHtml(block.runs)}</li>`
    case 'quote':
      return `<blockquote><p>${runsHtml(block.runs)}</p></blockquote>`
    case 'code':
      return `<pre><code>${block.runs.map(({ text }) => escapeHtml(text)).join('')}</code></pre>`
    case 'rule':
      return '<hr>'
    case 'table':
      return tableHtml(block.rows)
    default:
      return `<p>${runsHtml(block.runs)}</p>`
  }
}
