import type { DropKind } from '../../../core/documents/model/drop'
import { type DropRow, isLeft, isTableRow } from './drop-kinds'

/** What others rest on goes in first. */
const ORDER: readonly DropKind[] = [
  'plan',
  'guide',
  'questions',
  'recording',
  'transcript',
  'source',
  'survey',
]

/** The rows to import one after another; of one kind, in the order in which they are listed. */
export const importOrder = (rows: readonly DropRow[]): DropRow[] =>
  rows
    .filter((row) => isLeft(row) && !isTableRow(row))
    .toSorted((a, b) => ORDER.indexOf(a.kind ?? 'skip') - ORDER.indexOf(b.kind ?? 'skip'))
