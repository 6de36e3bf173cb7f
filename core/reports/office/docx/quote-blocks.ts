import type { Paragraph } from 'docx'
import { clipCaption, quoteWho, quoteWords, untranslated } from '../../model/part-texts'
import type { QuotePart } from '../../model/report-model'
import { MUTED } from '../office-look'
import type { Clips } from '../office-media'
import { runsToLeft } from '../text-direction'
import { TEXT_W } from './word-page'
import { TAB } from './word-runs'
import type { WordWriter } from './word-text'

/** Of the words, beside their opening mark. */
const INDENT = 0.5

export function quoteBlocks(quote: QuotePart, clips: Clips, word: WordWriter): Paragraph[] {
  const { heading, accent } = word.look
  const words = quoteWords(quote)
  const isSaid = quote.quote !== ''
  const original = untranslated(quote)
  const clip = clipBlocks(quote, clips, word)
  // All of it stands on the side that its words begin on.
  const fromRight = runsToLeft(words) ?? undefined
  const placed = { fromRight, ...(isSaid && { indent: INDENT }) }
  const mark = { text: '“', bold: true, font: heading, color: accent, pt: 30, lowered: 8 }
  const room = { keepNext: true, before: 120, after: 80 }
  return [
    isSaid
      ? word.paragraph([mark, TAB, { text: words, font: heading, pt: 14 }], {
          ...room,
          ...placed,
          // The mark is taller than its line, and would push the next one down.
          line: 370,
          exact: true,
          hanging: true,
        })
      : word.paragraph([{ text: words, italic: true }], { ...room, ...placed, line: 300 }),
    ...(original
      ? [
          word.paragraph([{ text: original, italic: true, color: MUTED, pt: 9.5 }], {
            ...placed,
            keepNext: true,
            after: 60,
          }),
        ]
      : []),
    word.paragraph([{ text: quoteWho(quote), color: MUTED, pt: 9 }], {
      ...placed,
      keepNext: clip.length > 0,
      after: clip.length > 0 ? 60 : 240,
    }),
    ...clip,
  ]
}

/** The clip's picture; the clip itself lies beside the document. */
export function clipBlocks(quote: QuotePart, clips: Clips, word: WordWriter): Paragraph[] {
  const media = quote.clip && clips.get(quote.clip.n)
  if (!media) return []
  const caption = clipCaption(quote)
  const name = `Clip ${quote.clip!.n}`
  const room = { width: TEXT_W, height: 4.2 }
  const alt = { name, description: caption, title: name }
  const said = { text: caption, bold: true, color: word.look.tones.accentInk, pt: 9 }
  return [
    ...(media.picture
      ? [word.picture(media.picture, room, alt, { keepNext: true, before: 60, after: 40 })]
      : []),
    word.paragraph([said], { after: 240 }),
  ]
}
