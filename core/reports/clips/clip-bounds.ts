/** Seconds on each side of the Note, so that a clip doesn't begin or end inside a word. */
const CLIP_PADDING = 1

/** All in seconds; `duration` is the recording's, null when nobody knows it. */
export function clipBounds(
  from: number,
  to: number,
  duration: number | null,
): { start: number; end: number } {
  const start = Math.max(0, from - CLIP_PADDING)
  const end = Math.max(from, to) + CLIP_PADDING
  return { start, end: duration !== null && duration > start ? Math.min(end, duration) : end }
}
