/*
 * Builds the reference text that is put to the agent, either for selected words or for a single
 * note. Both ways name the study and the document through `where` and leave the format to
 * `passageReference`.
 */
import { SOURCE_TEXT, type SourceRecord } from '../../../core/documents/model/source'
import type { Range } from '../../../core/records/model/passages'
import { studyRef } from '../../../core/records/model/records'
import { passageReference } from '../../kit/agent-reference'
import type { PassageSelection } from './passage-selection'
import type { PassageNote } from './SourceText'

/** What commands call a Document: its id, or its folder when it has none. */
export const sourceRef = ({ id, folder }: Pick<SourceRecord, 'id' | 'folder'>): string =>
  id || folder

const where = (source: SourceRecord) => ({
  study: studyRef(source.study),
  source: sourceRef(source),
})

/**
 * Ends are exclusive, so ranges that only touch don't overlap: 0 to 5 and 5 to 10 share nothing, 9
 * to 12 and 5 to 10 share one character.
 */
const overlaps = (range: Range, { start, end }: Range): boolean =>
  range.start < end && range.end > start

/** Selected words, and the Notes on them. */
export const askAboutPassage = (
  source: SourceRecord,
  notes: readonly PassageNote[],
  { start, end, quote }: PassageSelection,
): string =>
  passageReference({
    ...where(source),
    notes: notes.filter(({ anchor }) => overlaps(anchor, { start, end })).map(({ id }) => id),
    start,
    end,
    quote,
    file: `${source.folder}/${SOURCE_TEXT}`,
  })

/**
 * A note without a quote is represented by its own text. Here the caller names the file.
 */
export const askAboutSourceNote = (
  source: SourceRecord,
  { id, anchor, quote, text }: PassageNote,
  file: string,
): string =>
  passageReference({
    ...where(source),
    notes: [id],
    start: anchor.start,
    end: anchor.end,
    quote: quote || text,
    file,
  })
