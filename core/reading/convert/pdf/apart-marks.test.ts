/*
 * Checks that marks which the page holds as lines of their own come back to their text: list marks
 * in front of it, footnote marks behind it. Marks that fit no line must stay as they are.
 */
import { expect, test } from 'vitest'
import { withMarks, withNoteMarks } from './apart-marks'

test('marks drawn behind a page’s text go to their items, whichever side they are read from', () => {
  const line = (text: string, x: number, end: number, y: number) => {
    return { text, x, end, y, size: 10, page: 0 }
  }
  const lines = [line('לצלם את סביבת העבודה', 62, 170, 80), line('للجميع', 92, 130, 60)]
  // The first mark reaches 0.3 into its line, within the 1 allowed at size 10; the second stands
  // 37 away, below the limit of 40. No line is at the height of the third, so its full stop isn't
  // turned either.
  const marks = [line('.1', 54, 62.3, 80), line('•', 50, 55, 60), line('.5', 20, 30, 20)]
  const texts = withMarks([...lines, ...marks]).map(({ text }) => text)
  expect(texts).toEqual(['1. לצלם את סביבת העבודה', '• للجميع', '.5'])
})

test('a footnote’s mark that had no room goes to the line above it, and a page’s number doesn’t', () => {
  const line = (text: string, end: number, y: number, size = 10) => {
    return { text, x: 50, end, y, size, page: 0 }
  }
  // Sizes 8.3 and 5.8 are below 0.85 of the 10 above them; the last number is as large as the text
  // and stays.
  const lines = [
    line('केवल ४६ लोगों ने नीति को पढ़ा।', 240, 130),
    line('2', 54, 118, 8.3),
    line('两位参与者迟到了半个小时。', 530, 100),
    line('1', 54, 90, 5.8),
    line('1', 55, 50),
  ]
  expect(withNoteMarks(lines).map(({ text }) => text)).toEqual([
    'केवल ४६ लोगों ने नीति को पढ़ा।²',
    '两位参与者迟到了半个小时。¹',
    '1',
  ])
  const told = { id: 'a', level: 0, items: [], cell: null }
  const parted = [line('फ़ोन नंबर माँगा।', 240, 130), line('³ हालाँकि', 240, 118)]
  const texts = withNoteMarks(parted.map((each) => ({ ...each, told }))).map(({ text }) => text)
  expect(texts).toEqual(['फ़ोन नंबर माँगा।³', 'हालाँकि'])
  // In the next column, and below a widely set line.
  for (const y of [760, 55]) {
    // One mark stands higher than its line, the other 25 below it, where 17 is the limit: only the
    // shared `told` joins them.
    const apart = [line('三位司机把时刻表打印出来贴在门上', 240, 80), line('1', 54, y, 6)]
    const whole = withNoteMarks(apart.map((each) => ({ ...each, told })))
    expect(whole.map(({ text }) => text)).toEqual(['三位司机把时刻表打印出来贴在门上¹'])
  }
})
