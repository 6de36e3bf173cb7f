import type { StudyName } from '../../records/model/records'
import type { AnalysisRecord, QuantResult, RunOutcome } from './analysis-records'
import type { OutputContent } from './output-content'
import type { OutputFormat } from './output-formats'

export interface StudyAnalyses {
  study: StudyName
  analyses: AnalysisRecord[]
  /** How many the Study has. */
  datasets: number
}

/** An output as its Analysis's page shows it. */
export interface OutputView extends Omit<OutputContent, 'png'> {
  result: QuantResult
  /** Its description was written for an earlier version of it. */
  outdated: boolean
  /** What it can be saved as. */
  formats: OutputFormat[]
  /** Why it can't be shown. */
  missing?: string
}

export interface AnalysisPage {
  study: StudyName
  analysis: AnalysisRecord
  /** The text of its `analysis.R`; null when that is gone, as what it saved is still here. */
  script: string | null
  outputs: OutputView[]
}

export interface ExportedOutput {
  /** The file name to offer. */
  name: string
  data: Uint8Array
}

/**
 * An Analysis is named by its folder or a file in it, a Study by its id or
 * folder, an output by its `qr-` id.
 */
export interface AnalysisCommands {
  studyAnalyses(study: string): StudyAnalyses
  analysisPage(analysis: string): AnalysisPage
  /** `dataset` is what its script reads first: a folder, its last part, or an id. */
  newAnalysis(study: string, name: string, dataset?: string): AnalysisRecord
  /** What goes wrong in R is told in the answer; what R printed is in the job's log. */
  runAnalysis(analysis: string): Omit<RunOutcome, 'console'>
  /** An empty text takes the description away. */
  describeOutput(
    analysis: string,
    output: string,
    description: string,
    from: string,
  ): AnalysisRecord
  exportOutput(analysis: string, output: string, format: string): ExportedOutput
}
