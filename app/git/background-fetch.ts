import { messageOf } from '../../core/base/errors'
import { fetchRemote } from '../../core/sharing/git/fetch'
import type { Repository } from '../../core/sharing/git/repository'
import type { FetchProblem } from '../../core/sharing/model/git-sync'

/** From one look to the next. */
export const FETCH_MS = 5 * 60_000
const SILENT_MS = 5000

/** Looks what teammates have sent, until a Sync needs to fetch itself. */
export function fetchInBackground(repo: Repository) {
  const end = new AbortController()
  let heardAt = Date.now()
  const onError = () => {
    heardAt = Date.now()
  }
  const result = fetchRemote(repo, { signal: end.signal, onError }).catch(
    (problem): FetchProblem => ({ kind: 'failed', message: messageOf(problem) }),
  )
  return {
    result,
    isEnded: () => end.signal.aborted,
    /** One that gets nowhere, as after a change of network, is no loss. */
    async overOrEnded() {
      const watch = setInterval(() => {
        if (Date.now() - heardAt > SILENT_MS) end.abort()
      }, 500)
      await result
      clearInterval(watch)
    },
  }
}
