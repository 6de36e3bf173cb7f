/*
 * Holds what a dropped file can be and the rules that the dialog and the run share. `rowOf` turns
 * a detected item into a row that the researcher can change; `isLeft` and `isTableRow` then divide
 * the rows between the run and the dialog for tables. `destination` only describes what
 * `importRow` does, and no type ties the two, so a change to one needs the other changed as well.
 */
import { type DocumentKind, supportOf } from '../../../core/documents/model/document-kinds'
import type { DropItem, DropKind } from '../../../core/documents/model/drop'
import { isDatasetFile } from '../../../core/reading/model/formats'

/**
 * The Record type asks for an entry for each kind, so a new kind without a label doesn't compile.
 */
export const DROP_KINDS: Record<DropKind, { label: string; icon: string }> = {
  recording: { label: 'Recording', icon: 'video' },
  transcript: { label: 'Transcript', icon: 'file' },
  plan: { label: 'Research plan', icon: 'file' },
  guide: { label: 'Discussion guide', icon: 'guide' },
  questions: { label: 'Survey questions', icon: 'survey' },
  survey: { label: 'Dataset', icon: 'file' },
  source: { label: 'Document', icon: 'file' },
  skip: { label: 'Don’t import', icon: 'file' },
}

/**
 * A row goes from waiting to working, then to done or to the object with the error text shown in
 * the row. A retry sets a failed row to working again.
 */
export type DropStatus = 'waiting' | 'working' | 'done' | { failed: string }

/** A dropped file and what the researcher made of it. */
export interface DropRow {
  /**
   * Kept as detected; choices go into the fields below, so the view can tell a changed type from
   * the detected one.
   */
  item: DropItem
  /** Null until it is chosen. */
  kind: DropKind | null
  /**
   * Used only while the kind is 'source'.
   */
  document: DocumentKind
  /**
   * Used only for recordings and transcripts.
   */
  stakeholder: boolean
  status: DropStatus
}

/**
 * An item that has to be asked about starts with null, even though it carries a guess, so the
 * guess can't be imported unseen.
 */
export const rowOf = (item: DropItem): DropRow => ({
  item,
  kind: item.ask ? null : item.kind,
  document: item.document,
  stakeholder: item.stakeholder,
  status: 'waiting',
})

export const isSession = (kind: DropKind | null): boolean =>
  kind === 'recording' || kind === 'transcript'

/** It becomes a Dataset, which asks questions of its own. */
export const isTableRow = ({ kind, item }: Pick<DropRow, 'kind' | 'item'>): boolean =>
  kind === 'survey' && isDatasetFile(item.name)

/**
 * A failed row is still left, which is what makes a retry possible, and so is one without a type.
 */
export const isLeft = ({ kind, status }: DropRow): boolean => kind !== 'skip' && status !== 'done'

/** What happens to survey questions that the Study has. */
export type SurveyMode = 'append' | 'replace'

/** Where a file goes; `survey` is what the first questionnaire does to the questions there. */
export function destination(
  { kind, stakeholder, document, item: { name } }: DropRow,
  survey: SurveyMode | 'after-another' | null,
): string {
  const apart = ': cited apart, never counted'
  const added = {
    append: ', added to their end',
    replace: ', replacing them',
    'after-another': ', after the questionnaire above',
  }
  switch (kind) {
    case null:
      return 'Choose what it is to import it'
    case 'recording':
      return stakeholder ? `→ New stakeholder Session${apart}` : '→ New Session'
    case 'transcript':
      return stakeholder
        ? `→ New stakeholder Session without media${apart}`
        : '→ New Session without media'
    case 'plan':
      return '→ plan/ as Markdown: the plan if the Study has none yet, else next to it'
    case 'guide':
      return '→ Discussion Guide (plan/discussion-guide.md), added to its end if the Study has one'
    case 'questions': {
      // Ignores case, so "Q.DOCX" gets the remark and "q.md" doesn't.
      const original = /\.(docx|pdf)$/i.test(name) ? ', the original kept beside it' : ''
      return `→ Survey Questions (plan/survey.md)${survey ? added[survey] : ''}${original}`
    }
    case 'survey':
      // The same test as in `isTableRow`: a 'survey' row that fails it, such as "numbers.txt",
      // stays in the run and goes in as a source.
      return isDatasetFile(name)
        ? '→ Datasets: you check its columns and personal data next'
        : '→ Source: only CSV, Excel and SPSS files import as a Dataset'
    case 'source':
      return supportOf(document) ? `→ Document${apart}` : '→ Document: cited, never counted'
    case 'skip':
      return 'Not imported'
  }
}
