/*
 * Lists and undoes what the open Workspace's history holds, and passes undo of typing to the
 * window.
 */
import { isListed } from '../../core/kernel/model/history'
import { takeBackCodes } from '../moved-notes'
import type { Handlers } from './handler'

export const historyHandlers: Handlers<'history'> = {
  'history:list': async ({ workspace }) => (await workspace().history.list()).filter(isListed),
  'history:outOfReach': ({ workspace }) => workspace().history.outOfReach(),
  'history:undo': async ({ workspace }, id, force) => {
    // Fetched once, before the waits, so both steps act on the same Workspace.
    const here = workspace()
    const outcome = await here.undo(id, { force })
    // Needs the undone entry, so it runs after a successful undo only.
    if (outcome.undone) await takeBackCodes(here, outcome.entry)
    return outcome
  },
  'history:nativeUndo': ({ app }) => app.window?.undoTyping(),
}
