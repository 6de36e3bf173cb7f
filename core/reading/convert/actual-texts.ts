import { inflateSync } from 'node:zlib'
import { DOCUMENT_LIMITS } from '../limits'

/** Begins a part of a page's drawing, maybe with the text that it stands for. */
const PART = /(?:<<((?:[^<>]|<[^<>]*>)*)>>|\/[\w.-]+)\s*B(?:DC|MC)\b/g
const ACTUAL = /\/ActualText\s*<(?:FEFF)?([\dA-F\s]*)>/i

/**
 * Fonts draw some letters joined, or in another order than they are read in; LibreOffice writes beside them
 * what they are. Gives that for each marked part of a page, in order: null where its letters speak for
 * themselves, and nothing at all for a page that has none such, or is packed in another way.
 */
export function actualTexts(bytes: Uint8Array): (page: number) => (string | null)[] {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  let places: Map<number, number> | undefined
  /** What stands in the object of a number, up to its stream. */
  const read = (number: number): { about: string; start: number } => {
    places ??= objectPlaces(file)
    const from = places.get(number)
    if (from === undefined) return { about: '', start: 0 }
    const about = /^.*?(?:endobj|stream\r?\n)/s.exec(
      file.toString('latin1', from, from + 2000),
    )?.[0]
    return { about: about ?? '', start: from + (about?.length ?? 0) }
  }
  return (page) => {
    const contents = /\/Contents\s+(\d+)\s+0\s+R/.exec(read(page).about)?.[1]
    const { about, start } = read(Number(contents ?? -1))
    if (!/\/FlateDecode\b/.test(about)) return []
    const drawn = unpacked(file.subarray(start, file.indexOf('endstream', start)))
    if (!drawn.includes('/ActualText')) return []
    return Array.from(drawn.matchAll(PART), ([, properties = '']) => {
      const written = ACTUAL.exec(properties)?.[1]
      return written === undefined
        ? null
        : Buffer.from(written.replace(/\s/g, ''), 'hex').swap16().toString('utf16le')
    })
  }
}

/** Where each object begins. A later one takes the place of an earlier one of its number. */
function objectPlaces(file: Buffer): Map<number, number> {
  const places = new Map<number, number>()
  for (let at = file.indexOf(' 0 obj'); at >= 0; at = file.indexOf(' 0 obj', at + 6)) {
    const number = /\d+$/.exec(file.toString('latin1', Math.max(0, at - 10), at))?.[0]
    if (number) places.set(Number(number), at + 6)
  }
  return places
}

function unpacked(packed: Buffer): string {
  try {
    return inflateSync(packed, { maxOutputLength: DOCUMENT_LIMITS.bytes }).toString('latin1')
  } catch {
    return '' // damaged or encrypted: then the letters have to do
  }
}
