/*
 * Pins down how front matter is split from a Markdown body and joined to it again. Between them
 * the tests cover where the split falls, what unusable YAML reads as, and that an edit leaves the
 * bytes around it alone.
 */
import { expect, test } from 'vitest'
import { openYaml, setKey, topMap } from '../../base/yaml'
import { frontMap, joinFront, laidOut, splitSummary } from './front-matter'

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
  // `off` has to stay a word; YAML 1.1 readers would make it false.
  expect([null, '- a', 'a: [', 'a: 1\nb: off'].map(frontMap)).toEqual([
    {},
    {},
    {},
    { a: 1, b: 'off' },
  ])
  // Only line breaks are cut from the front, so the first line keeps its indentation.
  const written = (body: string) => joinFront('', openYaml('a: 1'), laidOut(body))
  expect(written('\n\n  Text \n\n')).toBe('---\na: 1\n---\n\n  Text\n')
  expect(written(' \n')).toBe('---\na: 1\n---\n')
})

test.each([
  [
    'a body stays as it is',
    '--- \na:  1\n---\t\n\n\n Text',
    'b',
    '--- \na:  1\nb: 2\n---\t\n\n\n Text',
  ],
  [
    'lines end as they do',
    '---\r\na: 1\r\n---\r\nText\r\n',
    'b',
    '---\r\na: 1\r\nb: 2\r\n---\r\nText\r\n',
  ],
  ['an empty one is filled', '---\n{}\n---\nText', 'b', '---\nb: 2\n---\nText'],
  [
    'a missing one is added',
    '\ufeff# Text\r\nMore',
    'b',
    '\ufeff---\r\nb: 2\r\n---\r\n\r\n# Text\r\nMore',
  ],
  ['none is added for nothing', '# Text', null, '# Text'],
])('a front matter changes: %s', (_, text, key, expected) => {
  const document = openYaml(splitSummary(text).front ?? '')!
  const map = topMap(document)!
  // Without a key the document stays empty, and `joinFront` must then add no block.
  if (key) setKey(document, map, key, 2)
  expect(joinFront(text, document)).toBe(expected)
})
