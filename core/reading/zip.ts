import { crc32, deflateRawSync, inflateRawSync } from 'node:zlib'
import { ReadableError } from '../base/errors'
import { checkLimit, DATASET_LIMITS } from './limits'

/** An archive that can't be read; the message is a sentence that callers build on. */
export class ZipError extends ReadableError {}

interface DirectoryEntry {
  name: string
  method: number
  compressed: number
  /** Of the unpacked bytes. */
  checksum: number
  /** Of its local header. */
  offset: number
}

const LOCAL = 0x04034b50
const CENTRAL = 0x02014b50
const EOCD = 0x06054b50

const LOCAL_SIZE = 30
const CENTRAL_SIZE = 46
const EOCD_SIZE = 22
const LONGEST_COMMENT = 0xffff

const STORED = 0
const DEFLATED = 8

const asBuffer = (bytes: Uint8Array) =>
  Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)

/** Whether a file begins as archives do, whatever its name says. */
export const isZip = (head: Uint8Array): boolean => head[0] === 0x50 && head[1] === 0x4b

function endRecord(zip: Buffer): number {
  const first = Math.max(0, zip.length - EOCD_SIZE - LONGEST_COMMENT)
  for (let at = zip.length - EOCD_SIZE; at >= first; at--)
    if (zip.readUInt32LE(at) === EOCD) return at
  throw new ZipError('This is not a ZIP archive.')
}

function central(bytes: Uint8Array): DirectoryEntry[] {
  const zip = asBuffer(bytes)
  const end = endRecord(zip)
  const count = zip.readUInt16LE(end + 10)
  let at = zip.readUInt32LE(end + 16)
  const entries: DirectoryEntry[] = []
  while (entries.length < count) {
    if (at + CENTRAL_SIZE > zip.length || zip.readUInt32LE(at) !== CENTRAL)
      throw new ZipError('The archive is damaged: its directory is unreadable.')
    const nameEnd = at + CENTRAL_SIZE + zip.readUInt16LE(at + 28)
    entries.push({
      name: zip.toString('utf8', at + CENTRAL_SIZE, nameEnd),
      method: zip.readUInt16LE(at + 10),
      checksum: zip.readUInt32LE(at + 16),
      compressed: zip.readUInt32LE(at + 20),
      offset: zip.readUInt32LE(at + 42),
    })
    at = nameEnd + zip.readUInt16LE(at + 30) + zip.readUInt16LE(at + 32)
  }
  return entries
}

export const zipEntries = (zip: Uint8Array): string[] => central(zip).map((entry) => entry.name)

/**
 * An entry's bytes, or null when the archive has none of exactly that name.
 * Fails with a `RangeError` when they are more than `most`.
 */
export function readZipEntry(
  bytes: Uint8Array,
  name: string,
  most = DATASET_LIMITS.bytes,
): Uint8Array | null {
  const entry = central(bytes).find((each) => each.name === name)
  return entry ? unpack(bytes, entry, most) : null
}

/** All entries in turn, each with what unpacks it as `readZipEntry` does. */
export function* eachZipEntry(
  bytes: Uint8Array,
): Generator<{ name: string; unpack(most: number): Uint8Array }> {
  for (const entry of central(bytes))
    yield { name: entry.name, unpack: (most) => unpack(bytes, entry, most) }
}

function unpack(
  bytes: Uint8Array,
  { name, offset, compressed, method, checksum }: DirectoryEntry,
  most: number,
): Uint8Array {
  const zip = asBuffer(bytes)
  if (offset + LOCAL_SIZE > zip.length || zip.readUInt32LE(offset) !== LOCAL)
    throw new ZipError(`The archive is damaged: ${name} is not where its directory says.`)
  const start = offset + LOCAL_SIZE + zip.readUInt16LE(offset + 26) + zip.readUInt16LE(offset + 28)
  if (start + compressed > zip.length)
    throw new ZipError(`The archive is cut short inside ${name}.`)
  const data = zip.subarray(start, start + compressed)
  if (method !== STORED && method !== DEFLATED)
    throw new ZipError(`${name} is packed in a way this app can't read (method ${method}).`)
  const unpacked = method === STORED ? stored(data, most) : inflated(data, most)
  // A single wrong bit often unpacks all the same, to other words and numbers.
  if (!unpacked || crc32(unpacked) !== checksum)
    throw new ZipError(`The archive is damaged: ${name} can't be unpacked.`)
  return unpacked
}

function stored(data: Uint8Array, most: number): Uint8Array {
  checkLimit(data.length, most)
  return new Uint8Array(data)
}

/** Null when the data is damaged. */
function inflated(data: Uint8Array, most: number): Uint8Array | null {
  try {
    return inflateRawSync(data, { maxOutputLength: most })
  } catch (problem) {
    if (problem instanceof RangeError) throw problem
    return null
  }
}

export interface ZipEntry {
  name: string
  data: Uint8Array
  /** Pictures and videos are packed already: once more takes long and gains nothing. */
  asItIs?: boolean
}

/** The same entries always give the same bytes: every entry is dated 1980-01-01. */
export function writeZip(entries: readonly ZipEntry[]): Uint8Array {
  const files: Uint8Array[] = []
  const directory: Buffer[] = []
  let offset = 0
  for (const { name, data, asItIs = false } of entries) {
    const nameBytes = Buffer.from(name)
    const packed = asItIs ? data : deflateRawSync(data)
    // What its local header and its directory header have in common.
    const shared = Buffer.alloc(26)
    shared.writeUInt16LE(VERSION, 0)
    shared.writeUInt16LE(UTF8_NAME, 2)
    shared.writeUInt16LE(asItIs ? STORED : DEFLATED, 4)
    shared.writeUInt16LE(DOS_DAY_ONE, 8)
    shared.writeUInt32LE(crc32(data), 10)
    shared.writeUInt32LE(packed.length, 14)
    shared.writeUInt32LE(data.length, 18)
    shared.writeUInt16LE(nameBytes.length, 22)
    const local = Buffer.alloc(LOCAL_SIZE)
    local.writeUInt32LE(LOCAL, 0)
    shared.copy(local, 4)
    const header = Buffer.alloc(CENTRAL_SIZE)
    header.writeUInt32LE(CENTRAL, 0)
    header.writeUInt16LE(VERSION, 4)
    shared.copy(header, 6)
    header.writeUInt32LE(offset, 42)
    files.push(local, nameBytes, packed)
    directory.push(header, nameBytes)
    offset += LOCAL_SIZE + nameBytes.length + packed.length
  }
  const directoryBytes = Buffer.concat(directory)
  const end = Buffer.alloc(EOCD_SIZE)
  end.writeUInt32LE(EOCD, 0)
  end.writeUInt16LE(entries.length, 8)
  end.writeUInt16LE(entries.length, 10)
  end.writeUInt32LE(directoryBytes.length, 12)
  end.writeUInt32LE(offset, 16)
  return Buffer.concat([...files, directoryBytes, end])
}

const VERSION = 20
const UTF8_NAME = 0x0800
const DOS_DAY_ONE = 33
