import type { Handlers } from './handler'

export const historyHandlers: Handlers<'history'> = {
  'history:list': ({ workspace }) => workspace().history.list(),
  'history:undo': ({ workspace }, id, force) => workspace().undo(id, { force }),
  'history:nativeUndo': ({ app }) => app.window?.undoTyping(),
}
