/*
 * Checks that Markdown is read into blocks whose runs point back into the file, and that a quote
 * is found again through those offsets. Short texts go through `parseMarkdown` and are compared in
 * the compact notation that `show` writes. `Passages` builds on the same runs, to read a range
 * without its marks and to map a quote back to a range. Very large inputs at the end check run
 * count and reading time.
 */
import { describe, expect, test } from 'vitest'
import { cpuTime, LONG_MS } from '../../../test/cpu-time'
import { blockRuns, type MarkdownBlock, parseMarkdown } from './markdown-blocks'
import { Passages } from './passages'

/** `*` emphasis, `!` strong, `` ` `` code, `>` a link; runs apart by `|`. */
const show = (block: MarkdownBlock): string => {
  // An item shows its marker, then its depth: `10` is an ordered item at depth 0, not a tenth one.
  const { kind } = block
  const name =
    kind === 'heading'
      ? `h${block.level}`
      : kind === 'item'
        ? `${block.ordered ? '1' : '-'}${block.depth}`
        : kind
  const runs = blockRuns(block).map(
    ({ text, code, em, strong, href }) =>
      `${em ? '*' : ''}${strong ? '!' : ''}${code ? '`' : ''}${text}${href === undefined ? '' : `>${href}`}`,
  )
  return [name, ...runs].join('|')
}

test.each([
  ['## Title ##', 'h2|Title'],
  ['## Plan #B notes', 'h2|Plan #B notes'],
  ['#Title', 'paragraph|#Title'],
  ['####### seven', 'paragraph|####### seven'],
  ['a\n---\nb', 'paragraph|a', 'rule', 'paragraph|b'],
  ['- - -', 'rule'],
  ['1) first\n    more\n    - deep\n\t* tab', '10|first\n    more', '-2|deep', '-1|tab'],
  ['~~~ r\nx <- 1\n\n~~~\nafter', 'code|`x <- 1\n', 'paragraph|after'],
  ['```\nopen', 'code|`open'],
  ['```\n```', 'code'],
  ['> one\r\n> two', 'quote|one|\n|two'],
  ['| a | b |\n|---|:--:|\n| a |  | x\\|y', 'table|a|b|a|x||y'],
  ['text\n| a |\n- b', 'paragraph|text', 'table|a', '-0|b'],
  [
    '**all *in* one** snake_case_name a_b_ _c_',
    'paragraph|!all |*!in|! one| snake_case_name a_b_ |*c',
  ],
  [
    '[label](to "title") ![chart](c.png) <https://a.b/c>',
    'paragraph|label>to| |*chart| |https://a.b/c>https://a.b/c',
  ],
  ['\\*no\\* ** * ` [a] <http://x', 'paragraph|*no|* ** * ` [a] <http://x'],
  ['**Name\\*** *a\\** b', 'paragraph|!Name|!*| |*a|**| b'],
  ['***both*** ***a* b', 'paragraph|*!both| **|*a| b'],
  ['`a *b*` *open `x*`', 'paragraph|`a *b*| |*open `x|`'],
])('%j', (md, ...expected) => {
  const blocks = parseMarkdown(md)
  expect(blocks.map(show)).toEqual(expected)
  // A run is an unbroken slice of the file, so a dropped backslash has to split it: `x\|y` gives
  // `x` and `|y`, shown as `x||y`.
  for (const run of blocks.flatMap(blockRuns))
    expect(md.slice(run.start, run.start + run.text.length)).toBe(run.text)
})

describe('passages', () => {
  const md = '# Setup\n\nShe *gave up*\non the second step.\n\nThen she called us. Then she left.\n'
  const quoted = (range: { start: number; end: number } | null, text = md) =>
    range && text.slice(range.start, range.end)

  test('a range reads as it is seen, across blocks too', () => {
    const passages = new Passages(md)
    expect(passages.text(md.indexOf('gave'), md.indexOf(' she called'))).toBe(
      'gave up on the second step. Then',
    )
    expect(passages.text(5, 5)).toBe('')
  })

  // Expected values are slices of the file, so they keep marks and line breaks that the quote
  // lacks. An empty quote returns its anchor unless that ends past the text.
  test.each([
    ['up on the second step. Then she', 0, 'up*\non the second step.\n\nThen she'],
    ['then she', md.length, 'Then she'],
    ['THEN SHE LEFT.', 0, 'Then she left.'],
    ['Then she slept', 0, null],
    ['', 3, ''],
    ['', md.length + 1, null],
  ])('the quote "%s" is found from %i on', (quote, start, expected) => {
    expect(quoted(new Passages(md).place({ start, end: start }, quote))).toBe(expected)
  })

  test('of two places that read the same, the nearest is taken, the first when both are as near', () => {
    // `ab` stands at 0, 6 and 12. From 9 both 6 and 12 are 3 away, and the earlier one stays.
    const passages = new Passages('ab xx ab xx ab')
    expect(passages.place({ start: 9, end: 9 }, 'ab')?.start).toBe(6)
    expect(passages.place({ start: 8, end: 9 }, 'xx')?.start).toBe(9)
    expect(passages.place({ start: 3, end: 3 }, 'ab')?.start).toBe(0)
  })

  test('what moved keeps its quote', () => {
    // `gave` stands at 14 and moves to 28. The old range now reads `Setup`, so `place` has to
    // search.
    const start = md.indexOf('gave')
    const longer = `Added above.\n\n${md}`
    expect(quoted(new Passages(longer).place({ start, end: start + 7 }, 'gave up'), longer)).toBe(
      'gave up',
    )
  })
})

test('there is no limit to the marks in a block', () => {
  const [quote] = parseMarkdown(`> ${'*a* '.repeat(150_000)}`)
  // Each repeat gives two runs, the emphasised letter and the space behind it, the last space
  // included.
  expect(blockRuns(quote!)).toHaveLength(300_000)
})

test('any content is read in linear time', async () => {
  const patterns = [
    '*a ',
    '`',
    '[a](',
    '**a ',
    '_a_b',
    '<http://',
    '![',
    '\\',
    '| ',
    '\n',
    '- a\n',
    '#  ',
    ' ',
    '- ',
    '*a* ',
  ]
  for (const pattern of patterns) {
    // The lengths all divide 300,000, so each text is equally long.
    const md = pattern.repeat(300_000 / pattern.length)
    // A quote that is nowhere takes `place` through both the exact and the case-folded search, and
    // a new `Passages` leaves nothing cached.
    const read = () => new Passages(md).place({ start: 0, end: 0 }, 'not there')
    expect(await cpuTime(read), pattern).toBeLessThan(LONG_MS)
  }
})
