/*
 * Pins how tokens are found and classified in summary text, and how tag markers are rewritten
 * without touching citations in the running text.
 */
import { expect, test } from 'vitest'
import { bulletMarkers, rewriteMarkers, summaryTokens } from './bracket-tokens'

const text = `## Setup
- [[code-a]] Gave up [[note-k3v9x2m4qa]]
\`\`\`
- [[code-b]] not read
\`\`\`
  1. [[ code-a ]][[code-b-c]] [[other]] Wants [[code-a]] a checklist
- Wants help [[code-a]]
`

test('tokens tell markers from citations and know their place', () => {
  const tokens = summaryTokens(text)
  expect(
    tokens.map(({ id, kind, marker, line }) => `${line} ${kind} ${id}${marker ? ' marks' : ''}`),
  ).toEqual([
    '2 code code-a marks',
    '2 note note-k3v9x2m4qa',
    '6 code code-a marks',
    '6 code code-b-c marks',
    '6 other other marks',
    '6 code code-a',
    '7 code code-a',
  ])
  for (const { id, start, end } of tokens) expect(text.slice(start, end)).toContain(id)
  expect(bulletMarkers(text)).toEqual([
    { line: 2, ids: ['code-a'] },
    { line: 6, ids: ['code-a', 'code-b-c'] },
  ])
})

// One change respaces the markers of every bullet, as `[[code-c]][[x]]` shows; the third text
// changes nothing and keeps its double blank.
test.each([
  ['- [[code-a]] [[code-b]] Text', '- [[code-b]] Text'],
  [
    '- [[code-b]] [[code-a]] Text\n- [[code-c]][[x]]  Odd',
    '- [[code-b]] Text\n- [[code-c]] [[x]] Odd',
  ],
  ['- [[code-c]][[code-d]]  Odd [[code-a]]', '- [[code-c]][[code-d]]  Odd [[code-a]]'],
  ['* [[code-c]] [[code-c]] Twice', '* [[code-c]] Twice'],
])('merging code-a into code-b in "%s"', (before, after) => {
  expect(rewriteMarkers(before, (id) => (id === 'code-a' ? 'code-b' : id))).toEqual({
    text: after,
    changed: before !== after,
  })
})

test('a removed marker leaves the bullet', () => {
  expect(rewriteMarkers('- [[code-a]] Text', () => null).text).toBe('- Text')
})
