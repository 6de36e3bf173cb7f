import type { Note, SourceAnchor } from '../../../core/records/model/records'

/** Whether a Note stands on a Document's passage. */
export const onSource = (note: Note): note is Note & { anchor: SourceAnchor } =>
  note.anchor.kind === 'source'
