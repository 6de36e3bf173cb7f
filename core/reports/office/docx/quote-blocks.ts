/*
 * Sets a quote in Word with its speaker and, if it has one, its clip's picture. Words and clip
 * follow each other down the page unless the picture is upright; then they stand side by side in a
 * box without a fill of its own colour. quoteBlocks makes both halves first and then chooses the
 * arrangement, and clipBlocks also serves clips that come without their quote.
 */
import type { Paragraph, Table } from 'docx'
import { clipCaption, quoteWho, quoteWords, untranslated } from '../../model/part-texts'
import type { QuotePart } from '../../model/report-model'
import { MUTED, WHITE_HEX } from '../office-look'
import type { Clips } from '../office-media'
import { runsToLeft } from '../text-direction'
import { TEXT_W } from './word-page'
import { TAB } from './word-runs'
import { box } from './word-tables'
import type { WordWriter } from './word-text'

/** Of the words, beside their opening mark. */
const INDENT = 0.5

/** A phone's upright picture: below its words, it would leave half a page empty before it. */
const UPRIGHT = { width: 1.8, height: 3 }
const BETWEEN = 0.3

const isUpright = ({ clip }: QuotePart, clips: Clips): boolean => {
  // A square picture isn't upright, and neither is a missing clip or one without a picture; all of
  // these take the arrangement below the words.
  const picture = clip && clips.get(clip.n)?.picture
  return Boolean(picture && picture.height > picture.width)
}

export function quoteBlocks(
  quote: QuotePart,
  clips: Clips,
  word: WordWriter,
): (Paragraph | Table)[] {
  // A quote without a clip looks up 0, which relies on no clip having that number. What counts is
  // whether the clip is in the map, not whether the quote names one.
  const said = saidBlocks(quote, word, { opensClip: clips.has(quote.clip?.n ?? 0) })
  const clip = clipBlocks(quote, clips, word)
  if (!isUpright(quote, clips)) return [...said, ...clip]
  const shared = { fill: WHITE_HEX, margins: { top: 0, bottom: 0, sides: 0 } }
  // The widths add up to TEXT_W: 1.8 for the picture, 0.3 between, and the rest for the words. The
  // middle cell holds a gap because Word wants a paragraph in every cell.
  const cells = [
    { ...shared, width: TEXT_W - BETWEEN - UPRIGHT.width, content: said },
    { ...shared, width: BETWEEN, content: [word.gap()] },
    { ...shared, width: UPRIGHT.width, content: clip },
  ]
  return [box(cells, word.look.mirrored), word.gap()]
}

/** The words, and who said them. */
function saidBlocks(
  quote: QuotePart,
  word: WordWriter,
  { opensClip }: { opensClip: boolean },
): Paragraph[] {
  const { heading, accent } = word.look
  const words = quoteWords(quote)
  // With an empty quote the words aren't speech: they are set in italics, with no opening mark and
  // no indent.
  const isSaid = quote.quote !== ''
  const original = untranslated(quote)
  // All of it stands on the side that its words begin on.
  const fromRight = runsToLeft(words) ?? undefined
  // Shared by the words, the original and the speaker's line, so that all of them keep one edge
  // and one direction.
  const placed = { fromRight, ...(isSaid && { indent: INDENT }) }
  const mark = { text: '“', bold: true, font: heading, color: accent, pt: 30, lowered: 8 }
  const room = { keepNext: true, before: 120, after: 80 }
  // The speaker's line keeps with the next paragraph only when a clip follows, and then leaves
  // less room below it. Otherwise it ends the quote with 240.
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
      keepNext: opensClip,
      after: opensClip ? 60 : 240,
    }),
  ]
}

/** The clip's picture; the clip itself lies beside the document. */
export function clipBlocks(quote: QuotePart, clips: Clips, word: WordWriter): Paragraph[] {
  const media = quote.clip && clips.get(quote.clip.n)
  if (!media) return []
  const caption = clipCaption(quote)
  // The clip is surely there: without it media would be empty and the function would have
  // returned.
  const name = `Clip ${quote.clip!.n}`
  const room = isUpright(quote, clips) ? UPRIGHT : { width: TEXT_W, height: 4.2 }
  const alt = { name, description: caption, title: name }
  const said = { text: caption, bold: true, color: word.look.tones.accentInk, pt: 9 }
  // A clip without a picture still gets its caption, which is then its only sign in the document.
  return [
    ...(media.picture
      ? [word.picture(media.picture, room, alt, { keepNext: true, before: 60, after: 40 })]
      : []),
    word.paragraph([said], { after: 240 }),
  ]
}
