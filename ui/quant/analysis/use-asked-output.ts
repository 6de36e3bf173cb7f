import { type RefObject, useEffect, useRef } from 'react'
import type { ViewProps } from '../../kit/view'

/**
 * Brings the output into sight that somebody asked for, and again when the page changes around it,
 * until the researcher turns to something else in the view.
 */
export function useAskedOutput(
  at: ViewProps['at'],
  page: unknown,
  /** In a narrow view something else scrolls. */
  narrow: boolean,
  box: RefObject<HTMLElement | null>,
  onShow: () => void,
): void {
  const left = useRef<ViewProps['at']>(undefined)
  useEffect(() => {
    const element = box.current
    const leave = () => {
      left.current = at
    }
    const signs = ['pointerdown', 'wheel', 'keydown'] as const
    for (const sign of signs) element?.addEventListener(sign, leave, { passive: true })
    return () => {
      for (const sign of signs) element?.removeEventListener(sign, leave)
    }
  }, [at, box])
  // biome-ignore lint/correctness/useExhaustiveDependencies: also when something moves it out of sight
  useEffect(() => {
    if (!at?.note || left.current === at) return
    onShow()
    requestAnimationFrame(() =>
      document.getElementById(`output-${at.note}`)?.scrollIntoView({ block: 'start' }),
    )
  }, [at, page, narrow])
}
