import { TextDecoder } from 'node:util'
import { utf8OrNull } from '../system/text-file'
import { areOwnLetters, decodeAs, inOwnEncoding } from './language-encodings'
import { checkLimit, DOCUMENT_LIMITS } from './limits'
import { macTextOrNull } from './mac-encoding'

/**
 * The text of a file that somebody else's program wrote: a byte order mark decides, then what most of
 * its letters are, in the computer's language or in Western Europe's. The Workspace's own files are
 * UTF-8 or no text at all.
 */
export function textOfBytes(bytes: Uint8Array, most = DOCUMENT_LIMITS.bytes): string {
  checkLimit(bytes.length, most)
  const known = utf16OrNull(bytes) ?? utf8OrNull(bytes)
  if (known !== null) return known.replace(/^\ufeff/, '')
  const { whole, broken } = utf8Letters(bytes)
  const usual = windows1252(bytes)
  // Some letters of Chinese come in two bytes that would do for UTF-8, too.
  const own = whole > 9 * broken ? null : inOwnEncoding(bytes, usual)
  if (own !== null || whole > broken) return own ?? lenientUtf8(bytes)
  // The ž of Croatian is a û on a Mac.
  return areOwnLetters(usual) ? usual : (macTextOrNull(bytes) ?? usual)
}

/** XML within an archive is UTF-8 unless a byte order mark says otherwise. */
export const xmlOfBytes = (bytes: Uint8Array): string => utf16OrNull(bytes) ?? lenientUtf8(bytes)

const META_CHARSET = /<meta\s[^>]*?charset\s*=\s*["']?\s*([\w:-]+)/i
/** Browsers look no further either. */
const CHARSET_WITHIN = 1024
/** Every byte of this one is ASCII, and so UTF-8 too. */
const ASCII_ALONE = 'iso-2022-jp'

/**
 * The text of a web page in the encoding that it names. Not when it is valid
 * UTF-8: pages are often saved again without changing what they say of themselves.
 */
export function pageOfBytes(bytes: Uint8Array): string {
  checkLimit(bytes.length, DOCUMENT_LIMITS.bytes)
  const head = Buffer.from(bytes.subarray(0, CHARSET_WITHIN)).toString('latin1')
  const decoder = decoderFor(META_CHARSET.exec(head)?.[1])
  const isGuessed = !decoder || /^utf-|^windows-1252$/.test(decoder.encoding)
  const isUtf8 = decoder?.encoding !== ASCII_ALONE && utf8OrNull(bytes) !== null
  return isGuessed || isUtf8 || utf16OrNull(bytes) !== null
    ? textOfBytes(bytes)
    : decodeAs(decoder.encoding, bytes)
}

function decoderFor(label: string | undefined): TextDecoder | null {
  try {
    return label ? new TextDecoder(label) : null
  } catch {
    return null
  }
}

function utf16OrNull(bytes: Uint8Array): string | null {
  const [first, second] = bytes
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  // Without a mark: texts begin with a plain letter or sign.
  if (first && second === 0) return new TextDecoder('utf-16le').decode(bytes)
  if (first === 0 && second) return new TextDecoder('utf-16be').decode(bytes)
  return null
}

/** With a replacement sign for every byte that isn't UTF-8. */
const lenientUtf8 = (bytes: Uint8Array): string => new TextDecoder().decode(bytes)

/** How many of the bytes outside ASCII are in whole letters of UTF-8, and how many aren't. */
function utf8Letters(bytes: Uint8Array): { whole: number; broken: number } {
  let whole = 0
  let broken = 0
  for (let at = 0; at < bytes.length; at++) {
    const first = bytes[at]!
    if (first < 0x80) continue
    const length = first >= 0xf0 ? 4 : first >= 0xe0 ? 3 : 2
    let end = at + 1
    if (first >= 0xc2 && first <= 0xf4)
      while (end < at + length && (bytes[end]! & 0xc0) === 0x80) end++
    if (end === at + length) {
      whole += length
      at = end - 1
    } else broken++
  }
  return { whole, broken }
}

/** What Windows has from 0x80 to 0x9F, where Latin-1 has control characters. */
const WINDOWS_SIGNS = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ'

/** The runtime's own decoder leaves those signs out. */
const windows1252 = (bytes: Uint8Array): string =>
  withWindowsSigns(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('latin1'))

export const withWindowsSigns = (latin1: string): string =>
  latin1.replace(/[\x80-\x9f]/g, (sign) => WINDOWS_SIGNS[sign.charCodeAt(0) - 0x80]!)

const WORD_BREAK = /[\u00ad\u200b\u2060\ufeff]/g

/** Without the unseen places where a word may be parted: it would be found by nobody. */
export const withoutWordBreaks = (text: string): string => text.replace(WORD_BREAK, '')
