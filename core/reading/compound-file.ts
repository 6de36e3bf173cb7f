/** How Office files from before 2007, messages of Outlook and files with a password begin. */
const MAGIC = Buffer.from([0xd0, 0xcf, 0x11, 0xe0])

export const isCompound = (start: Uint8Array): boolean => MAGIC.equals(start.subarray(0, 4))

interface Entry {
  name: string
  type: number
  start: number
  size: number
}

const STREAM = 2
const ROOT = 5
const ENTRY_SIZE = 128
const HEADER_SIZE = 512
/** Sectors that say where the first sectors of the table are stand in the header itself. */
const IN_HEADER = 109
const LAST = 0xfffffffa

/**
 * The streams of a file that is a small disk of its own, by their names. Chains of sectors that
 * lead nowhere end there, and nothing is read twice over.
 */
export function compoundStreams(bytes: Uint8Array): { name: string; data: Buffer }[] {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (file.length < HEADER_SIZE) return []
  const at = (offset: number) => file.readUInt32LE(offset)
  const size = 1 << Math.min(file.readUInt16LE(30), 12)
  const sector = (n: number) => file.subarray((n + 1) * size, (n + 2) * size)

  const tables = numbersIn(file.subarray(76, 76 + 4 * IN_HEADER))
  for (let next = at(68), left = at(72); next < LAST && left > 0; left--) {
    const more = numbersIn(sector(next))
    if (more.length === 0) break
    next = more.pop()!
    tables.push(...more)
  }
  const table = tables.filter((n) => n < LAST).flatMap((n) => numbersIn(sector(n)))
  const chained = (start: number) => Buffer.concat(chain(table, start).map(sector))

  const entries = entriesIn(chained(at(48)))
  const root = entries.find(({ type }) => type === ROOT)
  // Short streams share one long one, which has a table of its own.
  const shared = root ? chained(root.start) : Buffer.alloc(0)
  const sharedTable = numbersIn(chained(at(60)))
  const shortest = at(56)
  const short = 1 << Math.min(file.readUInt16LE(32), 12)
  return entries.flatMap(({ name, type, start, size: length }) => {
    if (type !== STREAM) return []
    const data =
      length >= shortest
        ? chained(start)
        : Buffer.concat(
            chain(sharedTable, start).map((n) => shared.subarray(n * short, (n + 1) * short)),
          )
    return [{ name, data: data.subarray(0, length) }]
  })
}

function numbersIn(bytes: Buffer): number[] {
  const numbers: number[] = []
  for (let at = 0; at + 4 <= bytes.length; at += 4) numbers.push(bytes.readUInt32LE(at))
  return numbers
}

function chain(table: readonly number[], start: number): number[] {
  const found: number[] = []
  for (let n = start; n < table.length && found.length < table.length; n = table[n]!) found.push(n)
  return found
}

function entriesIn(directory: Buffer): Entry[] {
  const entries: Entry[] = []
  for (let at = 0; at + ENTRY_SIZE <= directory.length; at += ENTRY_SIZE) {
    const nameSize = Math.min(Math.max(2, directory.readUInt16LE(at + 64)), 64)
    entries.push({
      name: directory.toString('utf16le', at, at + nameSize - 2),
      type: directory[at + 66]!,
      start: directory.readUInt32LE(at + 116),
      size: directory.readUInt32LE(at + 120),
    })
  }
  return entries
}
