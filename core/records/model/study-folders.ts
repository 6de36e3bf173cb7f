/** The folders of a new Study, in the order they are made. */
export const STUDY_FOLDERS = [
  'plan',
  'sessions',
  'sources',
  'surveys',
  'analyses',
  'synthesis',
  'reports',
] as const
