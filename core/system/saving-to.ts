import { basename, dirname, extname } from 'node:path'
import { ReadableError } from '../base/errors'

const REFUSALS: Record<string, (file: string) => string> = {
  EACCES: (file) => notAllowed(file),
  EPERM: (file) => notAllowed(file),
  EROFS: (file) => notAllowed(file),
  ENOENT: (file) => `There is no folder ${dirname(file)}. Save to another one.`,
  EBUSY: (file) =>
    `${basename(file)} is in use by another program. Close it there, or save under another name.`,
}

const notAllowed = (file: string): string =>
  `Nothing can be written in ${dirname(file)}. Save to another folder.`

/**
 * Saves a file where the researcher chose, with what belongs beside it. A refusal
 * of that place is told in words that say what to do; the system's own name a
 * temporary file.
 */
export async function savingTo<T>(file: string, save: () => Promise<T>): Promise<T> {
  try {
    return await save()
  } catch (problem) {
    const { code = '', path = '', syscall } = Object(problem) as NodeJS.ErrnoException
    // That is how Node says that no folder can be made on a drive that can only be read.
    const isReadOnly = code === 'ENOENT' && syscall === 'mkdir'
    const refusal = REFUSALS[isReadOnly ? 'EROFS' : code]
    // Its temporary file and the folder beside it are named after it.
    const isItsOwn = basename(path).includes(basename(file, extname(file)))
    if (!refusal || !isItsOwn) throw problem
    throw new ReadableError(refusal(file), { cause: problem })
  }
}
