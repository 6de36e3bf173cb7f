import { type RefObject, useEffect, useState } from 'react'
import { useLatest } from '../../kit/use-latest'

/** Where the bar above selected words goes, in the content of the box around them. */
export interface WordsPlace {
  top: number
  left: number
}

/** What is selected on the page, when all of it lies in the box. */
export function selectedRange(box: Element): Range | null {
  const selection = getSelection()
  if (!selection || selection.isCollapsed || selection.rangeCount === 0) return null
  const range = selection.getRangeAt(0)
  return box.contains(range.commonAncestorContainer) ? range : null
}

export function boxOfWords(range: Range, box: Element): WordsPlace {
  const around = box.getBoundingClientRect()
  const words = range.getBoundingClientRect()
  const middle = words.left + words.width / 2 - around.left
  return {
    top: words.top - around.top + box.scrollTop,
    left: Math.min(Math.max(0, middle), around.width),
  }
}

/** Tells what the words selected in a box are, and null once they no longer are. */
export function useSelectedWords<Words>(
  box: RefObject<HTMLElement | null>,
  read: (box: HTMLElement) => Words | null,
  onSelection: (words: Words | null) => void,
): Words | null {
  const [words, setWords] = useState<Words | null>(null)
  const latest = useLatest({ read, onSelection })
  useEffect(() => {
    const tell = () => {
      const now = box.current && latest.current.read(box.current)
      setWords(now)
      latest.current.onSelection(now)
    }
    document.addEventListener('selectionchange', tell)
    // The browser tells a moment later: a quick hand has pressed the key for these words by then.
    document.addEventListener('keydown', tell, { capture: true })
    return () => {
      document.removeEventListener('selectionchange', tell)
      document.removeEventListener('keydown', tell, { capture: true })
      latest.current.onSelection(null)
    }
  }, [box, latest])
  return words
}
