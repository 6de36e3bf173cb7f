/*
 * Joins random YAML, JSON and front matter three ways and checks that the outcome can still be
 * parsed. Inputs pass the same parse check before they are joined, so an unreadable result comes
 * from the join and not from what went in. Which side's words win isn't checked here.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../scripts/endurance/random'
import type { Clash } from '../../base/join/join-prose'
import { joinText } from '../../base/join/join-text'
import { readYaml } from '../../base/yaml'
import { splitSummary } from '../../records/files/front-matter'
import { mergeText } from './merge-text'

const isYaml = (text: string) => readYaml(text) !== undefined
const isJson = (text: string) => {
  try {
    return JSON.parse(text) !== undefined
  } catch {
    return false
  }
}

test.each([
  [
    'a.yaml',
    isYaml,
    'a:|a: b|b: c|- a: b|- a|  b: c|  - d|  - id: x|    t: >|      w|x: [a|]|# c||  w|  f"',
  ],
  ['a.json', isJson, '{|}|"a": 1,|"a": 1|"b": 2,|"b": 2|[|]|],'],
] as const)(
  'in %s, nobody’s join makes what can’t be read of two texts that can',
  (file, isRead, all) => {
    const random = new Random(1)
    const lines = all.split('|')
    const textOf = (some: readonly string[]) => some.map((line) => `${line}\n`).join('')
    /** Some lines that can be read, with one or two changed. */
    const near = (some: readonly string[]): string[] => {
      for (;;) {
        // A fresh copy for each try, since the start is shared by both sides and a failed try must
        // not carry over.
        const now = [...some]
        for (let left = 1 + random.below(3); left > 0; left--)
          now.splice(random.below(now.length + 1), random.below(2), random.pick(lines))
        if (isRead(textOf(now))) return now
      }
    }
    let start = file === 'a.json' ? ['{', '}'] : ['a: b']
    for (let n = 0; n < 2000; n++) {
      const sides = [start, near(start), near(start)].map(textOf) as [string, string, string]
      const { conflicts } = mergeText(file, ...sides)
      // The first merge only tells which questions come up; the second gets `both` as the answer
      // to each.
      const both = Object.fromEntries(conflicts.map(({ key }) => [key, 'both' as const]))
      for (const text of [joinText(file, ...sides).value, mergeText(file, ...sides, both).text])
        expect(isRead(text), JSON.stringify([...sides, text], null, 1)).toBe(true)
      // Long ones change too little.
      start = start.length > 6 ? start.filter((_, at) => at < 2) : near(start)
      // The cut may leave something like `{` and `"a": 1,`, which can't be read, so two lines are
      // drawn until they can.
      while (!isRead(textOf(start))) start = [random.pick(lines), random.pick(lines)]
    }
  },
)

test('a front matter that is joined can be read, whatever form it has and whatever is picked', () => {
  const random = new Random(1)
  const lines = 'b: c|c: d. e|c: f. e g|  - d|  - id: x|t: >-|  w. x|  v. x|d:|# c|'.split('|')
  // An unclosed `[` never parses, so a text whose front matter isn't found counts as unreadable.
  const frontOf = (text: string) => splitSummary(text).front ?? '['
  const textOf = (some: readonly string[]) =>
    `---\na: >-\n  folded\n${some.map((line) => `${line}\n`).join('')}---\n\nWords.\n`
  const some = (): string => {
    for (;;) {
      const text = textOf(Array.from({ length: 1 + random.below(5) }, () => random.pick(lines)))
      if (isYaml(frontOf(text))) return text
    }
  }
  for (let n = 0; n < 1000; n++) {
    const sides = [some(), some(), some()] as const
    // An empty side is left out, so that no blank lines stand in for it.
    const both = ({ ours, theirs }: Clash) => [ours, theirs].filter(Boolean).join('\n\n')
    for (const choose of [undefined, both]) {
      const { value } = joinText('a.md', ...sides, choose)
      const shown = [...sides, value].join('\n=====\n')
      expect(isYaml(frontOf(value)), shown).toBe(true)
      // Two pieces mean that the body is there exactly once: lost it would give one, doubled
      // three.
      expect(value.split('Words.'), shown).toHaveLength(2)
    }
  }
})

test('an alias never loses its anchor', () => {
  // One side deletes the line with `&x` while the other adds `*x`; taking both edits would leave
  // an alias to nothing, which YAML rejects.
  const old = 'a: &x One\nb: Two\n'
  const value = joinText('a.yaml', old, 'b: Two\n', `${old}c: *x\n`).value
  expect(isYaml(value), value).toBe(true)
})
