/*
 * Checks how printed lines become whole paragraphs again in scripts without blanks between words,
 * and in Korean. Lines get made-up positions, because joining depends on how far each reaches
 * across its column.
 */
import { expect, test } from 'vitest'
import { partedKorean } from './korean-lines'
import { withoutStretching, withUnspacedLines } from './unspaced-lines'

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
  [
    'a language whose lines end behind a word',
    ['ไม่สามารถคัดลอกไดเรกทอรีทั้ง', 'ยวงได้'],
    ['ไม่สามารถคัดลอกไดเรกทอรีทั้งยวงได้'],
  ],
  ['the fields of a form', ['お名前', 'お仕事', 'ご住所'], ['お名前', 'お仕事', 'ご住所']],
  ['languages with blanks', ['The first line of it', 'and the second line'], null],
])('%s', (_, lines, whole) => {
  // The third Japanese line ends at 160, 50 short of the edge at 210; only less than 30 may be
  // free, so the next sentence stays apart.
  const printed = lines.map((text) => {
    return { text, x: 50, end: 50 + 10 * text.length, y: 0, size: 10, page: 0 }
  })
  expect(withUnspacedLines(printed, () => false)).toEqual(whole ?? lines)
})

test('a Korean word that a line parts is whole, where the text has it', () => {
  const texts = ['저는 필터를 씁니다', '그 필터를 매일 켜고 필', '터를 끕니다 그리고', '또 켭니다']
  const lines = texts.map((text) => ({ text, x: 50, end: 200, y: 0, size: 10, page: 0 }))
  expect(withUnspacedLines(lines, partedKorean(texts))).toEqual([
    '저는 필터를 씁니다',
    '그 필터를 매일 켜고 필터를',
    '끕니다 그리고',
    '또 켭니다',
  ])
})

test('a Korean line goes on with the ending of a word', () => {
  const texts = ['검색한 다음에 새 메뉴', '를 고르고 저장', '합니다 하지만']
  // Neither 메뉴를 nor 저장합니다 stands whole in these texts, so the endings must be enough.
  const isParted = partedKorean(texts)
  expect([isParted(texts[0]!, texts[1]!), isParted(texts[1]!, texts[2]!)]).toEqual([true, true])
})

test('a Chinese paragraph goes on in the next column, and items begin anew', () => {
  const line = (text: string, x: number, y: number) => {
    return { text, x, end: x + 10 * text.length, y, size: 10, page: 0 }
  }
  // The jump of y from 88 to 700 begins a column. The second line ends at 100 where its own column
  // reaches 220, so nothing joins it from there.
  const lines = [
    line('这一段文字在第一栏中开始并且在那里', 50, 100),
    line('的末尾继续', 50, 88),
    line('到第二栏的顶部才会真正地结束', 300, 700),
    line('。', 300, 688),
    line('1. 第一个问题', 300, 676),
  ]
  expect(withUnspacedLines(lines, () => false)).toEqual([
    '这一段文字在第一栏中开始并且在那里的末尾继续',
    '到第二栏的顶部才会真正地结束。',
    '1. 第一个问题',
  ])
})

test('a line stretched between its letters is one text', () => {
  // Four blanks between letters outnumber one unspaced pair, る。, so they go; 東京 大阪 has one against
  // two.
  expect(['ト を 含 め る。5 人', '東京 大阪'].map(withoutStretching)).toEqual([
    'トを含める。5 人',
    '東京 大阪',
  ])
})
