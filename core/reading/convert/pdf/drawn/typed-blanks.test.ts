import type { TextItem } from 'pdfjs-dist/types/src/display/api'
import { expect, test } from 'vitest'
import { withTypedBlanks } from './typed-blanks'

const textItem = (str: string) =>
  ({ str, transform: [10, 0, 0, 10, 0, 0], width: 50, height: 10 }) as unknown as TextItem

test('words that a line presses together keep their blanks where few are drawn', () => {
  const items = ['som du vill', 'och\fde', 'om\vdu\vhar\vdet\vhär'].map(textItem)
  expect(withTypedBlanks(items)[2]).toMatchObject({ str: 'om du har det här' })
})

test('a blank stands before letters that Ghostscript writes as Chinese ones', () => {
  const [read] = withTypedBlanks([textItem('al\t昀椀nal\fde')])
  expect(read).toMatchObject({ str: 'al final de' })
})

test('a gap between Korean words is a blank, also where each has a text of its own', () => {
  const texts = ['앱으로', '\f', '이사하기', ' x']
  const items = texts.map((str) => ({ ...textItem(str), width: str === '\f' ? 2 : 30 }))
  expect(
    withTypedBlanks(items)
      .map((item) => 'str' in item && item.str)
      .join(''),
  ).toBe('앱으로 이사하기 x')
})

test('a stretched line of Thai has no blanks between its letters and quotes', () => {
  const [read] = withTypedBlanks([textItem('ช\vา\v”\vห\tลั\tง')])
  expect(read).toMatchObject({ str: 'ชา”หลัง' })
})

test.each([
  [
    'a blank between two clauses',
    'ห้องรอตรวจมีเก้าอี้ไม่พอ\fในสัปดาห์แรก',
    'ห้องรอตรวจมีเก้าอี้ไม่พอ ในสัปดาห์แรก',
  ],
  ['mere room between words', 'ห้อง\fรอ\fตรวจ\fมี\fเก้าอี้', 'ห้องรอตรวจมีเก้าอี้'],
])('where some blanks of a Thai text are drawn, a gap is %s', (_, drawn, str) => {
  const items = withTypedBlanks(['ในช่วงบ่าย มีผู้ให้ข้อมูล', drawn].map(textItem))
  expect(items[1]).toMatchObject({ str })
})
