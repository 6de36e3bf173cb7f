import { dirname } from '../../core/base/text'

/** A path as people write it: their own folder is `~`. */
export const homePath = (path: string): string =>
  path.replace(/^(?:\/(?:Users|home)\/[^/]+|\/root)(?=\/|$)/, '~')

/** Where a Workspace lies, without its own name. */
export const shortPath = (root: string): string => homePath(dirname(root))
