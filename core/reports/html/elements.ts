import { escapeHtml } from '../../base/character-references'
import { parseMarkdown } from '../../records/model/markdown-blocks'
import { markdownHtml } from '../../research/synthesis/markdown-html'
import { topHeading } from '../model/headings'
import type { ImagePart, ImageType } from '../model/report-model'
import { withWholeWords } from './page-table'

/** Pieces of HTML under each other. `join` would copy the pictures in them, at every level anew. */
export const under = (...pieces: string[]): string =>
  pieces.reduce((above, piece) => (above && piece ? `${above}\n${piece}` : above || piece), '')

/** An element with its class and content, one inside the other. Content is HTML. */
export const element = (tag: string, classes: string, ...content: string[]): string =>
  `<${tag}${classes && ` class="${classes}"`}>${under(...content)}</${tag}>`

/** The same for a text; nothing when it is empty. */
export const textElement = (tag: string, classes: string, text: string | null): string =>
  text ? element(tag, classes, escapeHtml(text)) : ''

/**
 * Markdown below the page's title. `top` is the highest heading level that the
 * section around it writes: without it a subheading would look like the heading.
 */
export function markdown(text: string, top: number | null = null): string {
  const own = topHeading(text)
  const html = markdownHtml(text, own === null || top === null ? 1 : 1 + own - top, {
    nested: true,
  })
  const tables = text.includes('|') ? tablesIn(text) : []
  return (
    html
      .replace(/<table>.*?<\/table>/gs, (table) => withWholeWords(table, tables.shift() ?? []))
      // A list's marks and a table's columns begin on the side of their language, and lists inside follow.
      .replace(/^<([uo]l|table)\b/gm, '<$1 dir="auto"')
  )
}

/** What each table of a Markdown text says. */
const tablesIn = (text: string): string[][][] =>
  parseMarkdown(text).flatMap((block) =>
    block.kind === 'table'
      ? [block.rows.map((row) => row.map((cell) => cell.map((run) => run.text).join('')))]
      : [],
  )

const IMAGE_MIME: Record<ImageType, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  gif: 'image/gif',
  svg: 'image/svg+xml',
  webp: 'image/webp',
}

export const dataUrl = (mime: string, data: Uint8Array | string): string =>
  `data:${mime};base64,${Buffer.from(data as Uint8Array).toString('base64')}`

export const imageData = ({ type, data }: Pick<ImagePart, 'type' | 'data'>): string =>
  dataUrl(IMAGE_MIME[type], data)

/** `alt` is empty for a picture that says nothing more. */
export const imageElement = (src: string, alt: string, attributes = ''): string =>
  `<img${attributes && ` ${attributes}`} src="${escapeHtml(src)}" alt="${escapeHtml(alt)}">`
