/*
 * Works out the next update state from the current one and an event, without changing either.
 * Errors become readable text here, so the state holds no error objects.
 */
import type { UpdateState } from '../bridge/channels'
import type { UpdaterEvent } from '../platform/platform'
import { updateErrorText } from './update-failures'

/** Nothing but a newer download replaces an update that waits for the restart. */
export function nextUpdateState(state: UpdateState, event: UpdaterEvent): UpdateState {
  if (state.status === 'ready' && event.type !== 'downloaded') return state
  switch (event.type) {
    case 'checking':
      return { status: 'checking' }
    case 'not-available':
      return { status: 'up-to-date' }
    case 'available':
      return { status: 'available', version: event.version }
    case 'progress':
      // Progress events carry no version, so it is taken over from the state before, or left
      // empty. Percentages become whole numbers from 0 to 100: 57.9 gives 57, 130 gives 100 and -5
      // gives 0.
      return {
        status: 'downloading',
        version:
          state.status === 'available' || state.status === 'downloading' ? state.version : '',
        percent: Math.min(100, Math.max(0, Math.floor(event.percent))),
      }
    case 'downloaded':
      return { status: 'ready', version: event.version }
    case 'error':
      return { status: 'error', message: updateErrorText(event.error) }
  }
}
