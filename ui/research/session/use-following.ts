import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { TranscriptSegment } from '../../../core/sessions/model/transcript'
import { gently } from '../../kit/scroll-motion'
import { afterClicks, wasPressed } from '../kit/after-clicks'
import { selectedRange } from '../kit/use-selected-words'
import type { Playback } from '../playback/playback'

/** A smaller way isn't worth moving the text for. */
const NEAR_PX = 4

/** Words are being selected or quoted there: another line under the mouse would be taken too. */
const isSelecting = (rows: HTMLElement) => rows.matches(':active') || selectedRange(rows) !== null

/**
 * Marks the current line, which alone is touched for it, and keeps it in the
 * upper third until the researcher scrolls away. Where they read stays as it is
 * until there is another current line.
 */
export function useFollowing(
  box: RefObject<HTMLElement | null>,
  segments: readonly TranscriptSegment[],
  current: number | null,
  playback: Playback,
  /** The lines show where the researcher had read before. */
  isPlaced: boolean,
): [following: boolean, set: (on: boolean) => void] {
  const [following, setFollowing] = useState(true)
  const find = () => box.current?.querySelector<HTMLElement>(`[data-line="${current ?? 0}"]`)

  // biome-ignore lint/correctness/useExhaustiveDependencies: other lines are other elements
  useLayoutEffect(() => {
    const row = find()
    if (!row) return
    // The keyboard comes to the lines through this one.
    row.tabIndex = 0
    if (current !== null) row.setAttribute('aria-current', 'true')
    return () => {
      row.tabIndex = -1
      row.removeAttribute('aria-current')
    }
  }, [box, segments, current])

  const followed = useRef(isPlaced ? { segments, current, following } : null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: other lines have other places
  useEffect(() => {
    const last = followed.current
    // The lines were only out of sight.
    if (last?.segments === segments && last.current === current && last.following === following)
      return
    const rows = box.current
    // Who pressed the line reads there, or goes on to select its words; a key that follows changes nothing.
    const isRead = wasPressed(find() ?? null)
    return afterClicks(rows, () => {
      followed.current = { segments, current, following }
      const row = find()
      if (!following || current === null || !rows || !row) return
      if (isRead || isSelecting(rows)) return
      const { top } = row.getBoundingClientRect()
      const way = top - rows.getBoundingClientRect().top - rows.clientHeight / 3
      if (Math.abs(way) <= NEAR_PX) return
      // Further than this nobody reads along on the way.
      const smooth = playback.playing && Math.abs(way) < rows.clientHeight
      rows.scrollBy({ top: way, behavior: smooth ? gently() : 'instant' })
    })
  }, [box, segments, current, following, playback])
  return [following, setFollowing]
}
