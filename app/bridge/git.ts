import { type Handlers, notYet } from './handler'

export const gitHandlers: Handlers<'git'> = {
  'git:syncView': () => ({
    step: null,
    status: null,
    last: null,
    fetchProblem: null,
    merge: null,
    incoming: [],
  }),
  'git:address': () => null,
  'git:sync': notYet('Sync'),
  'git:syncAnyway': () => undefined,
  'git:keepOut': notYet('Sync'),
  'git:lfs': () => null,
  'git:turnOnLfs': notYet('Sync'),
  'git:finishMerge': notYet('Sync'),
  'git:undoPull': notYet('Sync'),
}
