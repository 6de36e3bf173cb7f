import type { DocumentCommands } from '../../documents/model/commands'
import type { AnalysisCommands } from '../../quant/model/analysis-commands'
import type { DatasetCommands } from '../../quant/model/dataset-commands'
import type { ConsoleCommands } from '../../quant/model/r-console'
import type { RSetupCommands } from '../../quant/model/r-setup'
import type { ReportCommands } from '../../reports/model/commands'
import type { SessionCommands } from '../../sessions/model/commands'
import type { CodebookCommands } from './codebook-records'
import type { InsightCommands } from './insight-records'
import type { NoteCommands } from './note-records'
import type { OverviewCommands } from './overview-records'
import type { Study } from './records'
import type { SummaryCommands } from './summary-records'
import type { SynthesisCommands } from './synthesis-records'

/** A Study is named by its id or folder. */
export interface StudyCommands {
  listStudies(): Study[]
  createStudy(name: string): Study
  renameStudy(study: string, name: string, from: string): Study
  /** False restores it. */
  archiveStudy(study: string, archived?: boolean): Study
}

/**
 * Every command of the research module as the page calls it. One that changes a text or a list takes
 * as its last argument, `from`, what the editor began with: it is joined with what others wrote
 * meanwhile, and fails as `same-words` where both changed the same words.
 */
export interface ResearchModuleCommands
  extends StudyCommands,
    CodebookCommands,
    NoteCommands,
    SummaryCommands,
    SynthesisCommands,
    InsightCommands,
    OverviewCommands,
    SessionCommands,
    DocumentCommands,
    DatasetCommands,
    AnalysisCommands,
    RSetupCommands,
    ConsoleCommands,
    ReportCommands {}
