/*
 * Draws quotes, with or without a clip, and the slide that a single clip fills. Both go through
 * `mediaElement`, which decides by `pictures` alone between players for the screen and still
 * pictures for print. The words come from `quoteWords` in either case, and when the quote itself
 * is empty they are set in italics without quotation marks, so that they don't pass for something
 * said.
 */
import { escapeHtml } from '../../base/character-references'
import { hexDigits } from '../model/colours'
import { clipCaption, clipLabel, quoteWho, quoteWords, untranslated } from '../model/part-texts'
import type { ClipPart, QuotePart, ReportClip } from '../model/report-model'
import { element, imageElement, textElement } from './elements'

/** How the page's clips show. */
export interface ClipView {
  /** A waveform's colour. */
  accent: string
  /** In print, each clip's still picture by its number; without it they play. */
  pictures?: ReadonlyMap<number, string | null>
}

/**
 * The note is encoded because a slash or question mark in it would otherwise change the path.
 */
const clipUrl = (note: string): string => `quillmoor-media://clip/${encodeURIComponent(note)}`

const waveformUrl = (note: string, colour: string): string =>
  `${clipUrl(note)}/waveform?colour=${encodeURIComponent(hexDigits(colour))}`

/** A clip's video, sound or printed picture, without a box around it. */
export function mediaElement(
  { note, kind, n }: ReportClip,
  { accent, pictures }: ClipView,
): string {
  const name = `Clip ${n}`
  // The map's presence means print, even when it is empty. A clip without a picture then leaves
  // nothing, and never falls back to a player.
  if (pictures) {
    const still = pictures.get(n)
    return still ? imageElement(still, name) : ''
  }
  const source = `src="${clipUrl(note)}" aria-label="${name}"`
  // The waveform has an empty `alt` because the player next to it already carries the clip's name.
  return kind === 'video'
    ? `<video controls preload="metadata" ${source}></video>`
    : `${imageElement(waveformUrl(note, accent), '')}\n<audio controls preload="none" ${source}></audio>`
}

function clipHtml(quote: QuotePart, clip: ReportClip, view: ClipView): string {
  const media = mediaElement(clip, view)
  // Only print adds a caption.
  if (!view.pictures)
    return element('div', clip.kind === 'audio' ? 'clip clip--audio' : 'clip', media)
  const caption = textElement('span', 'clip__caption', clipCaption(quote))
  return element('div', `clip clip--print clip--${clip.kind}`, media, caption)
}

/** A phone's recording: of its picture, which is a PNG. */
function isUpright(still: string | null | undefined): boolean {
  // The first 32 base64 characters after the comma are 24 bytes, just enough of a PNG to hold its
  // width at byte 16 and its height at byte 20. A still of 1080 by 1920 is upright; a square one
  // is not. A missing or shorter picture fails the length check before anything is read from it.
  const head = Buffer.from(still?.split(',', 2)[1]?.slice(0, 32) ?? '', 'base64')
  return head.length === 24 && head.readUInt32BE(20) > head.readUInt32BE(16)
}

export function quoteHtml(quote: QuotePart, view: ClipView): string {
  // Escaped here because `element` takes its content as HTML.
  const words = escapeHtml(quoteWords(quote))
  const mark = '<span class="quote__mark" aria-hidden="true">“</span>'
  // Each quote runs the way its own language is written.
  const body = `<div class="quote__body" dir="auto">${[
    quote.quote && mark,
    element('blockquote', '', quote.quote ? words : element('em', '', words)),
    textElement('p', 'quote__original', untranslated(quote)),
    textElement('figcaption', '', quoteWho(quote)),
  ]
    .filter(Boolean)
    .join('\n')}</div>`
  if (quote.clip) {
    // On screen there are no pictures, so this class appears in print only.
    const beside = isUpright(view.pictures?.get(quote.clip.n)) ? ' quote--beside' : ''
    return element('figure', `quote quote--clip${beside}`, body, clipHtml(quote, quote.clip, view))
  }
  return element('figure', quote.quote ? 'quote' : 'quote quote--note', body)
}

/** What fills a clip's own slide. */
export function clipSlideHtml({ kicker, quote }: ClipPart, view: ClipView): string {
  // The clip may be absent; the slide then has just its kicker and caption.
  const { clip } = quote
  const words = quoteWords(quote)
  const shown = quote.quote ? escapeHtml(`“${words}”`) : element('em', '', escapeHtml(words))
  const label = textElement('span', 'clip-slide__label', clipLabel(quote))
  return [
    textElement('p', 'clip-slide__kicker', kicker),
    clip
      ? element(
          'div',
          `clip-slide__media clip-slide__media--${clip.kind}`,
          mediaElement(clip, view),
        )
      : '',
    element(
      'div',
      'clip-slide__caption',
      element('p', 'clip-slide__quote', `${shown} ${label}`),
      textElement('p', 'clip-slide__original', untranslated(quote)),
    ),
  ]
    .filter(Boolean)
    .join('\n')
}
