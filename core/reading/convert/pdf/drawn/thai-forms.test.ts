/*
 * Checks the repair of Thai in two stages: single strings pass through withThaiLetters and then
 * withThaiOrder, while withThaiMarks gets whole items, since it gathers evidence on each font from
 * all its texts before it changes one.
 */
import { expect, test } from 'vitest'
import { withThaiLetters, withThaiMarks, withThaiOrder } from './thai-forms'

test.each([
  ['marks that stand lower or further left', 'ผ\uf70b\u0e39เข\uf70bา', 'ผ\u0e39\u0e49เข้า'],
  [
    'the halves of ำ',
    'จํ\u0e32เป็น น\u0e33้\u0e32 ซํ\ufffd\u0e32 ส\u0120\u0e32',
    'จ\u0e33เป็น น้\u0e33 ซ\ufffd\u0e33 ส\u0e33',
  ],
  ['two tones on one letter', 'อย\u0e48\u0e49', 'อย\u0e39\u0e48'],
  ['a tone that is called ุ', 'กลุ\u0e38มตัวอย\u0e38าง', 'กลุ่มตัวอย่าง'],
  ['two marks that are called alike', 'ผ\u0e49\u0e49ให้', 'ผ\u0e39\u0e49ให้'],
])('%s are the letters that people type', (_, drawn, typed) => {
  expect(withThaiOrder(withThaiLetters(drawn))).toBe(typed)
})

test('marks that a font calls by the names of each other are those of Thai words', () => {
  const item = (str: string, fontName: string) => {
    return { str, fontName, width: 9, height: 9, transform: [], dir: 'ltr', hasEOL: false }
  }
  // Font "a" has ใหู once and no right counterpart, so its marks change places, but not that of
  // ครั้ง, which stands behind another mark. In "c" each ำ becomes า, and the ; stays, as only
  // withThaiOrder joins halves.
  const items = [item('ใหูล้กคูา ครั้ง', 'a'), item('ลูกค้า', 'b'), item('ส;ำหรับพัฒนำ', 'c')]
  items.push(
    item('ผ้้ส้งอายุพ้ดคุยกับล้กค้าได้ ด้ราคาใกล้กัน', 'd'),
    item('แนวค\u0e33\x06ถ\x06มซ\u0e33้\x06', 'e'),
  )
  expect(withThaiMarks(items).map((each) => 'str' in each && each.str)).toEqual([
    'ให้ลูกค้า ครั้ง',
    'ลูกค้า',
    'ส;าหรับพัฒนา',
    'ผู้สูงอายุพูดคุยกับลูกค้าได้ ดูราคาใกล้กัน',
    'แนวค\u0e33\u0e32ถามซ\u0e33้\u0e32',
  ])
})

// Two different control signs, or ่ twice in a row, make those marks unreadable in the whole font;
// the ้ of บ้าน has its own name and stays.
test.each([
  ['has no names for several marks', 'เป\x19ดหนึ\x1dง', 'เป\ufffdดหนึ\ufffdง'],
  ['calls several marks by one name', 'หม\u0e48\u0e48บ้าน', 'หม\ufffd\ufffdบ้าน'],
])('where a font %s, none is guessed', (_, str, typed) => {
  const item = { str, fontName: 'a', width: 9, height: 9, transform: [], dir: 'ltr', hasEOL: false }
  expect(withThaiMarks([item])).toMatchObject([{ str: typed }])
})
