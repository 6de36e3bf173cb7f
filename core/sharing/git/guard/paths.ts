import { homedir } from 'node:os'
import { isAbsolute } from 'node:path'

/**
 * What a path in git's files leads to. It isn't shortened: `..` after a link is the folder above the
 * one that the link leads to, and git would look there.
 */
export const pathFrom = (folder: string, path: string): string =>
  isAbsolute(path) ? path : `${folder}/${path}`

/** Git knows the home folder in most paths. */
export const withHome = (path: string): string => path.replace(/^~[^/]*(?=\/|$)/, homedir())
