import { useEffect } from 'react'
import type { ViewProps } from './view'

/** The tab is called what its page is called, whoever renamed that and wherever. */
export function useTabTitle(
  { target, onRetarget }: Pick<ViewProps, 'target' | 'onRetarget'>,
  title: string | null | undefined,
): void {
  useEffect(() => {
    if (title) onRetarget(target, title)
  }, [target, title, onRetarget])
}
