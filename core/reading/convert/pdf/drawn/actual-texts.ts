import type { TextItem } from 'pdfjs-dist/types/src/display/api'
import { OpenPieces, type TextMark, type ToldElements } from '../told/told-parts'
import { drawnSize } from './drawn-signs'
import { asTyped } from './letter-forms'
import type { PdfItem } from './pdf-item'

/** Where letters on both sides of a soft hyphen are drawn as one, the text that stands for them has it. */
const UNDRAWN_HYPHEN = /(?<=[^\u00ad])\u00ad|\u00ad(?=[^\u00ad])/g

type DrawnItem = TextItem | ToldElements | (TextMark & { actual?: string | null })

/**
 * A page's items. Fonts draw some letters joined, or in another order than they are read in: the text that a file
 * says such a part stands for is in its place.
 */
export function withActualTexts(drawn: readonly DrawnItem[]): PdfItem[] {
  const items: PdfItem[] = []
  /** The part that a text stands for, where its items begin, and how many parts are open within. */
  let part: { text: string; first: number; inner: number } | null = null
  const unseen: { text: string; at: number }[] = []
  const pieces = new OpenPieces()
  for (const each of drawn) {
    if (!('type' in each)) {
      items.push({ ...itemOf(each), ...pieces.innermost })
      continue
    }
    pieces.see(each)
    if ('owners' in each) continue
    if (each.type.startsWith('begin')) {
      if (part) part.inner++
      else if (typeof each.actual === 'string')
        part = { text: each.actual, first: items.length, inner: 0 }
    } else if (part && part.inner-- === 0) {
      const signs = items.splice(part.first)
      const text = asTyped(part.text).replace(UNDRAWN_HYPHEN, '')
      if (!text) items.push(...(isDrawnAgain(signs, items) ? [] : signs))
      else if (signs.length > 0) items.push(...inPlaceOf(signs, text))
      else if (/[\p{L}\p{M}]/u.test(text)) unseen.push({ text, at: items.length })
      part = null
    }
  }
  for (const { text, at } of unseen.reverse()) {
    const [before, behind] = [items[at - 1], items[at]]
    if (before && behind && !before.endsLine && Math.abs(before.y - behind.y) < 1)
      items.splice(at, 0, unseenSign(text, before, behind))
  }
  return items
}

/** Some programs make letters bold by drawing them twice, and say that the second ones stand for nothing. */
function isDrawnAgain(signs: readonly PdfItem[], items: readonly PdfItem[]): boolean {
  const textOf = (some: readonly PdfItem[]) => some.map(({ text }) => text).join('')
  return signs.length > 0 && textOf(items.slice(-signs.length)) === textOf(signs)
}

/** Of the text's size: a letter with a blank is wider. */
const LETTER = 0.85

/**
 * Some fonts call a letter or an accent a blank: it stands between what was drawn before and behind it, and a
 * real blank there mostly before it.
 */
function unseenSign(text: string, before: PdfItem, next: PdfItem): PdfItem {
  const x = before.x + before.width
  const width = Math.max(0, next.x + (next.text.trim() ? 0 : next.width) - x)
  const hasBlank = width > LETTER * next.size
  return { ...next, text: hasBlank ? ` ${text}` : text, x, width, endsLine: false }
}

/** The text takes the room of all its signs. Blanks around them, and the end of a line, stay where they are. */
function inPlaceOf(signs: PdfItem[], text: string): PdfItem[] {
  const written = signs.filter((sign) => sign.text.trim())
  const widest = written.toSorted((a, b) => b.width - a.width)[0]
  if (!widest) return signs
  const x = Math.min(...written.map((sign) => sign.x))
  const end = Math.max(...written.map((sign) => sign.x + sign.width))
  const first = signs.indexOf(written[0]!)
  const last = signs.indexOf(written.at(-1)!)
  const [before = ''] = /^\s*/.exec(written[0]!.text) ?? []
  const [behind = ''] = /\s*$/.exec(written.at(-1)!.text) ?? []
  const { endsLine, endsInBlank } = signs[last]!
  const whole: PdfItem = { ...widest, text: before + text + behind, x, width: end - x, endsLine }
  if (endsInBlank !== undefined) whole.endsInBlank = endsInBlank
  // Where an accent is drawn first, the line above it ends there.
  const isNewLine = signs.slice(first, last).some((sign) => sign.endsLine)
  const lineEnd = { ...whole, text: '', y: Number.NaN, endsLine: true }
  return [
    ...signs.slice(0, first),
    ...(isNewLine ? [lineEnd] : []),
    whole,
    ...signs.slice(last + 1),
  ]
}

function itemOf(item: TextItem): PdfItem {
  const [x = 0, y = 0] = item.transform.slice(4)
  return {
    text: asTyped(item.str),
    x,
    y,
    width: item.width,
    size: drawnSize(item.transform) || item.height,
    isBold: 'isBold' in item && item.isBold === true,
    isApart: 'isApart' in item ? item.isApart === true : undefined,
    endsLine: Boolean(item.hasEOL),
    endsInBlank:
      (item.hasEOL as unknown) === 'blank' || ('isDrawn' in item && item.isDrawn === true),
  }
}
