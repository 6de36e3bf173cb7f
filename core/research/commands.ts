import type { CommandsOf } from '../kernel/model/module'
import type { CodebookCommands } from '../records/model/codebook-records'
import type { StudyCommands } from '../records/model/commands'
import type { NoteCommands } from '../records/model/note-records'
import type { SummaryCommands } from '../records/model/summary-records'
import { listStudies } from '../records/studies/list-studies'
import { archiveStudy, createStudy } from '../records/studies/study-commands'
import {
  createCode,
  deleteCode,
  mergeCodes,
  readCodebook,
  updateCode,
} from './codebook/code-commands'
import { takeCodesAlong } from './codebook/codes-of-moved-notes'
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
import { reciteMovedNotes } from './evidence/recite-moved-notes'
import { renameStudyAndFilters } from './insights/renamed-study'
import { giveNewId } from './notes/copied-session'
import { queryNotes } from './notes/count-notes'
import { readSourceNotes } from './notes/document-notes'
import { createNote, deleteNote, updateNote } from './notes/note-commands'
import { renumberSessions } from './notes/renumbered-sessions'
import { readNotes, readStudyNotes } from './notes/study-notes'
import { readSummary } from './summaries/session-summary'
import { markSummaryCurrent, writeSummary } from './summaries/summary-commands'

/** Studies, the Codebook, Notes and Session summaries. */
export const recordCommands: CommandsOf<
  StudyCommands & CodebookCommands & NoteCommands & SummaryCommands
> = {
  listStudies,
  createStudy,
  renameStudy: renameStudyAndFilters,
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

  giveNewId,
  renumberSessions,
  reciteMovedNotes,
  takeCodesAlong,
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
