/*
 * Runs withParagraphs over five one-letter parts and a hand-made structure tree, and reads off
 * which of them take the content id that comes first in their paragraph.
 */
import type { PDFPageProxy } from 'pdfjs-dist'
import { expect, test } from 'vitest'
import { withParagraphs } from './text-parts'

test('a bold word and a link belong to the paragraph around them', async () => {
  const text = (role: string, id: string) => ({ role, children: [{ type: 'content', id }] })
  const tree = {
    role: 'Root',
    children: [
      { role: 'P', children: [text('NonStruct', 'a'), text('Strong', 'b'), text('Link', 'c')] },
      { role: 'NonStruct', children: [text('P', 'd'), text('P', 'e')] },
    ],
  }
  const page = { getStructTree: async () => tree } as unknown as PDFPageProxy
  // Only the first item stands higher, so "b" begins a line that "c" goes on with: without such a
  // line the tree is not even asked for.
  const items = [...'abcde'].map((part, at) => {
    return { text: '付款', x: 0, y: at > 0 ? 0 : 12, width: 20, size: 10, endsLine: false, part }
  })
  const parts = (await withParagraphs(items, page)).map(({ part }) => part)
  expect(parts.join('')).toBe('aaade')
})
