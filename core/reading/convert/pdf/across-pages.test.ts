import { expect, test } from 'vitest'
import { runningLines } from './across-pages'

test('the address of a web page below each page is a footer, also of two pages', () => {
  const line = (text: string, y: number, page: number) => {
    return { text, x: 50, end: 300, y, size: 10, page }
  }
  const lines = [0, 1].flatMap((page) => [
    line(`Page ${page} says this.`, 700 - page, page),
    line(`https://port.example/harbour ${page + 1}/2`, 20, page),
  ])
  expect([...runningLines(lines)].map(({ text }) => text.slice(-3))).toEqual(['1/2', '2/2'])
})
