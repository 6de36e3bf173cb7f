/*
 * Checks how `joinText` joins tables, scripts and YAML, which go by lines or entries and not by
 * sentences. The main test keeps each file as a map of things, changes two copies at random, works
 * out from the maps what must stand and how often somebody is asked, and compares that with the
 * joined text. The others cover lines that arrive twice, table separators, a YAML start mark, and
 * whether YAML entries give back the lines they were made from.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../scripts/endurance/random'
import { readYaml } from '../yaml'
import { joinText } from './join-text'
import { linesOf, yamlEntries } from './yaml-entries'

/** What a file says of each thing: its values, of which a table and a script have one. */
type Things = Map<string, string[]>

const KINDS: Record<string, { values: number; write(things: Things): string }> = {
  'answers.csv': {
    values: 1,
    write: (things) =>
      `id,answer\n${[...things].map(([id, [value]]) => `${id},${value}\n`).join('')}`,
  },
  'analysis.R': {
    values: 1,
    write: (things) => [...things].map(([id, [value]]) => `${id} <- ${value}\n`).join(''),
  },
  'notes.yaml': {
    values: 3,
    // Below its first line, each entry is indented by four blanks or more; `sorted` relies on that
    // to keep an entry in one piece. The line `it was` is the same in all entries, so it can't
    // tell them apart.
    write: (things) =>
      `# Notes\nnotes:\n${[...things]
        .map(
          ([id, [text, quote, tag]]) =>
            `  - id: ${id}\n    text: ${text}\n    quote: >\n      ${quote}\n      it was\n    tags: [${tag}]\n`,
        )
        .join('')}`,
  },
}

test.each(Object.entries(KINDS))(
  '%s: what each changed stands, and only what both did is asked about',
  (file, { values, write }) => {
    for (let seed = 1; seed <= 1000; seed++) {
      const random = new Random(seed)
      const value = () => Array.from({ length: 4 }, () => `word${random.below(100)}`).join(' ')
      const thing = () => Array.from({ length: values }, value)
      const old: Things = new Map(['a1', 'b1', 'c1', 'd1'].map((id) => [id, thing()]))
      const changed = (side: string): Things => {
        // Copying the outer list is enough: `with` gives a new array of values, so those that
        // `old` shares are never written to.
        let things = [...old]
        for (let times = random.below(4); times > 0; times--) {
          const at = random.below(things.length + 1)
          // A line put among some that the other took out of a script is asked about.
          const what = random.below(file.endsWith('.R') ? 2 : 3)
          // `at` may lie one past the last thing, where there is nothing to change or take out, so
          // one is added instead. `times` counts down, so a side's new IDs differ, and the prefix
          // keeps those of both sides apart.
          if (what === 0 || !things[at]) things.splice(at, 0, [`${side}${times}`, thing()])
          else if (what === 2) things = things.toSpliced(at, 1)
          else things[at] = [things[at][0], things[at][1].with(random.below(values), value())]
        }
        return new Map(things)
      }
      const [ours, theirs] = [changed('x'), changed('y')]
      const expected: Things = new Map()
      let asked = 0
      for (const id of new Set([...old.keys(), ...ours.keys(), ...theirs.keys()])) {
        const [was, our, their] = [old, ours, theirs].map((things) => things.get(id))
        // A thing that both have was in `old`, too, as new IDs belong to one side; so `was` is
        // there.
        if (our && their) {
          const joined = our.map((value, at) => {
            // Values are judged one by one. From p, ours q and theirs r count as one question and
            // q stands; had theirs stayed p, q would stand unasked.
            if (value !== was![at] && their[at] !== was![at] && value !== their[at]) asked++
            return value === was![at] ? their[at]! : value
          })
          expected.set(id, joined)
        } else if (our ?? their) {
          const isTouched = `${our ?? their}` !== `${was}`
          // One side changed it and the other took it out. That is asked about, and without a
          // `choose` ours stands: our change is kept, or the thing stays out if we removed it.
          if (isTouched && was) asked++
          if (isTouched && our) expected.set(id, our)
          if (isTouched && their && !was) expected.set(id, their)
        }
      }
      const { value: joined, clashes } = joinText(file, write(old), write(ours), write(theirs))
      // Each line ends, and none is empty.
      expect(joined, JSON.stringify([write(old), write(ours), write(theirs)])).toMatch(
        /^(?:.+\n)*$/,
      )
      // Splits only at line breaks without four blanks behind them, so whole entries are compared.
      // Sorting leaves their order unchecked, since `expected` doesn't say where added things
      // belong.
      const sorted = (text: string) => text.split(/\n(?! {4})/).sort()
      const shown = JSON.stringify([write(old), write(ours), write(theirs)], null, 1)
      expect(sorted(joined), shown).toEqual(sorted(write(expected)))
      expect(clashes.length, shown).toBe(asked)
      if (file.endsWith('.yaml')) expect(readYaml(joined)).toBeDefined()
    }
  },
)

