import { syncerOf } from '../git/git-syncer'
import { gitAddress } from '../git/team-space'
import type { Handlers } from './handler'

export const gitHandlers: Handlers<'git'> = {
  'git:syncView': ({ app }) => syncerOf(app).current(),
  'git:address': ({ app }) => gitAddress(app),
  'git:sync': ({ app }) => syncerOf(app).sync(),
  'git:syncAnyway': ({ app }) => syncerOf(app).syncAnyway(),
  'git:keepOut': ({ app }, path) => syncerOf(app).keepOut(path),
  'git:lfs': ({ app }) => syncerOf(app).lfs(),
  'git:turnOnLfs': ({ app }) => syncerOf(app).turnOnLfs(),
  'git:finishMerge': ({ app }, picks) => syncerOf(app).finishMerge(picks),
  'git:undoPull': ({ app }) => syncerOf(app).undoPull(),
  'git:allow': ({ app }, question) => syncerOf(app).allow(question),
}
