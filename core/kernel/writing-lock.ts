import { join } from 'node:path'
import { whileLocked } from '../system/file-lock'
import { shortHash } from '../system/hash'

/**
 * The app, the tool and the agent's commands write the same files. None of the others may write one
 * from the look at what it holds until History has its new version.
 */
export const whileNobodyWrites = <T>(
  stateFolder: string,
  path: string,
  work: () => Promise<T>,
): Promise<T> => whileLocked(join(stateFolder, 'locks', shortHash(path)), work)
