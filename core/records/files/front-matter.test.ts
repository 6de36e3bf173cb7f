import { expect, test } from 'vitest'
import { openYaml } from '../../base/yaml'
import { frontMap, splitSummary, withFront } from './front-matter'

test.each([
  ['---\na: 1\n---\nText', 'a: 1', 'Text', 4],
  ['--- \r\na: 1\r\n---\t\r\nText', 'a: 1', 'Text', 4],
  ['\ufeff---\na: 1\n---\nText', 'a: 1', 'Text', 4],
  ['---\n\n---', '', '', 4],
  ['---\n---\na\n---\n', null, '---\n---\na\n---\n', 1],
  ['---\na: 1\n', null, '---\na: 1\n', 1],
  ['----\na\n---\n', null, '----\na\n---\n', 1],
  ['---\na: 1\n ---\n---x\n---\nb', 'a: 1\n ---\n---x', 'b', 6],
])('%j splits', (text, front, body, line) => {
  const split = splitSummary(text)
  expect(split).toEqual({ front, body, line, offset: text.length - body.length })
})

test('front matter that is no mapping reads as empty, and an empty body ends the file', () => {
  expect([null, '- a', 'a: [', 'a: 1\nb: off'].map(frontMap)).toEqual([
    {},
    {},
    {},
    { a: 1, b: 'off' },
  ])
  expect(withFront(openYaml('a: 1')!, '\n\n  Text \n\n')).toBe('---\na: 1\n---\n\n  Text\n')
  expect(withFront(openYaml('a: 1')!, ' \n')).toBe('---\na: 1\n---\n')
})
