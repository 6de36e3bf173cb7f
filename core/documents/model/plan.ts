/** Inside a Study folder. */
export const GUIDE_FILE = 'plan/discussion-guide.md'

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

export interface PlanFileView {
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

/** Which item it was of all that were shown, to find it again once somebody reworded it. */
export interface ShownAmong {
  titles: string[]
  at: number
}
