import { type RefObject, useCallback, useEffect, useState } from 'react'
import { scrollToMiddle } from '../kit/scroll-motion'
import { isTypedIn } from '../kit/use-view-keys'
import type { ViewProps } from '../kit/view'

const HIGHLIGHT_MS = 1600

/** What can be done with it has the keyboard next, unless the researcher writes somewhere. */
function enter(item: HTMLElement): void {
  const { activeElement } = document
  const isInPage = item.closest('.qm-view')?.contains(activeElement)
  if (!isInPage && !activeElement?.contains(item)) return
  if (isTypedIn(activeElement) || item.contains(activeElement)) return
  item.querySelector<HTMLElement>('[data-edit]')?.focus({ preventScroll: true })
}

/** Shows a Finding that somebody asked for, and tells which one is being read. */
export function useFocusedFinding(
  { at, position }: Pick<ViewProps, 'at' | 'position'>,
  /** Holds the Findings, each an item with its id; null while they aren't shown. */
  list: RefObject<HTMLElement | null>,
  /** Changes when the list does. */
  shown: unknown,
): [focus: string | null, show: (id: string) => void] {
  const [focus, setFocus] = useState<string | null>(null)
  useEffect(() => {
    if (at?.note) setFocus(at.note)
  }, [at])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new list may hold it at last
  useEffect(() => {
    if (!focus || !list.current) return
    const item = list.current.querySelector<HTMLElement>(`[data-finding="${CSS.escape(focus)}"]`)
    if (item) {
      scrollToMiddle(item)
      enter(item)
    }
    const timer = setTimeout(() => setFocus(null), HIGHLIGHT_MS)
    return () => clearTimeout(timer)
  }, [focus, list, shown])

  useEffect(() => {
    position.current = () => {
      const top = list.current?.closest('.qm-view-scroll')?.getBoundingClientRect().top ?? 0
      const items = [...(list.current?.querySelectorAll<HTMLElement>('[data-finding]') ?? [])]
      const note = items.find((item) => item.getBoundingClientRect().bottom > top)?.dataset.finding
      return note ? { time: 0, note } : undefined
    }
    return () => {
      position.current = null
    }
  }, [position, list])
  return [focus, useCallback((id) => setFocus(id), [])]
}
