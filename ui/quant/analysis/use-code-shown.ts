import { type RefObject, useEffect, useState } from 'react'
import { readPref, writePref } from '../../kit/preferences'

/** At this width and below, script and outputs stand one over the other. */
const NARROW = 820

const prefKey = (analysis: string) => `quillmoor.analysis.code:${analysis}`

/** Whether the script shows: as the researcher chose, else unless the outputs need the room. */
export function useCodeShown(
  analysis: string,
  box: RefObject<HTMLElement | null>,
  hasOutputs: boolean,
): { shown: boolean; narrow: boolean; toggle(): void } {
  const [narrow, setNarrow] = useState(false)
  useEffect(() => {
    const element = box.current
    if (!element) return
    const observer = new ResizeObserver(([entry]) => {
      const width = entry?.contentRect.width
      // A tab behind others has none.
      if (width) setNarrow(width <= NARROW)
    })
    observer.observe(element)
    return () => observer.disconnect()
  }, [box])
  const [choice, setChoice] = useState(() => readPref(prefKey(analysis)))
  const shown = choice === null ? !(narrow && hasOutputs) : choice === '1'
  return {
    shown,
    narrow,
    toggle() {
      const next = shown ? '0' : '1'
      setChoice(next)
      writePref(prefKey(analysis), next)
    },
  }
}
