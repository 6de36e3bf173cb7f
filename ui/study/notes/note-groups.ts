import { DOCUMENT_KIND, DOCUMENT_KINDS } from '../../../core/documents/model/document-kinds'
import type { View } from '../../../core/kernel/model/navigation'
import type { NotesOfStudy } from '../../../core/records/model/note-records'
import type { Note } from '../../../core/records/model/records'
import { sessionView } from '../../../core/sessions/model/session'

/** What Notes can be taken on, in the order of the Kind filter. */
export const NOTE_KINDS = [
  { value: 'session', label: 'Research sessions' },
  { value: 'stakeholder-session', label: 'Stakeholder Sessions' },
  ...DOCUMENT_KINDS.map((kind) => ({ value: kind, label: DOCUMENT_KIND[kind].plural })),
  { value: 'dataset', label: 'Datasets' },
] as const

/** The Notes of one Session, Document or Dataset. */
export interface NoteGroup {
  owner: { id: string; folder: string }
  name: string
  kind: (typeof NOTE_KINDS)[number]['value']
  /** What tells it from its neighbours; may be empty. */
  detail: string
  icon: string
  view: View
  timed: boolean
  /** What pressing one of its Notes does. */
  opens: string
  notes: readonly Note[]
  /** Ids of Notes whose passage isn't in the text any more. */
  unplaced: readonly string[]
  /** Of a Dataset: the names of its variables, by id. */
  variables?: Readonly<Record<string, string>>
}

const joined = (...parts: (string | null | false)[]): string => parts.filter(Boolean).join(' · ')

export const groupsOf = ({ sessions, sources, datasets }: NotesOfStudy): NoteGroup[] => [
  ...sessions.map(({ session, notes }): NoteGroup => {
    const { id, folder, name, stakeholder, media, timed, attributes } = session
    return {
      owner: { id, folder },
      name,
      kind: stakeholder ? 'stakeholder-session' : 'session',
      detail: stakeholder ? 'Stakeholder' : joined(id, ...Object.values(attributes)),
      icon: media ? 'video' : 'file',
      view: sessionView(session),
      timed,
      opens: media ? 'Watch this moment in its Session' : 'Show this line in its Session',
      notes,
      unplaced: [],
    }
  }),
  ...sources.map(({ source, notes, unplaced }): NoteGroup => {
    const { id, folder, title, kind, stakeholder, date } = source
    return {
      owner: { id, folder },
      name: title,
      kind,
      detail: joined(DOCUMENT_KIND[kind].label, stakeholder, kind === 'diary-entry' && date),
      icon: DOCUMENT_KIND[kind].icon,
      view: { id: 'research.source', ref: id || folder, title },
      timed: true,
      opens: 'Show this passage in its Document',
      notes,
      unplaced,
    }
  }),
  ...datasets.map(
    ({ dataset: { id, folder, name }, notes, variables }): NoteGroup => ({
      owner: { id, folder },
      name,
      kind: 'dataset',
      detail: '',
      icon: 'dataset',
      view: { id: 'research.dataset', ref: folder, title: name },
      timed: true,
      opens: 'Open its Dataset',
      notes,
      unplaced: [],
      variables,
    }),
  ),
]