test('a line of code that comes by two ways stands once, whatever was taken out beside it', () => {
  for (let seed = 1; seed <= 5000; seed++) {
    const random = new Random(seed)
    const lines = (side: string, count: number) =>
      Array.from({ length: count }, (_, at) => `${side}${at} <- "word${random.below(9)}"`)
    const old = lines('a', 4)
    const changed = (side: string) => {
      // Zero counts as false, so a line is dropped when 0 is drawn from three numbers.
      const left = old.filter(() => random.below(3))
      return left.toSpliced(random.below(left.length + 1), 0, ...lines(side, random.below(3)))
    }
    const texts = [old, changed('x'), changed('y')].map((all) => `${all.join('\n')}\n`)
    const [before, ours, theirs] = texts as [string, string, string]
    const joined = joinText('a.R', before, ours, theirs).value
    // As while something else is asked about: theirs comes once more.
    const again = joinText('a.R', before, joined, theirs).value
    const shown = JSON.stringify([...texts, joined, again], null, 1)
    for (const text of [joined, again]) {
      // Old and added lines begin with names of their own, so any repeated line came from the
      // join. An empty result gives one empty string and passes.
      const all = text.trimEnd().split('\n')
      expect(new Set(all).size, shown).toBe(all.length)
    }
  }
})

test.each([
  ['semicolons', 'id;answer\n', '"Olsen; Berta";', '"Olsen; Carla";'],
  ['tabs', 'id\tanswer, in words\n', '1\t', '2\t'],
  ['a line that says what parts them', 'sep=|\nid|answer\n', '1|', '2|'],
])('two who change one row of a table with %s are asked', (_name, head, one, other) => {
  // The heads and first fields hold characters that could be mistaken for the separator, such as
  // the semicolon within `"Olsen; Berta"`, which begins like the row below it.
  const write = (a: string, b: string) => `${head}${one}${a}\n${other}${b}\n`
  expect(joinText('x.csv', write('1', '1'), write('2', '1'), write('1', '2'))).toEqual({
    value: write('2', '2'),
    clashes: [],
  })
  // The comma in `1,0` belongs to the value. Only the first row was changed by both, so the clash
  // holds that row alone, and our change to the second stands unasked.
  expect(joinText('x.csv', write('1,0', '1'), write('2,0', '2'), write('3,0', '1'))).toEqual({
    value: write('2,0', '2'),
    clashes: [{ ours: `${one}2,0`, theirs: `${one}3,0` }],
  })
})

test('a YAML file that begins with a mark is joined line by line, too', () => {
  const write = (a: string, b: string) => `# Ours\n---\na: ${a}\nb: ${b}\n`
  expect(joinText('x.yaml', write('1', '1'), write('2', '1'), write('1', '2'))).toEqual({
    value: write('2', '2'),
    clashes: [],
  })
})

test('a YAML file’s entries hold every line, whatever stands there', () => {
  // Many mixtures of these are no valid YAML, such as a bracket that never closes or a lone tab.
  const LINES = [
    '',
    'a:',
    'a: b',
    '- a: b',
    '- a',
    '  - c: |',
    '  a: [',
    '  ]',
    '# a',
    '  # a',
    '    a',
    '\t',
  ]
  for (let seed = 1; seed <= 10_000; seed++) {
    const random = new Random(seed)
    const lines = Array.from({ length: random.below(8) }, () => random.pick(LINES))
    // Blank lines, comments and order must survive as well, and an empty list must come back
    // empty.
    expect(linesOf(yamlEntries(lines))).toEqual(lines)
  }
})
