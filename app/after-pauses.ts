import type { Workspace } from '../core/kernel/model/workspace'
import type { App } from './app'

/** Long enough for the researcher to have gone on from the words they are writing. */
const PAUSE_MS = 4000

/** Does what follows from files once nobody has changed them for a moment; `placeOf` says for what. */
export function afterPauses(
  app: App,
  workspace: Workspace,
  placeOf: (path: string) => string | undefined,
  follow: (place: string) => unknown,
): void {
  const timers = new Map<string, NodeJS.Timeout>()
  workspace.onChange((batch) => {
    for (const { kind, path } of batch) {
      const place = placeOf(path)
      if (place === undefined || kind === 'removed') continue
      clearTimeout(timers.get(place))
      const due = () => {
        timers.delete(place)
        if (app.workspace === workspace) void follow(place)
      }
      timers.set(place, setTimeout(due, PAUSE_MS).unref())
    }
  })
}
