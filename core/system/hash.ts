import { createHash } from 'node:crypto'
import { pipeline } from 'node:stream/promises'
import { streamFile } from './read-file'

export const sha256 = (data: string | Uint8Array): string =>
  createHash('sha256').update(data).digest('hex')

/** The first 12 digits: enough to notice that something changed. */
export const shortHash = (data: string | Uint8Array): string => sha256(data).slice(0, 12)

/** By stream, since recordings don't fit into memory. */
export async function sha256OfFile(file: string): Promise<string> {
  const hash = createHash('sha256')
  await pipeline(await streamFile(file), hash)
  return hash.digest('hex')
}
