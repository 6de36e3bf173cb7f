import { expect, test } from 'vitest'
import type { PrintedLine } from '../printed-lines'
import { tornWords } from './torn-words'

test("only a word that fills its cell goes on without a blank, and no address's name", () => {
  const row = { table: 't', cells: [] }
  const line = (text: string, id: string, isCell = true): PrintedLine => ({
    ...{ text: text.trim(), x: 0, end: 6 * text.trim().length, edge: 60, y: 0, size: 10, page: 0 },
    endsInBlank: text.endsWith(' '),
    told: { id, level: 0, items: [], cell: isCell ? { id, row } : null },
  })
  const parts = [
    ['with ', 'blanks ', 'behind ', 'all ', 'words'].map((text) => line(text, 'a')),
    ['Weiterentw', 'icklung'].map((text) => line(text, 'b')),
    ['ja', 'nein'].map((text) => line(text, 'c')),
    ['Margaretha', 'Postbox 5'].map((text) => line(text, 'd', false)),
    // No word that is as wide as its own cell's text: those below have more room.
    ['Age', 'partly'].map((text) => ({ ...line(text, 'e'), edge: 36 })),
    ['Ver-', 'ein-', 'ba-', 'rung'].map((text) => line(text, 'f')),
  ]
  const whole = tornWords(parts.flat())
  expect(parts.slice(1).map((part) => whole(part).map(({ text }) => text))).toEqual([
    ['Weiterentwicklung'],
    ['ja', 'nein'],
    ['Margaretha', 'Postbox 5'],
    ['Age', 'partly'],
    ['Ver-', 'ein-', 'ba-', 'rung'],
  ])
})
