import { settingsIn } from '../core/sharing/git/guard/settings'
import { Repository } from '../core/sharing/git/repository'
import type { GitResult } from '../core/sharing/git/run-git'

/** As the researcher's own: whatever it says may run. */
export const repository = (root: string, program = 'git'): Repository =>
  new Repository(program, root, { check: async () => undefined, settings: settingsIn })

/** Runs git in a folder, as somebody in a terminal would. */
export const git = (root: string, ...args: string[]): Promise<GitResult> =>
  repository(root).git(args)
