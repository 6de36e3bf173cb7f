/*
 * Checks the pure parts of the document view: how notes are assigned to blocks, which blocks keep
 * their line breaks, and what reference the agent gets for selected words.
 */
import { expect, test } from 'vitest'
import type { SourceRecord } from '../../../core/documents/model/source'
import type { SourceFormat } from '../../../core/reading/model/formats'
import { Passages } from '../../../core/records/model/passages'
import { marksByBlock } from './block-marks'
import { keepsLines } from './own-lines'
import type { PassageNote } from './SourceText'
import { askAboutPassage } from './source-references'

const note = (id: string, start: number, end: number) =>
  ({ id, anchor: { kind: 'source', source: 'src-1', start, end }, quote: '' }) as PassageNote

test('each block gets the Notes that stand on it, and no others', () => {
  const { blocks } = new Passages('# One\n\nTwo\n\nThree')
  // The blocks begin at 0, 7 and 12. Note b runs from 3 to 14 and so touches all three, while c is
  // empty and sits where the second block ends, so it lands on none.
  const notes = [note('a', 2, 5), note('b', 3, 14), note('c', 10, 10), note('d', 12, 17)]
  const marks = marksByBlock(
    blocks,
    notes.map((note) => ({ note, start: note.anchor.start, end: note.anchor.end })),
  )
  const names = (at: number) => marks[at]?.map(({ note }) => note.id).join('')
  expect([0, 1, 2].map(names)).toEqual(['ab', 'b', 'bd'])
})

test('an address keeps its lines on the page, and a paragraph that a PDF’s paper cut has none', () => {
  const { blocks } = new Passages(
    'Ana Ruiz\nCalle Mayor 3\n28001 Madrid\n\nMost of the people whom we asked never\nread the letter before they came to us.\nThey asked at the desk.\n\n```\na\nb\n```',
  )
  // For the PDF, the widths without each block's last line are 8, 13, 38 and 39. The usual one is
  // 39, so lines must be shorter than 23.4: the address passes, the paragraph doesn't.
  const own = (format: SourceFormat) => blocks.map(keepsLines(blocks, format))
  expect(own('pdf')).toEqual([true, false, false])
  expect(own('docx')).toEqual([true, true, false])
  expect(own('md')).toEqual([false, false, false])
})

test('the agent is told of the Notes on the selected words, not of those beside them', () => {
  const source = {
    id: '',
    folder: 'studies/a/sources/my visit',
    study: { id: 'study-1', name: 'A', path: 'studies/a' },
  } as SourceRecord
  // Only `on` (9 to 12) shares a character with 5 to 10; the other two merely touch its edges.
  const notes = [note('before', 0, 5), note('on', 9, 12), note('after', 10, 20)]
  const words = { start: 5, end: 10, quote: 'said  so', top: 0, left: 0 }
  expect(askAboutPassage(source, notes, words)).toBe(
    '[ref study=study-1 source="studies/a/sources/my visit" note=on chars=5-10 file="studies/a/sources/my visit/source.md" quote="said so"] ',
  )
})
