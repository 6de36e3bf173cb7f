import type { SourceRecord } from '../../documents/model/source'
import type { SessionRecord } from '../../sessions/model/session'
import type { Confidence } from './provenance'
import type { Anchor, Code, Dimension, Note, StudyName } from './records'

/** What Notes may be tagged with. */
export interface NoteTags {
  codes: Code[]
  dimensions: Dimension[]
}

export interface SessionNotes extends NoteTags {
  /** The notes file, also when there is none yet. */
  file: string
  notes: Note[]
}

export interface SourceNotes extends SessionNotes {
  source: SourceRecord
  /** The Document's Markdown. */
  text: string
  /** Ids of Notes whose quote is no longer in the text; they keep their old range. */
  unplaced: string[]
}

export interface NotesOfStudy extends NoteTags {
  study: StudyName
  sessions: {
    session: Pick<
      SessionRecord,
      'id' | 'duplicateOf' | 'name' | 'folder' | 'attributes' | 'timed' | 'stakeholder'
    > & {
      /** It has a recording. */
      media: boolean
    }
    file: string
    notes: Note[]
  }[]
  sources: {
    source: Pick<SourceRecord, 'id' | 'title' | 'folder' | 'kind' | 'date' | 'stakeholder'>
    file: string
    notes: Note[]
    unplaced: string[]
  }[]
  datasets: {
    dataset: { id: string; name: string; folder: string }
    /** What people call each variable, by its id. */
    variables: Record<string, string>
    file: string
    notes: Note[]
  }[]
  /** Ids of Notes that the Study's Findings cite. */
  cited: string[]
}

export interface NoteInput {
  anchor: Anchor
  text?: string
  quote?: string
  /** What the paragraph of a Document said when somebody began to note it without a quote. */
  passage?: string
  speaker?: string | null
  tags?: string[]
}

/** Changes in a Note; absent means as it is, null or blank removes what can go. */
export interface NotePatch extends Partial<Omit<NoteInput, 'passage'>> {
  rationale?: string | null
  confidence?: Confidence | null
}

/** What Notes can be counted by. */
export const NOTE_DIMENSIONS = ['tag', 'session', 'author', 'study'] as const
export type NoteDimension = (typeof NOTE_DIMENSIONS)[number]

export interface NoteQuery {
  filters?: Partial<Record<NoteDimension, string | null>>
  by?: NoteDimension | '' | null
}

export interface NoteCounts {
  /** Those in force. */
  filters: Partial<Record<NoteDimension, string>>
  by: NoteDimension | null
  /** Notes of the Studies looked at, before the other filters. */
  total: number
  matched: number
  /** Sessions that the matched Notes come from, as far as they count. */
  sessions: number
  groups: { key: string; label: string; notes: number; sessions: number }[]
}

/** One whose number somebody else's Session had too. */
export interface RenumberedSession {
  name: string
  from: string
  to: string
  /** Lines that name the old number and may mean either. */
  unclear: { file: string; line: string }[]
}

export interface NoteCommands {
  /** Gives a copied Session an id of its own, and new ones to the Notes that it shares. */
  giveNewId(session: string): SessionRecord
  /** `own` are the moments at which Sessions were imported on this machine. */
  renumberSessions(own: string[]): RenumberedSession[]
  /** In some Findings and Insights, or in all. */
  reciteMovedNotes(files?: string[]): void
  /** Gives Studies the codes with which Notes came there. */
  takeCodesAlong(): void
  /** By a Session's id or folder. */
  readNotes(session: string): SessionNotes
  readStudyNotes(study: string): NotesOfStudy
  readSourceNotes(source: string): SourceNotes
  /** `owner` is a Session, a Document or a Dataset's folder. */
  createNote(owner: string, input: NoteInput): Note
  /** Null when the file's entry doesn't read as a Note. */
  updateNote(id: string, patch: NotePatch, from: NotePatch): Note | null
  deleteNote(id: string): { id: string; file: string }
  queryNotes(query?: NoteQuery): NoteCounts
}
