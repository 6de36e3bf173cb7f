import { AsyncLocalStorage } from 'node:async_hooks'
import { LEADS_OUT, LeadsOutError } from './model/errors'
import type { UnreadableFile } from './model/unreadable-files'

const watched = new AsyncLocalStorage<Map<string, UnreadableFile>>()

/**
 * Runs `work` and gives the files it read that can't be read now. For pages and reports: nobody should
 * take what is missing in them for what there is.
 */
export async function watchFiles<T>(
  work: () => T | Promise<T>,
): Promise<{ result: T; unreadable: UnreadableFile[] }> {
  const unreadable = new Map<string, UnreadableFile>()
  const result = await watched.run(unreadable, work)
  const outer = watched.getStore()
  for (const [path, file] of unreadable) outer?.set(path, file)
  return { result, unreadable: [...unreadable.values()] }
}

export const tellUnreadable = (file: UnreadableFile): void =>
  void watched.getStore()?.set(file.path, file)

/** Tells what a link keeps from being read, by the link: it may stand above many files. */
export function tellIfOutside(problem: unknown): void {
  if (!(problem instanceof LeadsOutError)) return
  tellUnreadable({ path: problem.link, problem: `It ${LEADS_OUT}`, isKept: false })
}
