/*
 * Answers the page about updates and restarts into one; the server is null unless updates are
 * enabled and there is an updater.
 */
import { restartToUpdate } from '../updates/update-dialogs'
import type { Handlers } from './handler'

export const updateHandlers: Handlers<'updates'> = {
  'updates:view': ({ app }) => app.updates.view(),
  'updates:check': ({ app }) => app.updates.check(),
  'updates:server': ({ app }) =>
    app.updates.view().enabled ? (app.platform.updater?.server() ?? null) : null,
  'updates:restart': ({ app }) => restartToUpdate(app),
}
