import { describeChange } from '../feed/describe-change'
import { beganWith } from './began-with'
import { mergeHeld } from './merge-held'
import { mergeText } from './merge-text'
import { related } from './related'

/** What `mergeWork` does beside the window. */
export const mergeTasks = {
  mergeText,
  mergeHeld,
  related,
  beganWith,
  describeChange,
}
