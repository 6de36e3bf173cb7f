import { describeChange } from '../feed/describe-change'
import { commonStart } from './common-start'
import { mergeText } from './merge-text'
import { related } from './related'

/** What `mergeWork` does beside the window. */
export const mergeTasks = { mergeText, related, commonStart, describeChange }

export type MergeTasks = typeof mergeTasks
