import { createContext, useContext, useEffect } from 'react'
import type { UnreadableFile } from '../../../core/kernel/model/unreadable-files'

/** What a page couldn't read the last time. */
export interface Unread {
  files: readonly UnreadableFile[]
  /** Why it couldn't be read at all, while it still shows what it read before. */
  error: string | null
}

export interface Page {
  files: readonly UnreadableFile[]
  /** `source` is one of its hooks; null once all is well, or it is gone. */
  tell(source: string, unread: Unread | null): void
}

/** Outside the views, nobody is told. */
export const PageContext = createContext<Page>({ files: [], tell() {} })

/** Tells the page around for as long as it holds. */
export function useUnread(source: string, unread: Unread | null): void {
  const { tell } = useContext(PageContext)
  useEffect(() => tell(source, unread), [tell, source, unread])
  useEffect(() => () => tell(source, null), [tell, source])
}

/** Files of the page around whose contents are missing in it. */
export const useMissingFiles = (): readonly UnreadableFile[] =>
  useContext(PageContext).files.filter(({ isKept }) => !isKept)
