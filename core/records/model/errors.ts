import { type ErrorKind, ReadableError } from '../../base/errors'
import type { FieldClash } from '../../base/join/join-fields'

/** What went wrong with a research record, written for the researcher. */
export class StudyError extends ReadableError {}

export class SessionError extends StudyError {}
export class SourceError extends StudyError {}
export class DatasetError extends StudyError {}
export class AnalysisError extends StudyError {}
export class FindingError extends StudyError {}
export class InsightError extends StudyError {}
export class SummaryError extends StudyError {}
export class ReportError extends StudyError {}
export class BoardError extends StudyError {}

/** A brand preset that can't be found or changed so. */
export class BrandError extends ReadableError {}

/** An anchor that breaks a rule; commands pass its message on as a `StudyError`. */
export class NoteError extends ReadableError {}

/** A Note query that asks for something there is no answer to. */
export class QueryError extends ReadableError {}

/** An editor and somebody else changed the same words: the researcher says what holds. */
export class SameWordsError extends ReadableError {
  readonly kind: ErrorKind = 'same-words'

  constructor(readonly clashes: readonly FieldClash[]) {
    super('Somebody else changed the same words meanwhile. Choose what to keep.')
  }
}
