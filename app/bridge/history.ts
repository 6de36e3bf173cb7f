import { isListed } from '../../core/kernel/model/history'
import type { Handlers } from './handler'

export const historyHandlers: Handlers<'history'> = {
  'history:list': async ({ workspace }) => (await workspace().history.list()).filter(isListed),
  'history:inTrash': ({ workspace }) => workspace().history.inTrash(),
  'history:undo': ({ workspace }, id, force) => workspace().undo(id, { force }),
  'history:nativeUndo': ({ app }) => app.window?.undoTyping(),
}
