/*
 * Turns whatever was thrown during an update into one sentence for the researcher, by looking for
 * known markers in its code and message. Rows are tried from the top, so a text with markers of
 * two rows gets the upper one's message.
 */
import { ReadableError } from '../../core/base/errors'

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
  // `Object` turns null and undefined into an empty object, which can be destructured. A missing
  // code becomes an empty text rather than the word "undefined".
  const { code = '', message } = Object(error) as NodeJS.ErrnoException
  const text = (error instanceof Error ? `${code} ${message}` : String(error)).toLowerCase()
  const known = FAILURES.find(([markers]) => markers.some((marker) => text.includes(marker)))
  return known?.[1] ?? 'Couldn’t check for updates.'
}
