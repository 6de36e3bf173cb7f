/*
 * Answers the page's Git requests in two ways. Those about syncing, merging and large files go
 * through the app, mostly to its one `app.git` object; those about what a Sync stopped at work on
 * the open Workspace.
 */
import { goOnWithout } from '../git/lost-answers'
import { nameNobody, privateWords } from '../git/private-names'
import { gitAddress, signInAt } from '../git/team-space'
import { sendAsTheyAre, waitingTables } from '../git/waiting-tables'
import type { Handlers } from './handler'

/**
 * Handlers that call `workspace()` fail when none is open or the page meant an earlier one.
 * `git:waitingTables` also needs the last result held in the sync view, so its answer depends on
 * both.
 */
export const gitHandlers: Handlers<'git'> = {
  'git:syncView': ({ app }) => app.git.shown.current(),
  'git:address': ({ app }) => gitAddress(app),
  'git:signInCommand': ({ app }, address) => signInAt(app, address),
  'git:sync': ({ app }) => app.git.sync(),
  'git:syncAnyway': ({ app }) => app.git.syncAnyway(),
  'git:keepOut': ({ app }, path) => app.git.keepOut(path),
  'git:lfs': ({ app }) => app.git.lfs(),
  'git:turnOnLfs': ({ app }) => app.git.turnOnLfs(),
  'git:finishMerge': ({ app }, picks) => app.git.finishMerge(picks),
  'git:undoPull': ({ app }) => app.git.undoPull(),
  'git:allow': ({ app }, question) => app.git.allow(question),
  'git:privateWords': ({ workspace }) => privateWords(workspace()),
  'git:nameNobody': ({ workspace }, values) => nameNobody(workspace(), values),
  'git:waitingTables': ({ app, workspace }) =>
    waitingTables(workspace(), app.git.shown.current().last),
  'git:sendAsTheyAre': ({ workspace }, hashes) => sendAsTheyAre(workspace(), hashes),
  'git:goOnWithout': ({ workspace }, namespaces) => goOnWithout(workspace(), namespaces),
}
