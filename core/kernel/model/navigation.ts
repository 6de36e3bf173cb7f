/** What a tab shows: a view id such as `research.session`, and what it shows there. */
export interface View {
  id: string
  ref: string
  title: string
}

/** Tells tabs and places apart: one for each view and what it shows. */
export const viewKey = ({ id, ref }: Pick<View, 'id' | 'ref'>): string => `view:${id}:${ref}`

export interface ViewPlace {
  /** Seconds into a Session; a character offset in a Document; 0 where there is no timeline. */
  time: number
  /** The item to scroll to and mark. */
  note?: string
  play?: boolean
}

export interface ViewTarget {
  view: View
  at?: ViewPlace
}

export interface FileTarget {
  file: string
  title?: string
}

export type Target = ViewTarget | FileTarget

/** What the researcher has in front, as the agent is told. */
export interface FocusRecord {
  view: string
  name: string
  /** The file or folder behind it; empty when there is none. */
  path: string
}
