/*
 * Sets lines by hand and compares the whole text that linesMarkdown makes of them, where an empty
 * line parts two paragraphs.
 */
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
  // Baselines are 20 apart within a paragraph and 30 between the two; the last line starts higher
  // on page 1, so no gap leads to it.
  const lines = [line(full, 700, 0), line(last, 680, 0), line(full, 650, 0), line(last, 700, 1)]
  expect(linesMarkdown(lines, '')).toBe(`${full}\n${last}\n\n${full}\n${last}`)
})

test('Chinese paragraphs begin further in, without more space above them', () => {
  const line = (text: string, x: number, at: number): PrintedLine => {
    return { text, x, end: x + 10 * text.length, y: 700 - 15 * at, size: 10, page: 0 }
  }
  const first = ['研究人员没有打断参与者，只是在最后补', '充了几个问题，然后把记录整理成表格。']
  const second = ['多数人并不关心技术细节，他们只想尽快', '把事情办完。']
  // Even lines begin at 70, two sizes further in than 50, which is within the 0.8 to 4 that
  // isIndented takes.
  const lines = [...first, ...second].map((text, at) => line(text, at % 2 ? 50 : 70, at))
  expect(linesMarkdown(lines, '')).toBe(`${first.join('')}\n\n${second.join('')}`)
})
