import { expect, test } from 'vitest'
import { linesMarkdown } from './lines-markdown'
import type { PrintedLine } from './printed-lines'

test.each([
  ['Hebrew', 'הוא היסס זמן רב ולבסוף לחץ על הכפתור', 'ואחר כך סגר את החלון.'],
  ['Hindi', 'यह तरीका सबके लिए आसान है, लेकिन इससे उन्हें', 'असुरक्षा महसूस होती है।'],
])('a sentence in %s goes on in a widely set line, and on the next page', (_, full, last) => {
  const line = (text: string, y: number, page: number): PrintedLine => {
    return { text, x: 50, end: 50 + 5 * text.length, y, size: 10, page }
  }
  const lines = [line(full, 700, 0), line(last, 680, 0), line(full, 650, 0), line(last, 700, 1)]
  expect(linesMarkdown(lines, '')).toBe(`${full}\n${last}\n\n${full}\n${last}`)
})
