import { setTimeout as wait } from 'node:timers/promises'
import { createChain } from '../core/base/chain'
import type { Workspace } from '../core/kernel/model/workspace'
import type { App } from './app'

/** Long enough for the researcher to have gone on from the words they are writing. */
const PAUSE_MS = 4000
/** What was changed at once is told in several batches. */
const TOGETHER_MS = 300

/**
 * Does what follows from files once nobody has changed them for a moment; `placeOf` says for what. An agent
 * or a drive changes hundreds in a row, and each may ask for a look at all others: they are handed on
 * together, and while more come, not at once again.
 */
export function afterPauses(
  app: App,
  workspace: Workspace,
  placeOf: (path: string) => string | undefined,
  follow: (places: string[]) => Promise<unknown>,
): void {
  const timers = new Map<string, NodeJS.Timeout>()
  const atRest = new Set<string>()
  const inTurn = createChain()
  const followAll = async () => {
    await wait(TOGETHER_MS, undefined, { ref: false })
    const places = [...atRest]
    atRest.clear()
    if (app.workspace !== workspace) return
    await follow(places)
    await wait(PAUSE_MS, undefined, { ref: false })
  }
  workspace.onChange((batch) => {
    for (const { kind, path } of batch) {
      const place = placeOf(path)
      if (place === undefined || kind === 'removed') continue
      clearTimeout(timers.get(place))
      const due = () => {
        timers.delete(place)
        atRest.add(place)
        if (atRest.size === 1) void inTurn.run(followAll)
      }
      timers.set(place, setTimeout(due, PAUSE_MS).unref())
    }
  })
}
