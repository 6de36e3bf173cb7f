/*
 * Turns the state of an update into one line of text, with a case for each status.
 */
import type { UpdateView } from './app'

/** One line on where an update stands, for the menu's answer and for Settings. */
export function updateStatusText({
  enabled,
  state,
}: Pick<UpdateView, 'enabled' | 'state'>): string {
  // Comes before the switch, so whatever state is held doesn't show while updates are off.
  if (!enabled) return 'Updates are off in development and test instances.'
  switch (state.status) {
    case 'idle':
      return 'Not checked yet.'
    case 'checking':
      return 'Checking for updates…'
    case 'up-to-date':
      return 'You’re up to date.'
    case 'available':
      return `Quillmoor ${state.version} is available. Downloading…`
    case 'downloading':
      // An empty version drops out together with its space: `Downloading 40%…`.
      return `Downloading ${state.version ? `${state.version} ` : ''}${state.percent}%…`
    case 'ready':
      return `Ready: restart to update to ${state.version}.`
    case 'error':
      return state.message
  }
}
