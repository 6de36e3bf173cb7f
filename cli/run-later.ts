import type { Typed } from './environment'

/**
 * Every command but the agents' hooks. Built to a program of its own, hence the ending: a hook
 * is one small file that starts at once.
 */
export const runLater = async (typed: Typed): Promise<number> =>
  (await import('./run-command.js')).runCommand(typed)
