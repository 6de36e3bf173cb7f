/*
 * Lays out Thai lines of known width and asks joinedLines whether one goes on in another without a
 * blank. It gathers evidence from the whole list first, so changing one line may turn another
 * pair's answer.
 */
import { expect, test } from 'vitest'
import { withEdges } from '../column-edges'
import type { PrintedLine } from '../printed-lines'
import { joinedLines } from './line-ends'

/** Lines of 10 points a letter. */
const printed = (texts: string[], page = 0): PrintedLine[] =>
  texts.map((text, at) => {
    // Marks take no width, as in roomOfFirst: เสี่ is four signs but 20 points.
    const end = 50 + 10 * text.replace(/\p{M}/gu, '').length
    // Without endsInBlank, no drawn or missing blank settles a pair.
    return { text, x: 50, end, y: -15 * at, size: 10, page }
  })

test('a Thai word that a full line parts is whole, also where others end at blanks', () => {
  const lines = withEdges(
    printed([
      'เพื่อนสอนให้ใช้ทีละขั้นตอน',
      'คุณแม่บอกว่าตัวหนังสือเล็กเกินไป',
      'ลูกค้าของร้านเราส่วนใหญ่เป็นขาประจำ',
      'เวลาของมาส่งช้าไม่มีการแจ้งเตือน',
      'ส่วนขยายที่ยังไม่ตรวจสอบนี้ก็อาจจะมีความเสี่',
      'ยงต่อคุณ',
    ]),
  )
  const areJoined = joinedLines(lines)
  expect(lines.slice(1).map((line, at) => areJoined(lines[at]!, line))).toEqual([
    false,
    false,
    false,
    false,
    true,
  ])
})

// Line one has a blank between ทุกคน and ผู้บริหาร, so seenElsewhere finds one for the second
// line's end.
test('a Thai sentence ends at a line where its last word ends others, too', () => {
  const lines = withEdges(
    printed([
      'บันทึกเสียงโดยได้รับความยินยอมจากทุกคน ผู้บริหารต้องการปรับปรุง',
      'การสื่อสารระหว่างแผนกให้ดีขึ้นมากและได้รับความยินยอมจากทุกคน',
      'ผู้บริหารอยากได้ปุ่มที่ใหญ่ขึ้นและบอกว่าเชื่อถือกระดาษมากกว่าเดิม',
    ]),
  )
  const areJoined = joinedLines(lines)
  expect([1, 2].map((at) => areJoined(lines[at - 1]!, lines[at]!))).toEqual([true, false])
})

// THAI_WITHIN settles the first row, THAI_BEGINNING the second; the last two differ only in the
// line above.
test.each([
  ['การสัมภาษณ์ทั้งหมดใช้เวลาครั้ง', 'ละประมาณสี่สิบนาทีในห้องประชุมของเรา', true],
  ['ผู้วิจัยนั่งฟังและไม่ได้ขัดจังหวะ', 'เพียงแต่ถามคำถามเพิ่มเติมในตอนท้ายเท่านั้น', false],
  ['ตอนนั้นอินเทอร์เน็ตที่บ้านของฉันช้ามาก', 'เราต้องรออยู่เกือบครึ่งชั่วโมงทุกครั้ง', false],
  ['ข้อมูลทั้งหมดจะถูกเก็บไว้ในห้องของ', 'เราต้องรออยู่เกือบครึ่งชั่วโมงทุกครั้ง', true],
])(
  '%s: the words around a line end tell whether a Thai sentence ends there',
  (above, line, isOne) => {
    const lines = withEdges(printed([above, line]))
    expect(joinedLines(lines)(lines[0]!, lines[1]!)).toBe(isOne)
  },
)

test('what stands between two lines elsewhere does so at the end of a page, too', () => {
  const text = ['เมื่อวานนี้ตัวหนังสือบนจอเล็กเกินไปนัดกันใหม่', 'ตัวหนังสือบนหน้าจอเล็กเกินไป']
  // nextOf also takes the next page's first three lines, so the "2" doesn't hide the line behind
  // it.
  const lines = withEdges([...printed(text), ...printed(['2', 'นัดกันใหม่พรุ่งนี้'], 1)])
  expect(joinedLines(lines)(lines[1]!, lines[3]!)).toBe(true)
})
