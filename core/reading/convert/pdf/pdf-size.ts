import { constants, inflateSync } from 'node:zlib'
import { DOCUMENT_LIMITS } from '../../limits'

const STREAM = /^stream\r?\n/
/** What describes a stream stands right before it, and is short. */
const LONGEST_HEAD = 2000

/**
 * Throws a `RangeError` for a PDF whose texts unpack to more than a reader takes, as those of a
 * Word file may: the library that reads it has no such limit. Pictures aren't unpacked for their text.
 */
export function checkPdfSize(bytes: Uint8Array, most = DOCUMENT_LIMITS.bytes): void {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  let size = 0
  for (let at = file.indexOf('stream'); at >= 0; at = file.indexOf('stream', at + 6)) {
    const [begin] = STREAM.exec(file.toString('latin1', at, at + 8)) ?? []
    if (!begin) continue
    const head = file.toString('latin1', Math.max(0, at - LONGEST_HEAD), at)
    const about = head.slice(head.lastIndexOf(' obj') + 1)
    const end = file.indexOf('endstream', at)
    const packed = file.subarray(at + begin.length, end < 0 ? undefined : end)
    if (!/\/Subtype\s*\/Image\b/.test(about))
      size += unpackedSize(packed, about.match(/\/Fl(?:ateDecode)?\b/g)?.length ?? 0, most - size)
    if (end < 0) return
    at = end + 3
  }
}

/** Of a stream that is packed so many times over. */
function unpackedSize(packed: Uint8Array, times: number, most: number): number {
  let bytes = packed
  for (let time = 0; time < times; time++) {
    try {
      bytes = inflateSync(bytes, {
        maxOutputLength: Math.max(1, most),
        finishFlush: constants.Z_SYNC_FLUSH, // as much as there is of a stream cut off
      })
    } catch (problem) {
      if (problem instanceof RangeError) throw problem
      return 0 // damaged or encrypted: the library tells
    }
  }
  return times > 0 ? bytes.length : 0
}
