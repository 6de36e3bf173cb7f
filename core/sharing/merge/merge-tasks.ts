import { describeChange } from '../feed/describe-change'
import { commonStart, holdsAll } from './common-start'
import { mergeText } from './merge-text'
import { related } from './related'

/** What `mergeWork` does beside the window. */
export const mergeTasks = { mergeText, related, commonStart, holdsAll, describeChange }
