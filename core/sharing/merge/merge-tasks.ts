import { describeChange } from '../feed/describe-change'
import { withoutDeleted, withoutReturned } from './deleted-here'
import { mergeHeld } from './merge-held'
import { mergeText } from './merge-text'
import { related } from './related'

/** What `mergeWork` does beside the window. */
export const mergeTasks = {
  mergeText,
  mergeHeld,
  related,
  withoutDeleted,
  withoutReturned,
  describeChange,
}
