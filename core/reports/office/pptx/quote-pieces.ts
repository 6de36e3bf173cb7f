/*
 * Draws quotes in three settings: alone, beside the video they were said in, and as the caption of
 * a clip that fills its own slide. The first two share one routine that sets the words, an
 * untranslated original and the speaker, and that moves the quotation mark to the side where the
 * words begin. The clip's slide works the other way round: it settles its caption's size first and
 * gives the video the remaining height.
 */
import { clipAlt, clipLabel, quoteWho, quoteWords, untranslated } from '../../model/part-texts'
import type { ClipPart, QuotePart } from '../../model/report-model'
import { SLIDE } from '../../model/slide-geometry'
import { drawnLines, lineHeight } from '../../model/text-estimates'
import { QUOTE_SMALL_PT, quoteHeight, quoteIndent } from '../../slides/quote-height'
import { type ClipMedia, type Clips, contain } from '../office-media'
import { runsToLeft } from '../text-direction'
import type { SlideCanvas, SlidePiece, TextRun } from './slide-canvas'
import type { SlideLook } from './slide-look'
import { textHeight } from './text-pieces'

/** Wider ones are hard to read. */
const QUOTE_W = 10.5

/** `size`: its type to the slide's. */
export function quotePiece(quote: QuotePart, look: SlideLook, size: number): SlidePiece {
  const text = pullQuote(quote, look, { size, x: look.x, w: Math.min(look.w, QUOTE_W) })
  return { height: text.height, draw: text.draw }
}

/** `label` follows who said it. */
function pullQuote(
  quote: QuotePart,
  look: SlideLook,
  { size, x, w, label = '' }: { size: number; x: number; w: number; label?: string },
): SlidePiece {
  const { heading, body, accent, ink, muted } = look
  // A part without a quote still shows the words that quoteWords gives, in plain italics at the
  // slide's own size and without a mark.
  const isSaid = quote.quote !== ''
  const pt = (isSaid ? size : 1) * look.size
  const height = (s: number) =>
    quoteHeight(quote, { pt: pt * s, small: QUOTE_SMALL_PT * s, width: w, lines: drawnLines })
  const indent = quoteIndent(quote)
  const words = quoteWords(quote)
  const original = untranslated(quote)
  return {
    height,
    draw(slide, y, s) {
      // The mark stands where the words begin.
      const fromRight = runsToLeft(words) ?? slide.mirrored
      // True where the words run against the slide: Hebrew in a report read from the left, or
      // English on a mirrored slide. Since the canvas mirrors boxes itself, the far end is x + w
      // in both cases.
      const atEnd = fromRight !== slide.mirrored
      if (isSaid) {
        const mark = { text: '“', pt: 60 * s, font: heading, color: accent, bold: true }
        const box = {
          x: atEnd ? x + w - 0.56 : x - 0.04,
          y: y - 0.12 * s,
          w: 0.6,
          h: lineHeight(60 * s) * 0.85,
        }
        slide.text(box, [{ runs: [mark] }], { align: atEnd ? 'end' : 'start', lineSpacing: 0.85 })
      }
      const small = { pt: QUOTE_SMALL_PT * s, font: body, color: muted }
      const shown: TextRun = isSaid
        ? { text: words, pt: pt * s, font: heading, color: ink }
        : { text: words, pt: pt * s, font: body, color: ink, italic: true }
      // The indent leaves room for the mark. At the far end the box keeps its x and is narrower
      // there instead.
      slide.text(
        { x: atEnd ? x : x + indent, y, w: w - indent, h: height(s) },
        [
          { runs: [shown] },
          ...(original
            ? [{ runs: [{ ...small, text: original, italic: true }], before: 4 * s }]
            : []),
          { runs: [{ ...small, text: quoteWho(quote) + label }], before: 7 * s },
        ],
        { fromRight },
      )
    },
  }
}

/**
 * Without a cover picture the shape is assumed: 16 by 9 for a video, 64 by 16 for audio.
 */
const shapeOf = (quote: QuotePart, { picture }: ClipMedia) =>
  picture ?? {
    width: quote.clip?.kind === 'audio' ? 64 : 16,
    height: quote.clip?.kind === 'audio' ? 16 : 9,
  }

/** A phone's upright recording would run off the slide. */
const CLIP_H = 4.2

