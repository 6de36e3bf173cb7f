import { syncerOf } from '../git/git-syncer'
import { goOnWithout, nameNobody, privateWords } from '../git/private-names'
import { gitAddress, signInAt } from '../git/team-space'
import type { Handlers } from './handler'

export const gitHandlers: Handlers<'git'> = {
  'git:syncView': ({ app }) => syncerOf(app).current(),
  'git:address': ({ app }) => gitAddress(app),
  'git:signInCommand': ({ app }, address) => signInAt(app, address),
  'git:sync': ({ app }) => syncerOf(app).sync(),
  'git:syncAnyway': ({ app }) => syncerOf(app).syncAnyway(),
  'git:keepOut': ({ app }, path) => syncerOf(app).keepOut(path),
  'git:lfs': ({ app }) => syncerOf(app).lfs(),
  'git:turnOnLfs': ({ app }) => syncerOf(app).turnOnLfs(),
  'git:finishMerge': ({ app }, picks) => syncerOf(app).finishMerge(picks),
  'git:undoPull': ({ app }) => syncerOf(app).undoPull(),
  'git:allow': ({ app }, question) => syncerOf(app).allow(question),
  'git:privateWords': ({ workspace }) => privateWords(workspace()),
  'git:nameNobody': ({ workspace }, values) => nameNobody(workspace(), values),
  'git:goOnWithout': ({ workspace }, namespaces) => goOnWithout(workspace(), namespaces),
}
