/**
 * Names the options that `query` takes, with `FILTERS` as the part that narrows Notes, and the
 * shape in which its subjects receive them.
 */
export const FILTERS = ['study', 'tag', 'session', 'author'] as const
export const OPTIONS = ['by', 'split', 'question', ...FILTERS] as const

/** What was typed behind the subject of a query. */
export interface QueryOptions {
  values: Partial<Record<(typeof OPTIONS)[number], string>>
  json: boolean
}

export const QUESTIONS_ON_FINDINGS =
  'Research questions are mapped on Findings, not Notes: `quillmoor query findings --study <study> --question <rq- id>` lists the Findings that answer one.'
