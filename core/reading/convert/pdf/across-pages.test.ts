/*
 * Checks what a page's end does to text: which lines repeat as header or footer, and which go on
 * behind it. The first two tests ask `runningLines` alone; the others read the finished Markdown,
 * where halves of an address must meet although a footnote or a smaller font comes between.
 */
import { expect, test } from 'vitest'
import { runningLines } from './across-pages'
import { linesMarkdown } from './lines-markdown'

test('the address of a web page below each page is a footer, also of two pages', () => {
  const line = (text: string, y: number, page: number) => {
    return { text, x: 50, end: 300, y, size: 10, page }
  }
  // Numbers count as equal when places are compared, so both addresses share one. The sentences
  // differ by 1 in height, or they would pass for a header, too.
  const lines = [0, 1].flatMap((page) => [
    line(`Page ${page} says this.`, 700 - page, page),
    line(`https://port.example/harbour ${page + 1}/2`, 20, page),
  ])
  expect([...runningLines(lines)].map(({ text }) => text.slice(-3))).toEqual(['1/2', '2/2'])
})

// "there." stands at 80 on both pages, but a line that begins with a small letter must come on
// more than two to count as running.
test('what two footnotes end in is no footer, though it stands in the same place', () => {
  const note = ['nobody knew who looks after the one tablet that all share', 'there.']
  const begun = ['¹ They said so, and it was clear that', '² We had not heard so from them, as']
  const lines = begun.flatMap((first, page) =>
    [`${first} far as we know`, ...note].map((text, at) => {
      return { text, x: 50, end: 50 + 4 * text.length, y: 100 - 10 * at, size: 8, page }
    }),
  )
  expect(runningLines(lines).size).toBe(0)
})

test('an address that a page’s end parts is whole, also around a footnote', () => {
  const line = (text: string, y: number, page = 0, size = 10) => {
    return { text, x: 50, end: 50 + 5 * text.length, y, size, page }
  }
  // The footnote's size keeps it apart from the text, whose last line is still the address when
  // page 1 begins. Only what stands before the first blank there belongs to it.
  const lines = [
    line('Nobody knew who looks after the tablet that all share: https://example.org/', 100),
    line('¹We did not expect to hear that people write passwords on notes.', 60, 0, 8),
    line('studies/78880 After the workshops it was clear that the form asks twice.', 700, 1),
  ]
  expect(linesMarkdown(lines, '')).toContain('https://example.org/studies/78880\nAfter')
})

test('the rest of a footnote’s address stands below the next page’s text, in a font of its own', () => {
  const line = (text: string, y: number, page: number, size = 10) => {
    return { text, x: 50, end: 50 + 5 * text.length, y, size, page }
  }
  const text = 'Nobody knew who looks after the tablet that all of them share.'
  // At size 7 the rest matches neither the text's 10 nor the footnote's 8, so size alone can't
  // tell where it belongs: the cut address has to.
  const lines = [
    ...[line(text, 700, 0), line(text, 688, 0), line(text, 676, 0)],
    line('¹We did not expect to hear that there is a list: https://', 60, 0, 8),
    ...[line(`${text} So`, 690, 1), line(text, 678, 1), line('example.org/visits/7', 60, 1, 7)],
  ]
  expect(linesMarkdown(lines, '')).toContain('https://example.org/visits/7')
})
