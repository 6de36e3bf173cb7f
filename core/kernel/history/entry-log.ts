import type { HistoryEntry, HistoryEvent, HistoryFile, HistoryHeader } from '../model/history'
import { ownerByLabel } from './labels'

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
    ? { header: withOwner(header as HistoryHeader), events: events as HistoryEvent[] }
    : null
}

function withOwner(header: HistoryHeader): HistoryHeader {
  const owner = ownerByLabel(header.label) ?? header.owner
  return owner ? { ...header, owner } : header
}

export const isUndone = ({ events }: EntryLog): boolean =>
  events.some((event) => 'undoneBy' in event)

/** One entry as it is listed: each file once, from its first version to its last. */
export function asListed({ header, events }: EntryLog): HistoryEntry {
  const files = new Map<string, Omit<HistoryFile, 'kind'>>()
  const entry: HistoryEntry = { ...header, files: [], moves: [] }
  for (const event of events) {
    if ('before' in event) {
      const { path, before } = event
      const known = files.get(path)
      // Until the entry changed the file itself, what others did to it is theirs.
      if (!known || known.before === known.after) files.set(path, { path, before })
    } else if ('after' in event) {
      const file = files.get(event.path)
      // What a change that came to nothing found may be others', too.
      if (file && !('unmade' in event && 'after' in file)) file.after = event.after
    } else if ('from' in event) entry.moves.push({ from: event.from, to: event.to })
    else if ('undoneBy' in event) entry.undoneBy = event.undoneBy
  }
  for (const file of files.values())
    if (file.before !== file.after) entry.files.push({ ...file, kind: kindOf(file) })
  return entry
}

const kindOf = ({ before, after }: Omit<HistoryFile, 'kind'>): HistoryFile['kind'] =>
  before === null ? 'added' : after === null ? 'deleted' : 'changed'
