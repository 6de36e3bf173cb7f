import { join } from 'node:path'
import { whileLocked } from '../system/file-lock'
import { shortHash } from '../system/hash'

/**
 * The app, the tool and the agent's commands write the same files. None of the others may write one
 * from the look at what it holds until History has its new version. Where there is no state folder,
 * there is no History to wait for.
 */
export const whileNobodyWrites = <T>(
  stateFolder: string | null,
  path: string,
  work: () => Promise<T>,
): Promise<T> =>
  stateFolder ? whileLocked(join(stateFolder, 'locks', shortHash(path)), work) : work()
