import { describeChange } from '../feed/describe-change'
import { beganWith } from './began-with'
import { mergeHeld } from './merge-held'
import { mergeText } from './merge-text'
import { likeness, related } from './related'

/** What `mergeWork` does beside the window. */
export const mergeTasks = {
  mergeText,
  mergeHeld,
  related,
  likeness,
  beganWith,
  describeChange,
}
