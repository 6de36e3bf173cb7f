/*
 * Checks with made-up signs when a page counts as written downwards, and how its columns then
 * become lines from left to right. Both answers rest on where signs stand and how wide they are.
 */
import { expect, test } from 'vitest'
import type { PdfItem } from './pdf-item'
import { asWrittenAcross, isWrittenDown } from './written-down'

const sign = (text: string, x: number, y: number, width = 10): PdfItem => {
  return { text, x, y, width, size: 10, endsLine: true }
}

test('lines that are written downwards, from the right, are read as others are', () => {
  const columns = ['聞き書きをした海辺の町で', '祖母は笑って話してくれた。']
  const signs = columns.flatMap((column, at) =>
    Array.from(column, (letter, place) => sign(letter, 500 - 20 * at, 700 - 10 * place)),
  )
  // Figures lie on their side: 2019 runs from 91 to 113 below the edge at 800, and 年 begins at
  // 113.2, too near for a blank.
  const year = [sign('2019', 460.5, 709, 22), sign('年', 460, 678)]
  expect(isWrittenDown(signs)).toBe(true)
  const lines = asWrittenAcross([...signs, ...year], 800)
  expect(lines.map(({ text }) => text)).toEqual([...columns, '2019年'])
  expect(lines[0]!.y).toBeGreaterThan(lines[1]!.y)
})

test('a font that writes downwards draws each line as wide as a letter; others don’t', () => {
  const text = '祖母がこの町に嫁いできたのは、昭和の春だった。'
  expect([10, 230].map((width) => isWrittenDown([sign(text, 50, 700, width)]))).toEqual([
    true,
    false,
  ])
})

test('short names in a table, or below each other, aren’t written downwards', () => {
  const rows = Array.from({ length: 12 }, (_, at) => 700 - 15 * at)
  const names = rows.map((y) => sign('佐藤', 50, y, 20))
  // One row's 34 stands before the next row's 男, so none is below another; doubled, the 12 letters
  // pass the least number of 20.
  const table = rows.flatMap((y) => [sign('男', 50, y), sign('34', 90, y, 11)])
  expect([names, [...table, ...table]].map(isWrittenDown)).toEqual([false, false])
})
