import { ReadableError } from '../../core/base/errors'
import type { UpdateState } from '../bridge/channels'
import type { UpdaterEvent } from '../platform/platform'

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

/** What a failure's code or message holds, in lower case, and what it tells the researcher. */
const FAILURES: readonly [markers: readonly string[], message: string][] = [
  [
    [
      'err_internet_disconnected',
      'err_network',
      'err_name_not_resolved',
      'enotfound',
      'eai_again',
      'econnrefused',
      'econnreset',
      'etimedout',
      'err_connection',
      'err_timed_out',
      'err_address_unreachable',
      'net::',
    ],
    'Couldn’t reach the update server. Check that this Mac is online.',
  ],
  [
    ['latest-mac.yml', 'cannot find channel'],
    'The update server has no update information right now.',
  ],
  [
    ['sha512 checksum mismatch', 'signature', 'code sign', 'not signed'],
    'The update downloaded but couldn’t be verified, so it wasn’t installed.',
  ],
  [['enospc', 'no space'], 'There isn’t enough disk space to download the update.'],
]

export function updateErrorText(error: unknown): string {
  if (error instanceof ReadableError) return error.message
  const { code = '', message } = Object(error) as NodeJS.ErrnoException
  const text = (error instanceof Error ? `${code} ${message}` : String(error)).toLowerCase()
  const known = FAILURES.find(([markers]) => markers.some((marker) => text.includes(marker)))
  return known?.[1] ?? 'Couldn’t check for updates.'
}
