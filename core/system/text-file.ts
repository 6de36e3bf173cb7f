import { constants } from 'node:buffer'

const strictUtf8 = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })

/** The text of UTF-8 bytes, or null when they are something else. */
export function utf8OrNull(bytes: Uint8Array): string | null {
  try {
    return strictUtf8.decode(bytes)
  } catch {
    return null
  }
}

/**
 * The text of a file that somebody else's program wrote: a byte order mark
 * decides, then UTF-8, and what isn't valid UTF-8 is read as Windows-1252.
 */
export function textOfBytes(bytes: Uint8Array): string {
  // The runtime ends the whole program when it is asked for a longer text.
  if (bytes.length > constants.MAX_STRING_LENGTH)
    throw new RangeError('A text of more than 512 MB is too long for this app to read.')
  const [first, second] = bytes
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  const text = utf8OrNull(bytes)
  return text === null ? new TextDecoder('windows-1252').decode(bytes) : text.replace(/^\ufeff/, '')
}
