/**
 * Builds small compound files, the container of old Office documents, in memory. compound cuts the
 * streams into 64-byte units, chains these in sharedTable, and lays a header, the table of
 * sectors, that second table, the units and the directory one behind the other. The second table
 * has one sector, so the streams may fill 128 units at most, which is 8192 bytes.
 */
const LAST = 0xfffffffe
const SHORT = 64
const SECTOR = 512

export const numbers = (...all: number[]) => Buffer.from(new Uint32Array(all).buffer)
export const short = (...all: number[]) => Buffer.from(new Uint16Array(all).buffer)
/**
 * The unit must be a power of two: 70 bytes at 64 get 58 zeros, while 128 get none.
 */
const filled = (bytes: Buffer, unit: number) =>
  Buffer.concat([bytes, Buffer.alloc(-bytes.length & (unit - 1))])

/** The smallest disk in a file with these streams, all of them short. */
export function compound(streams: Record<string, Buffer>): Buffer {
  const entry = (name: string, type: number, start: number, size: number) => {
    const bytes = Buffer.alloc(128)
    bytes.write(name, 'utf16le')
    bytes.writeUInt16LE(2 * name.length + 2, 64)
    bytes[66] = type
    numbers(start, size).copy(bytes, 116)
    return bytes
  }
  const shared: Buffer[] = []
  const sharedTable: number[] = []
  const entries = Object.entries(streams).map(([name, data]) => {
    const start = sharedTable.length
    const count = Math.ceil(data.length / SHORT)
    // A stream of 150 bytes that starts at unit 0 adds 1, 2, LAST; an empty one adds nothing.
    for (let n = 1; n <= count; n++) sharedTable.push(n < count ? start + n : LAST)
    shared.push(filled(data, SHORT))
    return entry(name, 2, start, data.length)
  })
  const disk = filled(Buffer.concat(shared), SECTOR)
  const size = disk.length / SECTOR
  const directory = filled(Buffer.concat([entry('Root', 5, 2, disk.length), ...entries]), SECTOR)
  // With two sectors of streams and one of directory this is 5, and the table reads LAST, LAST, 3,
  // LAST, LAST.
  const last = 2 + size + directory.length / SECTOR
  // The table's own sector, that of the short streams, those streams, then the directory.
  const table = Array.from({ length: last }, (_, n) =>
    [0, 1, 1 + size, last - 1].includes(n) ? LAST : n + 1,
  )
  const header = Buffer.alloc(SECTOR, 255)
  numbers(0xe011cfd0, 0xe11ab1a1).copy(header)
  short(9, 6).copy(header, 30)
  numbers(1, 2 + size, 0, 4096, 1, 1, LAST, 0, 0).copy(header, 44)
  return Buffer.concat([
    header,
    filled(numbers(...table), SECTOR),
    filled(numbers(...sharedTable), SECTOR),
    disk,
    directory,
  ])
}

/** One of those that make up a workbook. */
export const record = (type: number, ...data: Buffer[]) => {
  const all = Buffer.concat(data)
  return Buffer.concat([short(type, all.length), all])
}
