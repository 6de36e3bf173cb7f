/*
 * Checks that what `writeZip` packs comes back through `zipEntries` and `readZipEntry`, and that
 * damaged archives fail with the right sentence. The archives are small and built in memory; for
 * the failures, a few bytes are overwritten at known offsets. The last test holds the limit on
 * unpacked size.
 */
import { expect, test } from 'vitest'
import { readZipEntry, writeZip, zipEntries } from './zip'

const text = (bytes: Uint8Array | null) => bytes && Buffer.from(bytes).toString()
/**
 * The index in the data tells entries of one name apart: the first `a.xml` holds `0 a.xml`, the
 * second `2 a.xml`, and reading by name gives the first.
 */
const archive = (...names: string[]) =>
  Buffer.from(writeZip(names.map((name, n) => ({ name, data: Buffer.from(`${n} ${name}`) }))))

test('what is written reads back, and always in the same bytes', () => {
  const zip = archive('a.xml', 'ärger/b.xml', 'a.xml')
  expect(zipEntries(zip)).toEqual(['a.xml', 'ärger/b.xml', 'a.xml'])
  expect(text(readZipEntry(zip, 'ärger/b.xml'))).toBe('1 ärger/b.xml')
  expect(text(readZipEntry(zip, 'a.xml'))).toBe('0 a.xml')
  expect(readZipEntry(zip, 'A.xml')).toBeNull()
  expect(archive('a.xml', 'ärger/b.xml', 'a.xml').equals(zip)).toBe(true)
  expect(readZipEntry(writeZip([{ name: 'empty', data: new Uint8Array() }]), 'empty')).toHaveLength(
    0,
  )
})

test('an archive comment is passed over, up to its longest', () => {
  // The end record is sought backwards over at most 0xffff bytes behind it, so one byte more puts
  // it out of reach.
  const withComment = (length: number) => Buffer.concat([archive('a'), Buffer.alloc(length)])
  expect(zipEntries(withComment(0xffff))).toEqual(['a'])
  expect(() => zipEntries(withComment(0x10000))).toThrow('This is not a ZIP archive.')
})

/**
 * `end` is where the 22 bytes of the end record start. The one directory header takes the 47 bytes
 * before it, so `end - 27` is its byte 20, the packed size. Packed data starts at 31, behind the
 * local header's 30 bytes and the name.
 */
const change = (edit: (zip: Buffer, end: number) => void) => {
  const zip = archive('a')
  edit(zip, zip.length - 22)
  return zip
}

// Each case gets past the checks before its own: end record, directory, local header, length,
// method, contents.
test.each([
  ['text', Buffer.from('name,age\nJo,30\n'), 'This is not a ZIP archive.'],
  [
    'ZIP64',
    change((zip, end) => zip.writeUInt32LE(0xffffffff, end + 16)),
    'The archive is damaged: its directory is unreadable.',
  ],
  [
    'a moved entry',
    change((zip, end) => zip.writeUInt32LE(5, end - 5)),
    'The archive is damaged: a is not where its directory says.',
  ],
  [
    'an entry that runs past the end',
    change((zip, end) => zip.writeUInt32LE(5000, end - 27)),
    'The archive is cut short inside a.',
  ],
  [
    'another packing',
    change((zip, end) => zip.writeUInt16LE(99, end - 37)),
    "a is packed in a way this app can't read (method 99).",
  ],
  [
    'garbage',
    change((zip) => zip.fill(0xff, 31, 34)),
    "The archive is damaged: a can't be unpacked.",
  ],
  [
    'another letter than was packed',
    change((zip) => zip.writeUInt8(zip[32]! ^ 8, 32)),
    "The archive is damaged: a can't be unpacked.",
  ],
])('%s is refused with its reason', (_, zip, message) => {
  expect(() => readZipEntry(zip, 'a')).toThrow(message)
})

test('an entry that would fill the memory is refused', () => {
  const zip = writeZip([{ name: 'bomb', data: Buffer.alloc(100_000) }])
  expect(() => readZipEntry(zip, 'bomb', 99_999)).toThrow(RangeError)
  expect(readZipEntry(zip, 'bomb', 100_000)).toHaveLength(100_000)
})
