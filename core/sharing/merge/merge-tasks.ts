import { commonStart } from './common-start'
import { mergeText } from './merge-text'
import { related } from './related'

/** What `mergeWork` does beside the window. */
export const mergeTasks = { mergeText, related, commonStart }

export type MergeTasks = typeof mergeTasks
