/*
 * Checks that blanks which only justification puts between letters or Thai words go, while typed
 * ones stay.
 */
import { expect, test } from 'vitest'
import { withoutStretching } from './stretched-lines'

test('a line stretched between its letters is one text', () => {
  const lines = [
    'ト を 含 め る。5 人 ？',
    '我 们 用 Wi-Fi 和 “ 新 ” 的 ？ 对',
    '联 系 方 式 ： a@example.cn ， 或 访 问',
    '直 待 到 17:30 。 年 长',
    '東京 大阪',
    'มี ใ ค ร ใ น บ้ า น',
    '☐ ใ ช่',
    'ใช่ ไม่ใช่',
  ]
  expect(lines.map(withoutStretching)).toEqual([
    'トを含める。5人？',
    '我们用Wi-Fi和“新”的？对',
    '联系方式：a@example.cn，或访问',
    '直待到17:30。年长',
    '東京 大阪',
    'มีใครในบ้าน',
    '☐ ใช่',
    'ใช่ ไม่ใช่',
  ])
})

test('a line of Thai that is stretched between its words is one text, and what people say in single words isn’t', () => {
  const talk = 'ค่ะ ค่ะ ใช่ ค่ะ ดี ค่ะ'
  // The odds of the talk's five blanks add up to 1.5, far above the limit of -2 for each, so it
  // stays.
  expect(['รอ นาน เกิน ไป และ เจ้า', talk].map(withoutStretching)).toEqual(['รอนานเกินไปและเจ้า', talk])
})
