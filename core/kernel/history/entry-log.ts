import type {
  HistoryEntry,
  HistoryEvent,
  HistoryFile,
  HistoryHeader,
  HistoryMove,
} from '../model/history'

export interface EntryLog {
  header: HistoryHeader
  events: HistoryEvent[]
}

/** Lines cut short by a killed process are left out; null when the header is gone. */
export function parseLog(text: string): EntryLog | null {
  const [header, ...events] = text.split('\n').flatMap((line) => {
    try {
      const value: unknown = JSON.parse(line)
      return typeof value === 'object' && value !== null ? [value] : []
    } catch {
      return []
    }
  })
  return header && 'id' in header && header.id
    ? { header: header as HistoryHeader, events: events as HistoryEvent[] }
    : null
}

/** One entry as it is listed: each file once, from its first version to its last. */
export function summarise({ header, events }: EntryLog): HistoryEntry {
  const files = new Map<string, Omit<HistoryFile, 'kind'>>()
  const entry: HistoryEntry = { ...header, files: [], moves: [] }
  for (const event of events) {
    if ('before' in event) {
      if (!files.has(event.path)) files.set(event.path, { path: event.path, before: event.before })
    } else if ('after' in event) {
      const file = files.get(event.path)
      if (file) file.after = event.after
    } else if ('from' in event) entry.moves.push({ from: event.from, to: event.to })
    else if ('undoneBy' in event) entry.undoneBy = event.undoneBy
  }
  for (const file of files.values())
    if (file.before !== file.after) entry.files.push({ ...file, kind: kindOf(file) })
  return entry
}

const kindOf = ({ before, after }: Omit<HistoryFile, 'kind'>): HistoryFile['kind'] =>
  before === null ? 'added' : after === null ? 'deleted' : 'changed'

export interface FileChange {
  path: string
  before: string | null
  /** Undefined when no version was kept after the change. */
  after?: string | null
}

export type Change = FileChange | HistoryMove

/** What an entry did, in order. A path that was moved away in between is there twice. */
export function changesOf(events: HistoryEvent[]): Change[] {
  const changes: Change[] = []
  for (const event of events) {
    if ('before' in event) changes.push({ path: event.path, before: event.before })
    else if ('after' in event) {
      const change = changes.findLast((each) => 'path' in each && each.path === event.path)
      if (change) Object.assign(change, { after: event.after })
    } else if ('from' in event) changes.push({ from: event.from, to: event.to })
  }
  return changes.filter((change) => 'from' in change || change.before !== change.after)
}

export const isWithin = (folder: string, path: string): boolean =>
  path === folder || path.startsWith(`${folder}/`)

export const areApart = (a: string, b: string): boolean => !isWithin(a, b) && !isWithin(b, a)
