import type { App } from '../app'
import type { UpdateView } from './channels'
import type { Handlers } from './handler'

export const updateView = ({ app }: { app: App }): UpdateView => ({
  current: app.platform.life.version,
  enabled: false,
  state: { status: 'idle' },
  checkedAt: null,
})

/** A copy that runs from its sources is updated with git: there is nothing to check. */
export const updateHandlers: Handlers<'updates'> = {
  'updates:view': updateView,
  'updates:check': updateView,
  'updates:restart': () => undefined,
}