/** A quote beside the video that it was said in. */
export function clipQuotePiece(
  quote: QuotePart,
  media: ClipMedia & { data: Uint8Array },
  look: SlideLook,
): SlidePiece {
  // The quote must have a clip. The name also appears in the label, so readers can match the words
  // to the video.
  const name = `Clip ${quote.clip!.n}`
  const video = contain(shapeOf(quote, media), Math.min(5.4, 0.46 * look.w), CLIP_H)
  const videoW = (s: number) => video.width * s
  const videoH = (s: number) => video.height * s
  // Built anew for each scale, because a smaller video leaves the words more width. A video 5.4
  // wide puts them 5.85 from the left at scale 1, but 4.77 at 0.8.
  const text = (s: number) => {
    const beside = videoW(s) + 0.45
    return pullQuote(quote, look, {
      size: 1.15,
      x: look.x + beside,
      w: look.w - beside,
      label: ` · ${name}`,
    })
  }
  const total = (s: number) => Math.max(videoH(s), text(s).height(s))
  return {
    height: total,
    draw(slide, y, s) {
      // The video and the words are both centred on this line, so the lower of the two floats
      // beside the higher.
      const middle = y + total(s) / 2
      const box = { x: look.x, y: middle - videoH(s) / 2, w: videoW(s), h: videoH(s) }
      slide.video(box, media.data, media.picture, { name, alt: clipAlt(quote) })
      text(s).draw(slide, middle - text(s).height(s) / 2, s)
    },
  }
}

/** Spaced capitals' to other letters'. */
const CAPITAL_WIDTH = 1.5

/** The video's least height: a long quote below it is set smaller instead. */
const VIDEO_H = 2

/** All that stands on a clip's own slide. The video takes what its quote leaves. */
export function clipSlidePiece(
  { kicker, quote }: ClipPart,
  clips: Clips,
  look: SlideLook,
): SlidePiece {
  const { x, w, heading, body, ink, muted } = look
  const captionW = 0.84 * w
  const words = quote.quote ? `“${quoteWords(quote)}”` : quoteWords(quote)
  // It goes to the next line as a whole.
  const label = clipLabel(quote).replaceAll(' ', '\u00a0')
  const original = untranslated(quote)
  // Measured as if set at 18 points, so that lines break where the wider capitals would, then
  // divided by 1.5 to get back the height of 12-point lines.
  const kickerH = textHeight(kicker, 12 * CAPITAL_WIDTH, w) / CAPITAL_WIDTH
  const captionAt = (s: number) =>
    textHeight(`${words}  ${label}`, 17 * s, captionW) +
    (original ? 0.05 + textHeight(original, 12 * s, captionW) : 0)
  // What the caption may take at most. The 0.34 is the 0.16 above the video and the 0.18 below it
  // in drawVideo, and must change with them.
  const most = SLIDE.bottom - SLIDE.top - kickerH - 0.34 - VIDEO_H
  let s = 1
  // Shrinks in steps of 0.04 until the caption fits, and gives up just under half size, at about
  // 0.48.
  while (s > 0.5 && captionAt(s) > most) s -= 0.04
  // A caption still too long at that size is cut to the limit, so the video keeps its least
  // height.
  const captionH = Math.min(most, captionAt(s))

  const drawVideo = (slide: SlideCanvas, top: number) => {
    const media = quote.clip && clips.get(quote.clip.n)
    // Without the clip's data the slide keeps its kicker and caption, and the space between them
    // stays empty.
    if (!media?.data || !quote.clip) return
    const from = top + (kicker ? kickerH + 0.16 : 0)
    const room = SLIDE.bottom - captionH - 0.18 - from
    const { width, height } = contain(media.picture ?? { width: 16, height: 9 }, w, room)
    const box = { x: x + (w - width) / 2, y: from + (room - height) / 2, w: width, h: height }
    const name = `Clip ${quote.clip.n}`
    slide.video(box, media.data, media.picture, { name, alt: clipAlt(quote) })
  }

  return {
    // The piece claims the slide's whole height at whatever scale, and draw takes no scale: the
    // caption's size was settled above.
    height: () => SLIDE.bottom - SLIDE.top,
    draw(slide, y) {
      const small = { font: body, color: muted }
      const title = { ...small, text: kicker.toUpperCase(), pt: 12, bold: true, spacing: 1.5 }
      slide.text({ x, y, w, h: kickerH }, [{ runs: [title] }])
      drawVideo(slide, y)
      const said: TextRun = quote.quote
        ? { text: words, pt: 17 * s, font: heading, color: ink }
        : { text: words, pt: 17 * s, font: body, color: ink, italic: true }
      // Anchored to the slide's bottom, not to y, and so is the video's room. The piece therefore
      // has to be drawn from SLIDE.top for the heights to add up.
      slide.text(
        { x: x + (w - captionW) / 2, y: SLIDE.bottom - captionH, w: captionW, h: captionH },
        [
          { runs: [said, { ...small, text: `  ${label}`, pt: QUOTE_SMALL_PT * s }] },
          ...(original
            ? [{ runs: [{ ...small, text: original, pt: 12 * s, italic: true }], before: 3 }]
            : []),
        ],
        { align: 'center' },
      )
    },
  }
}
