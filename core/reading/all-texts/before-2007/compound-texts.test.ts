import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../../../test/temporary-workspace'
import { allTexts } from '../all-texts'

const LAST = 0xfffffffe
const SHORT = 64
const SECTOR = 512

const numbers = (...all: number[]) => Buffer.from(new Uint32Array(all).buffer)
const short = (...all: number[]) => Buffer.from(new Uint16Array(all).buffer)
const filled = (bytes: Buffer, unit: number) =>
  Buffer.concat([bytes, Buffer.alloc(-bytes.length & (unit - 1))])

/** The smallest disk in a file with these streams, all of them short. */
function compound(streams: Record<string, Buffer>): Buffer {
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
    for (let n = 1; n <= count; n++) sharedTable.push(n < count ? start + n : LAST)
    shared.push(filled(data, SHORT))
    return entry(name, 2, start, data.length)
  })
  const disk = filled(Buffer.concat(shared), SECTOR)
  const size = disk.length / SECTOR
  const directory = filled(Buffer.concat([entry('Root', 5, 2, disk.length), ...entries]), SECTOR)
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

/** Two texts: the letter's own and, with wide letters, its footnotes. `by` wrote a comment. */
function letter(text: string, notes: string, by: string): Record<string, Buffer> {
  const head = Buffer.alloc(0x23a)
  const pieces = Buffer.concat([
    numbers(0, text.length, text.length + notes.length),
    ...[2 * head.length + 0x40000000, head.length + text.length].map((place) =>
      Buffer.concat([short(0), numbers(place), short(0)]),
    ),
  ])
  const list = Buffer.concat([Buffer.from([2]), numbers(pieces.length), pieces])
  numbers(text.length, notes.length).copy(head, 0x4c)
  const author = Buffer.concat([short(by.length), Buffer.from(by, 'utf16le')])
  numbers(0, list.length).copy(head, 0x1a2)
  numbers(list.length, author.length).copy(head, 0x1ba)
  const texts = [Buffer.from(text, 'latin1'), Buffer.from(notes, 'utf16le')]
  return { WordDocument: Buffer.concat([head, ...texts]), '0Table': Buffer.concat([list, author]) }
}

const record = (type: number, ...data: Buffer[]) => {
  const all = Buffer.concat(data)
  return Buffer.concat([short(type, all.length), all])
}
const latin = (text: string) => Buffer.from(text, 'latin1')

test.each([
  [
    'a letter',
    letter('Dear Rose,\rcall Ján\x13 PAGE \x142\x15', 'Grace', 'Will'),
    [
      'in the text: Dear Rose,',
      'in the text: call Ján',
      'in the text: 2',
      'in the footnotes: Grace',
      'in the comments: author: Will',
    ],
  ],
  [
    // The second text goes on in another record, with wide letters.
    'a workbook',
    {
      Workbook: Buffer.concat([
        record(0x31, latin('Georgia')),
        record(0xfc, numbers(2, 2), short(4), latin('\0Rose'), short(5), latin('\0Gr')),
        record(0x3c, latin('\x01'), Buffer.from('ace', 'utf16le')),
      ]),
    },
    ['in the cells: Rose', 'in the cells: Grace'],
  ],
  [
    'a presentation',
    {
      'PowerPoint Document': Buffer.concat([
        short(0xf, 0x3f0),
        numbers(12),
        ...[short(0, 0xfa8), numbers(4), latin('Rose')],
      ]),
    },
    ['in the speaker notes: Rose'],
  ],
  [
    'a message',
    {
      '__substg1.0_0037001F': Buffer.from('Rose', 'utf16le'),
      '__substg1.0_0E04001F': Buffer.from('Ann Lee; Grace', 'utf16le'),
    },
    [
      'in the subject: Rose',
      'in the addresses: author: Ann Lee',
      'in the addresses: author: Grace',
    ],
  ],
])('%s from an older program', async (_, streams, texts) => {
  const file = join(await temporaryFolder(), 'document')
  await writeFile(file, compound(streams))
  const found = await allTexts(file)
  expect(found.flatMap(({ place, lines }) => lines.map((line) => `${place}: ${line}`))).toEqual(
    texts,
  )
})
