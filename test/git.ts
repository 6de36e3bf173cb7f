import { type GitResult, Repository } from '../core/sharing/git/repository'

export const repository = (root: string): Repository => new Repository('git', root)

/** Runs git in a folder, as somebody in a terminal would. */
export const git = (root: string, ...args: string[]): Promise<GitResult> =>
  repository(root).git(args)
