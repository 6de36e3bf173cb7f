/** One recent write, so that a teammate can tell whose version a drive brought. */
export interface PresenceMark {
  path: string
  hash: string
  agent: boolean
  at: number
}

export interface PresenceRecord {
  id: string
  name: string
  email: string
  view: string
  title: string
  path: string
  target: { id: string; ref: string } | null
  /** `studies/<folder>` of the path. */
  study: string | null
  /** Milliseconds since the epoch. */
  at: number
  changes: PresenceMark[]
  /** Only on records read from a teammate: not touched for 5 minutes. */
  stale?: boolean
}

export interface FeedLine {
  name: string
  email: string
  agent: boolean
  place: string
  path: string
  study: string | null
  at: number
  what: string
}

export type MergePick = 'ours' | 'theirs' | 'both' | { text: string }

export interface MergeConflict {
  key: string
  label: string
  ours: string
  theirs: string
  /** A clash of lines, which can also be combined; else one of values or items. */
  prose: boolean
}

/** Who wrote a text, where that is known, and when, in milliseconds. */
export interface Written {
  by: string | null
  at: number
}

export interface ConflictCopy {
  copy: string
  original: string
  /** What the Study, Session or other record is called, of which the original is the own file. */
  name?: string
  written: { ours: Written; theirs: Written }
  drive: string
  from: string | null
  conflicts: (MergeConflict & { resolution: MergePick | null })[]
  declined: boolean
  /** It may also be a file of its own: only the researcher can tell. */
  doubtful: boolean
}
