import { escapeHtml } from '../../base/character-references'
import { markdownHtml } from '../../research/synthesis/markdown-html'
import { topHeading } from '../model/headings'
import type { ImagePart, ImageType } from '../model/report-model'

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
  // A list's marks stand on the side that its language begins on, and lists inside it follow.
  return html.replace(/^<([uo]l)\b/gm, '<$1 dir="auto"')
}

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
export const picture = (src: string, alt: string, attributes = ''): string =>
  `<img${attributes && ` ${attributes}`} src="${escapeHtml(src)}" alt="${escapeHtml(alt)}">`
