import { messageOf } from '../core/base/errors'

const COPY = 'Copy the Workspace to a place of your own and open the copy.'

const SENTENCES: Record<string, (path: string) => string> = {
  ENOENT: (path) =>
    `There is no ${path}. If it lies on a drive, connect that; if it was moved, look for it at its new place.`,
  EEXIST: (path) => `${path} is there already. Pick another name.`,
  EACCES: (path) => `Quillmoor isn’t allowed to use ${path}. Change its permissions, or: ${COPY}`,
  EPERM: (path) =>
    `Quillmoor isn’t allowed to change ${path}. If it or its folder is locked, unlock it in the Finder, or: ${COPY}`,
  EROFS: (path) => `${path} is on a drive that can only be read. ${COPY}`,
  ELOOP: (path) =>
    `A link on the way to ${path} leads back to itself. Delete that link in your file manager, then try again.`,
  ENAMETOOLONG: () => 'That name is too long for this disk. Pick a shorter one.',
  ENOSPC: () => 'The disk is full. Free up space, then try again.',
}

/** A failure as the researcher reads it, also when it comes from the system itself. */
export function plainProblem(problem: unknown): string {
  const { code = '', path = '', syscall } = problem as NodeJS.ErrnoException
  if (!syscall || !Object.hasOwn(SENTENCES, code)) return messageOf(problem)
  // That is how Node says that no folder can be made on a drive that can only be read.
  const isReadOnly = code === 'ENOENT' && syscall === 'mkdir'
  return SENTENCES[isReadOnly ? 'EROFS' : code]?.(path) ?? messageOf(problem)
}
