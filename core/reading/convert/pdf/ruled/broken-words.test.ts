/*
 * Lays out short texts as one column's cell, lets the code under test move parted letters up a
 * line, and compares the texts left in each item. Items are changed in place, so one whose letters
 * all moved stays in the list with an empty text.
 */
import { expect, test } from 'vitest'
import type { PdfItem } from '../drawn/pdf-item'
import { withUnbrokenWords } from './broken-words'
import type { RuledTable } from './ruled-table'

const textAt = (text: string, x: number, y: number): PdfItem => {
  return { text, x, y, width: 10 * text.length, size: 10, endsLine: false }
}

function wholeWords(items: PdfItem[], hasColumnsDrawn: boolean): string[] {
  const place = { row: 0, column: 0, rows: 1, columns: 1, left: 0, right: 75, bottom: 0, top: 30 }
  const grid = { ...place, columns: [0, 75], hasColumnsDrawn, cells: [place] }
  const table: RuledTable = {
    grid,
    rows: [{ told: { table: '', cells: [] }, cells: [{ id: '', place, items }] }],
  }
  withUnbrokenWords([table])
  return items.map(({ text }) => text)
}

test('a Korean word that is drawn in two parts stays whole in the line below its cell’s first one', () => {
  // The second part begins at 10, just where the first ends, so both read as one word and no
  // syllable stands alone.
  const items = [textAt('시간이 길어서', 0, 20), textAt('인', 0, 6), textAt('력을 늘려야', 10, 6)]
  expect(wholeWords(items, true)).toEqual(['시간이 길어서', '인', '력을 늘려야'])
})

test('a word is whole that its column had no room for, also without lines, and a comma stands behind it', () => {
  expect(wholeWords([textAt('Visito', 0, 20), textAt('r', 0, 6)], false)).toEqual(['Visitor', ''])
  const items = [textAt('Ward', 0, 20), textAt(', York', 0, 6)]
  expect(wholeWords(items, false)).toEqual(['Ward,', ' York'])
  // "War" and "d" make "Ward", which the first line has beside another word; the comma moves up
  // with the "d".
  const parted = [textAt('a Ward', 0, 34), textAt('War', 0, 20), textAt('d, York', 0, 6)]
  expect(wholeWords(parted, false)).toEqual(['a Ward', 'Ward,', ' York'])
})

test('without lines, the widest word of a column is no part of the next one', () => {
  // The blank drawn behind it shows that the line ended between words.
  const full = { ...textAt('as one', 0, 20), endsInBlank: true }
  const items = [textAt('Steady', 0, 34), full, textAt('now', 0, 6)]
  expect(wholeWords(items, false)).toEqual(['Steady', 'as one', 'now'])
})
