/*
 * Places pieces under each other. `stackHeight` and `drawStack` have to add up heights and gaps
 * alike, since layouts trust the first to foretell the second.
 */
import type { SlideCanvas, SlidePiece } from './slide-canvas'

/** Pieces as one, under each other. */
export function together(pieces: readonly SlidePiece[], gap = 0.08): SlidePiece {
  // The gap shrinks with the type.
  const gapAt = (scale: number) => gap * scale
  return {
    height: (scale) => stackHeight(pieces, gapAt(scale), scale),
    draw: (slide, y, scale) => drawStack(slide, pieces, { y, gap: gapAt(scale), scale }),
  }
}

export const stackHeight = (pieces: readonly SlidePiece[], gap: number, scale: number): number =>
  pieces.reduce((sum, piece) => sum + piece.height(scale), 0) + gap * Math.max(0, pieces.length - 1)

export function drawStack(
  slide: SlideCanvas,
  pieces: readonly SlidePiece[],
  { y, gap, scale, below = 0 }: { y: number; gap: number; scale: number; below?: number },
): void {
  let top = y
  for (const piece of pieces) {
    // Only the last piece may spill into the empty room; under the others the next one begins.
    piece.draw(slide, top, scale, piece === pieces.at(-1) ? below : 0)
    top += piece.height(scale) + gap
  }
}
