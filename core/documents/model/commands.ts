/*
 * Lists what can be asked of Documents, plans, guides and surveys, with the arguments and results
 * of each, as types only; `documentCommands` has the functions under the same names. Changes to a
 * guide or survey say what the caller last saw, and give back the file with its new list.
 */
import type { SessionRecord } from '../../sessions/model/session'
import type { DropItem } from './drop'
import type { GuideContent, GuideSection, PlanImport, PlanImportRequest, ShownAmong } from './plan'
import type { SourceProbe, SourceRecord, SourceRequest, SourceTranscriptCheck } from './source'
import type {
  SurveyContent,
  SurveyFields,
  SurveyImport,
  SurveyImportRequest,
  SurveyQuestion,
  SurveyQuestionEdit,
} from './survey'

export interface ConvertedSource {
  session: SessionRecord
  /** Notes found again in the transcript. */
  moved: number
  /** Notes placed by their position in the text instead. */
  unplaced: { id: string; text: string }[]
}

/** `source` is a Document's id, folder or `source.yaml`; `study` a Study's id or folder. */
export interface DocumentCommands {
  probeSource(path: string): SourceProbe
  importSource(request: SourceRequest): SourceRecord
  listSources(study: string): SourceRecord[]
  readSource(source: string): SourceRecord
  renameSource(source: string, title: string, from: string): SourceRecord
  /**
   * `named` is both values or neither: a stakeholder without `from` doesn't compile.
   */
  setSourceKind(
    source: string,
    kind: string,
    ...named: [] | [stakeholder: string, from: string]
  ): SourceRecord
  setSourceDate(source: string, date?: string | null): SourceRecord
  detectDrop(paths: string[]): DropItem[]
  /** The researcher no longer waits for `detectDrop`. */
  cancelDetectDrop(): void
  /**
   * `segments`, `speakers` and `timed` can be read only once `convertible` is known to be true,
   * `reason` only when it is false.
   */
  checkSourceTranscript(source: string): SourceTranscriptCheck
  convertSourceToSession(source: string): ConvertedSource

  giveQuestionIds(study?: string): { pinned: number }
  startPlan(study: string): { file: string }
  importPlanDoc(request: PlanImportRequest): PlanImport
  guideView(study: string): GuideContent
  startGuide(study: string): { file: string }
  setGuideQuestion(request: {
    study: string
    /** The section as last shown. */
    line: number
    /**
     * The line alone isn't enough: with two lines added above, what was shown at 12 now stands at
     * 14.
     */
    title: string
    among?: ShownAmong
    question: string | null
  }): { file: string; sections: GuideSection[] }
  surveyView(study: string): SurveyContent
  startSurvey(study: string): { file: string }
  /**
   * What the request leaves out stays as it is; `from` has the same optional fields.
   */
  editSurveyQuestion(
    request: SurveyQuestionEdit,
    from: SurveyFields,
  ): { file: string; questions: SurveyQuestion[] }
  surveyWritten(study: string): boolean
  importSurveyDoc(request: SurveyImportRequest): SurveyImport
}
