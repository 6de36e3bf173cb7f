import type { App } from '../app'
import { updateStatusText } from '../bridge/channels/update-status'
import { updateView } from '../bridge/updates'

/** Settings shows the outcome; without a Workspace there are none, so a box does. */
export async function checkForUpdates(app: App): Promise<void> {
  if (app.workspace) return app.push('menu:command', 'updates.open')
  const view = updateView({ app })
  await app.platform.ask({
    kind: 'info',
    message: 'Updates',
    detail: `Quillmoor ${view.current}. ${updateStatusText(view)}`,
  })
}
