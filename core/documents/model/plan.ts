/** Inside a Study folder. */
export const GUIDE_FILE = 'plan/discussion-guide.md'
export const SURVEY_FILE = 'plan/survey.md'

/** A research question as its plan document states it. */
export interface ResearchQuestion {
  /** `rq-…`. */
  id: string
  text: string
  /** `RQ 1`, numbered across the Study's plan documents. */
  label: string
  /** The plan document's Workspace path. */
  file: string
}

export type QuestionServed = Pick<ResearchQuestion, 'id' | 'label' | 'text'>

interface PlanFileView {
  study: { id: string; name: string; path: string }
  /** Null while the Study has no such file. */
  file: string | null
  /** Ids of the research questions that nothing in the file serves. */
  uncovered: string[]
}

export interface GuideSection {
  /** Of its heading, from 0. */
  line: number
  level: number
  title: string
  /** The id of the research question it serves. */
  question: string | null
}

export interface GuideContent extends PlanFileView {
  sections: GuideSection[]
  questions: QuestionServed[]
}

export type QuestionType = 'single' | 'multiple' | 'scale' | 'open'

export interface Scale {
  min: number
  max: number
  /** Empty when the end has no label. */
  minLabel: string
  maxLabel: string
}

/** What a scale question without a range of its own means. */
export const DEFAULT_SCALE: Scale = { min: 1, max: 5, minLabel: '', maxLabel: '' }

export const SCALE_PROBLEM = 'A scale runs from a whole number to a larger one, such as 1–5.'

export const isScale = ({ min, max }: Pick<Scale, 'min' | 'max'>): boolean =>
  Number.isInteger(min) && Number.isInteger(max) && min < max

export interface SurveyQuestion {
  /** Of its heading, from 0. */
  line: number
  level: number
  text: string
  /** The id of the research question it serves. */
  question: string | null
  /** Null when there is no Type line, or one that says something else. */
  type: QuestionType | null
  typeText: string | null
  scale: Scale | null
  options: string[]
  /** The innermost heading that it stands under. */
  group: string | null
  /** It asks about the respondent. */
  profile: boolean
}

export interface SurveyContent extends PlanFileView {
  questions: SurveyQuestion[]
  researchQuestions: QuestionServed[]
}

export interface PlanImportRequest {
  /** A Study's id or folder. */
  study: string
  /** Absolute path. */
  source: string
  kind: 'plan' | 'guide'
  /** Take the file out of its place in the Workspace instead of copying it. */
  move?: boolean
}

export interface PlanImport {
  path: string
  /** It became the Study's plan. */
  isPlan: boolean
  /** It was added to the end of the guide that was there. */
  appended?: true
  questions: number
}

export interface SurveyImportRequest {
  study: string
  source: string
  /** What to do with survey questions that are there already. */
  existing?: 'append' | 'replace'
  move?: boolean
}

export interface SurveyImport {
  path: string
  /** Workspace path of the Word or PDF file kept beside it. */
  original: string | null
  appended?: true
  questions: number
  /** How many of them got a type. */
  typed: number
}

/** Which item it was of all that were shown, to find it again once somebody reworded it. */
export interface ShownAmong {
  titles: string[]
  at: number
}

export interface SurveyQuestionEdit extends SurveyFields {
  study: string
  /** The question as last shown. */
  line: number
  text: string
  among?: ShownAmong
}

/** What can be set beside a question's text; what is absent stays as it is. */
export interface SurveyFields {
  question?: string | null
  type?: QuestionType
  scale?: Scale
  options?: string[]
}
