/*
 * Passes a module's command and its arguments to the open Workspace.
 */
import type { Handlers } from './handler'

export const moduleHandlers: Handlers<'module'> = {
  'module:run': ({ workspace }, module, command, ...args) =>
    workspace().run(module, command, ...args),
}
