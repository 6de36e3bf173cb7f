import { utf8OrNull } from '../../system/text-file'

/** So much tells whether a file is text, as git itself looks for it. */
export const LOOKED_AT = 8000

/** A table from Excel may hold its umlauts in one byte each. */
export const textOfTable = (bytes: Buffer): string => utf8OrNull(bytes) ?? bytes.toString('latin1')

type Wide = 'little' | 'big'

/** Text in two bytes a letter says so at its start, or has a zero in every second place. */
function wideIn(start: Uint8Array): Wide | null {
  if (start[0] === 0xff && start[1] === 0xfe) return 'little'
  if (start[0] === 0xfe && start[1] === 0xff) return 'big'
  const zeros = [0, 0]
  for (const [at, byte] of start.entries()) if (byte === 0) zeros[at % 2]!++
  const [first = 0, second = 0] = zeros
  const most = start.length / 8
  if (first > most && second === 0) return 'big'
  return second > most && first === 0 ? 'little' : null
}

/** Whatever its name ends in. */
export const isText = (start: Uint8Array): boolean => !start.includes(0) || wideIn(start) !== null

export function linesIn(bytes: Buffer): string[] {
  const wide = wideIn(bytes.subarray(0, LOOKED_AT))
  if (!wide) return textOfTable(bytes).split('\n')
  const whole = Buffer.from(bytes.subarray(0, bytes.length - (bytes.length % 2)))
  return (wide === 'big' ? whole.swap16() : whole).toString('utf16le').split('\n')
}
