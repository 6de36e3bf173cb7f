import { expect, test } from 'vitest'
import { withMarks } from './apart-marks'

test('marks drawn behind a page’s text go to their items, whichever side they are read from', () => {
  const line = (text: string, x: number, end: number, y: number) => {
    return { text, x, end, y, size: 10, page: 0 }
  }
  const lines = [line('לצלם את סביבת העבודה', 62, 170, 80), line('للجميع', 92, 130, 60)]
  const marks = [line('.1', 54, 62.3, 80), line('•', 56, 61, 60), line('.5', 20, 30, 20)]
  const texts = withMarks([...lines, ...marks]).map(({ text }) => text)
  expect(texts).toEqual(['1. לצלם את סביבת העבודה', '• للجميع', '.5'])
})
