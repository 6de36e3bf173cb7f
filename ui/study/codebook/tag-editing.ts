import type { CountedCode, Dimension } from '../../../core/records/model/records'
import type { RowAction } from './CodebookRow'

export type Tags = Dimension<CountedCode>

/** Ids of a dimension or a value; without one, a new dimension. */
export interface Open {
  id?: string
  action: RowAction | 'add'
}

/** What every list and form of the general tags needs. */
export interface Editing {
  open: Open | null
  setOpen(open: Open | null): void
  /** Closes what is open once the change is made. */
  run(change: Promise<unknown>): Promise<void>
  /** For what is done with one press: a failure is told below the window. */
  runNow(change: Promise<unknown>): Promise<void>
}

/** What is typed for new ones is kept as that. */
export const NEW_DIMENSION = 'new dimension'
export const newValueId = (dimension: string): string => `new value of ${dimension}`

/** What a form is open on. */
export const editedIn = (open: Open | null): string | null =>
  (open?.action === 'edit' && open.id) || null

export interface ItemProps {
  dimension: Tags
  editing: Editing
}
