/*
 * Connects the page to the app's terminals: two requests start one, the others act on one by its
 * id and answer nothing. `terminalFolder` is handed on uncalled, so its check for a page that has
 * gone runs when the folder is needed.
 */
import { launchAgent } from '../agents/launch-agent'
import { openTerminal } from '../terminals/terminals'
import type { Handlers } from './handler'

export const terminalHandlers: Handlers<'terminal'> = {
  'terminal:create': ({ app, terminalFolder }, size) => openTerminal(app, terminalFolder, { size }),
  'terminal:launchAgent': ({ app, terminalFolder }, agent, size, message, agreed) =>
    launchAgent(app, terminalFolder, agent, size, message, agreed),
  'terminal:write': ({ app }, id, data) => void app.terminals.write(id, data),
  'terminal:resize': ({ app }, id, size) => void app.terminals.resize(id, size),
  'terminal:shown': ({ app }, id, characters) => void app.terminals.shown(id, characters),
  'terminal:kill': ({ app }, id) => void app.terminals.kill(id),
}
