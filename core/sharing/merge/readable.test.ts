import { expect, test } from 'vitest'
import { Random } from '../../../scripts/endurance/random'
import { joinText } from '../../base/join/join-text'
import { readYaml } from '../../base/yaml'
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
      const both = Object.fromEntries(conflicts.map(({ key }) => [key, 'both' as const]))
      for (const text of [joinText(file, ...sides).value, mergeText(file, ...sides, both).text])
        expect(isRead(text), JSON.stringify([...sides, text], null, 1)).toBe(true)
      // Long ones change too little.
      start = start.length > 6 ? start.filter((_, at) => at < 2) : near(start)
      while (!isRead(textOf(start))) start = [random.pick(lines), random.pick(lines)]
    }
  },
)
