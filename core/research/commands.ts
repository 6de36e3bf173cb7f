import type { CommandsOf } from '../kernel/model/module'
import {
  createCode,
  deleteCode,
  mergeCodes,
  readCodebook,
  updateCode,
} from './codebook/code-commands'
import {
  addStarterDimensions,
  createDimension,
  deleteDimension,
  mergeDimensions,
  moveDimension,
  updateDimension,
} from './codebook/dimension-commands'
import {
  createDimensionValue,
  deleteDimensionValue,
  mergeDimensionValues,
  moveDimensionValue,
  updateDimensionValue,
} from './codebook/value-commands'
import type { CodebookCommands } from './model/codebook-records'
import type { StudyCommands } from './model/commands'
import type { NoteCommands } from './model/note-records'
import type { SummaryCommands } from './model/summary-records'
import { readSourceNotes } from './notes/document-notes'
import { createNote, deleteNote, updateNote } from './notes/note-commands'
import { queryNotes } from './notes/note-query'
import { readNotes, readStudyNotes } from './notes/study-notes'
import { archiveStudy, createStudy, renameStudy } from './studies/study-commands'
import { listStudies } from './studies/study-file'
import { readSummary } from './summaries/session-summary'
import { markSummaryCurrent, writeSummary } from './summaries/summary-commands'

/** Studies, the Codebook, Notes and Session summaries. */
export const recordCommands: CommandsOf<
  StudyCommands & CodebookCommands & NoteCommands & SummaryCommands
> = {
  listStudies,
  createStudy,
  renameStudy,
  archiveStudy,

  readCodebook,
  createCode,
  updateCode,
  mergeCodes,
  deleteCode,

  createDimension,
  updateDimension,
  moveDimension,
  mergeDimensions,
  deleteDimension,
  addStarterDimensions,
  createDimensionValue,
  updateDimensionValue,
  moveDimensionValue,
  mergeDimensionValues,
  deleteDimensionValue,

  readNotes,
  readStudyNotes,
  readSourceNotes,
  createNote,
  updateNote,
  deleteNote,
  queryNotes,

  readSummary,
  writeSummary,
  markSummaryCurrent,
}
