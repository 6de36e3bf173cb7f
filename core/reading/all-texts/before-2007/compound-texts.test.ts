/*
 * Builds a letter, a workbook, a presentation and a message in memory, writes each as a compound
 * file and reads it back through `allTexts`. That covers the whole path, from telling the kind by
 * its bytes to splitting the streams and reading each one. The expected lists fix the order of
 * places and lines, too.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { compound, numbers, record, short } from '../../../../test/compound-file'
import { temporaryFolder } from '../../../../test/temporary-workspace'
import { allTexts } from '../all-texts'

/** Two texts: the letter's own and, with wide letters, its footnotes. `by` wrote a comment. */
function letter(text: string, notes: string, by: string): Record<string, Buffer> {
  // `addOldWord` passes over anything shorter than this. The zeros also leave the bit at 0x0a
  // unset, so it looks for `0Table`.
  const head = Buffer.alloc(0x23a)
  // Three positions bound two pieces, then each piece has eight bytes. In the letter below, the
  // narrow one gives 2 * 570 plus a flag, which the reader halves to 570; the wide one gives 570 +
  // 29 = 599 as it is.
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
  // The authors follow the pieces in the same stream, so they begin at `list.length`.
  numbers(list.length, author.length).copy(head, 0x1ba)
  const texts = [Buffer.from(text, 'latin1'), Buffer.from(notes, 'utf16le')]
  return { WordDocument: Buffer.concat([head, ...texts]), '0Table': Buffer.concat([list, author]) }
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
  // A line too many fails as well: neither the font `Georgia` nor the field's `PAGE` may turn up.
  expect(found.flatMap(({ place, lines }) => lines.map((line) => `${place}: ${line}`))).toEqual(
    texts,
  )
})
