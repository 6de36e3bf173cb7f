import { launchAgent } from '../agents/launch-agent'
import { openTerminal } from '../terminals/terminals'
import type { Handlers } from './handler'

export const terminalHandlers: Handlers<'terminal'> = {
  'terminal:create': ({ app, workspace }, size) =>
    openTerminal(app, () => workspace().root, { size }),
  'terminal:launchAgent': ({ app, workspace }, agent, size, message) =>
    launchAgent(app, () => workspace().root, agent, size, message),
  'terminal:write': ({ app }, id, data) => void app.terminals.write(id, data),
  'terminal:resize': ({ app }, id, size) => void app.terminals.resize(id, size),
  'terminal:shown': ({ app }, id, characters) => void app.terminals.shown(id, characters),
  'terminal:kill': ({ app }, id) => void app.terminals.kill(id),
}
