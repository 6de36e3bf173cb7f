import { AsyncLocalStorage } from 'node:async_hooks'
import { dirname } from '../base/text'
import type { Watcher } from './watcher'

/** What was seen of the disk: it holds for as long as nobody tells that something happened there. */
export interface Looks {
  /** What `look` says of a path; `what` tells one question from another. */
  at<T>(path: string, what: string, look: () => Promise<T>): Promise<T>
  /** Something happened to the path, or to all that is in it. */
  forget(path: string): void
}

/** What files are read for. */
const purposes = new AsyncLocalStorage<'show' | 'change' | undefined>()

/** Runs what a page shows. It is told of every change, and then asks again. */
export const whileShowing = <T>(work: () => T): T => purposes.run('show', work)

/** Whoever changes files goes by what they hold now, whether or not it parses. */
export const whileChanging = <T>(work: () => T): T => purposes.run('change', work)

export const isShowing = (): boolean => purposes.getStore() === 'show'
export const isChanging = (): boolean => purposes.getStore() === 'change'

/** For what goes on after the page has its answer. */
export const withoutPurpose = <T>(work: () => T): T => purposes.run(undefined, work)

/** Looks at the disk each time, but for pages. */
export function createLooks(watcher: () => Watcher | undefined): Looks {
  const seen = new Map<string, Map<string, Promise<unknown>>>()
  return {
    async at<T>(path: string, what: string, look: () => Promise<T>): Promise<T> {
      if (!isShowing()) return look()
      const known = seen.get(path)?.get(what) as Promise<T> | undefined
      if (known) return known
      if (!(await watcher()?.tellsOf(path))) return look()
      const answers = seen.get(path) ?? new Map<string, Promise<unknown>>()
      seen.set(path, answers)
      const answer = look()
      answers.set(what, answer)
      answer.catch(() => answers.delete(what))
      return answer
    },
    forget(path) {
      // A new file is in a listing, and may have come with its folders.
      for (let at = path; at; at = dirname(at)) seen.delete(at)
      seen.delete('')
      if (watcher()?.isFolder(path))
        for (const each of seen.keys()) if (each.startsWith(`${path}/`)) seen.delete(each)
    },
  }
}
