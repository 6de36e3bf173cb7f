import type { PlanFileView, QuestionServed, ShownAmong } from './plan'

/** Inside a Study folder. */
export const SURVEY_FILE = 'plan/survey.md'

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
