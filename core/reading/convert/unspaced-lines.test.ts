import { expect, test } from 'vitest'
import { withUnspacedLines } from './unspaced-lines'

test.each([
  [
    'words that lines part, and a paragraph set tightly below',
    [
      '参加者の多くは見つけることができ',
      'ず、途中であきらめ、価格は1か月',
      '12,500円でした。',
      '次の人もそうだった。',
    ],
    [
      '参加者の多くは見つけることができず、途中であきらめ、価格は1か月12,500円でした。',
      '次の人もそうだった。',
    ],
  ],
  ['the fields of a form', ['お名前', 'お仕事', 'ご住所'], ['お名前', 'お仕事', 'ご住所']],
  ['languages with blanks', ['The first line of it', 'and the second line'], null],
])('%s', (_, lines, whole) => {
  const printed = lines.map((text) => {
    return { text, x: 50, end: 50 + 10 * text.length, y: 0, size: 10, page: 0 }
  })
  expect(withUnspacedLines(printed, () => false)).toEqual(whole ?? lines)
})
