import { BULLET_SIGNS } from '../../../base/bullet-signs'
import { hasClass, htmlAttribute } from './html-tokens'

/** Whether a paragraph is the document's title: word processors have no tag for it. */
export const isTitle = (attributes: string): boolean =>
  /title/i.test(attributes) &&
  (hasClass(attributes, WORD_TITLE) ||
    (hasClass(attributes, TITLE) && htmlAttribute(attributes, 'id').startsWith('h.')))

const WORD_TITLE = new Set(['MsoTitle'])
const TITLE = new Set(['title'])

const HEADER_OR_FOOTER = /<div title="(?:header|footer)">[\s\S]*?<\/div>/g
const FIRST_PARAGRAPH = /(<body\b[^>]*>\s*)<p\b([^>]*>)((?:(?!<\/?p\b|<br)[\s\S])+)<\/p>/
/** Sizes 5 to 7 are those from 18 points up. */
const LARGE = /<font\b[^>]*\bsize="[5-7]"[^>]*>[\s\S]*?<\/font>/g

const isLarge = (text: string): boolean =>
  !text
    .replace(LARGE, '')
    .replace(/<[^>]*>/g, '')
    .trim()

/**
 * LibreOffice writes the document's title as a paragraph in large letters, and each page's header and footer
 * as text.
 */
export const fromOffice = (html: string): string =>
  /<meta name="generator" content="(?:Libre|Open)Office/.test(html)
    ? html
        .replace(HEADER_OR_FOOTER, '')
        .replace(FIRST_PARAGRAPH, (paragraph, before, start, text) =>
          isLarge(text) ? `${before}<h1${start}${text}</h1>` : paragraph,
        )
    : html

/** Word writes the signs of its lists as text, and behind them blanks of this size. */
export const isBehindSign = (attributes: string): boolean =>
  attributes.includes('7.0pt') && /font:\s*7\.0pt\s*(?:"|&quot;)Times\b/i.test(attributes)

const BULLET = new RegExp(`^(?:[·§➢✓${BULLET_SIGNS}]|o)$`)
const NUMBER = /^\d+\.$/
const LEVEL = /\bmso-list\s*:\s*\w+\s+level(\d)/i
const MARGIN = /\bmargin-left\s*:\s*([\d.]+)(pt|in|cm)\b/i
const POINTS = { pt: 1, in: 72, cm: 28.35 }
const POINTS_A_LEVEL = 36

/** How Markdown writes such a sign before its item; empty where it has none of its own. */
export function listSign(sign: string, paragraph: string): string {
  const own = BULLET.test(sign) ? '-' : NUMBER.test(sign) ? sign : ''
  if (!own) return ''
  const [, size, unit] = MARGIN.exec(paragraph) ?? []
  const points = Number(size) * POINTS[(unit ?? 'pt').toLowerCase() as keyof typeof POINTS]
  const level = Number(LEVEL.exec(paragraph)?.[1] ?? Math.round((points || 0) / POINTS_A_LEVEL))
  return `${'  '.repeat(Math.max(0, level - 1))}${own} `
}
