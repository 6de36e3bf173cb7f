import { type Handlers, notYet } from './handler'

export const terminalHandlers: Handlers<'terminal'> = {
  'terminal:create': notYet('The terminal'),
  'terminal:launchAgent': notYet('The terminal'),
  'terminal:write': () => undefined,
  'terminal:resize': () => undefined,
  'terminal:kill': () => undefined,
}
