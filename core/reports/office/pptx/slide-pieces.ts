/*
 * Turns one part of a report into the pieces a slide stacks. Each kind goes to its own builder,
 * and builders that return several pieces which belong together have them joined into one, so that
 * a layout can't part them.
 */
import type { ReportPart } from '../../model/report-model'
import { SPLIT_QUOTE } from '../../slides/fit-quotes'
import type { Clips, Visuals } from '../office-media'
import { actionPiece, samplePiece } from './box-pieces'
import { findingPiece } from './finding-piece'
import { markdownPieces } from './markdown-pieces'
import { imagePieces, outputPieces } from './output-pieces'
import { questionPiece, questionsPiece } from './question-pieces'
import { clipQuotePiece, quotePiece } from './quote-pieces'
import type { SlidePiece } from './slide-canvas'
import type { SlideLook } from './slide-look'
import { together } from './stack'

/**
 * `clips` is looked up by a clip's number, `visuals` by an output's id or an image's path.
 */
export interface SlideMedia {
  clips: Clips
  visuals: Visuals
}

/** `top` is the section's highest heading level. */
export function slidePieces(
  part: ReportPart,
  look: SlideLook,
  { clips, visuals, top }: SlideMedia & { top: number | null },
): SlidePiece[] {
  switch (part.kind) {
    case 'text':
      return markdownPieces(part.markdown, look, top)
    case 'action':
      return [actionPiece(part, look)]
    case 'finding': {
      const piece = findingPiece(part, look)
      return piece ? [piece] : []
    }
    case 'output':
      return [together(outputPieces(part, visuals.get(part.id), look))]
    case 'image': {
      const pieces = imagePieces(part, visuals.get(part.path), look)
      // No piece at all, as an empty one would still cost the stack a gap.
      return pieces.length > 0 ? [together(pieces)] : []
    }
    case 'question':
      return [questionPiece(part, look)]
    case 'questions':
      return [questionsPiece(part.items, look)]
    case 'sample':
      return [samplePiece(part, look)]
    case 'clip':
      // Draws the words only; `clips` isn't consulted for this kind.
      return [quotePiece(part.quote, look, WIDE_QUOTE)]
    case 'quote': {
      // A clip may be known without having its film. Its quote is then drawn as plain words, like
      // one without a clip.
      const media = part.clip && clips.get(part.clip.n)
      if (media?.data) return [clipQuotePiece(part, { ...media, data: media.data }, look)]
      return [quotePiece(part, look, look.narrow ? SPLIT_QUOTE : WIDE_QUOTE)]
    }
  }
}

/** Of a quote's type to the slide's, where it has the whole width. */
const WIDE_QUOTE = 1.3
