/*
 * Joins random versions of a question list through `joinText`, then one fixed example. Both random
 * tests derive two changed lists from an old one, write them as Markdown items and check rules
 * that must hold whatever the changes were, as no exact result is known beforehand. The seed fixes
 * a round's choices and stands in its failure message, so that round can be run again.
 */
import { expect, test } from 'vitest'
import { Random, WORDS } from '../../../scripts/endurance/random'
import { joinText } from './join-text'

interface Line {
  said: string[]
  id: string
}

test('whatever two people make of research questions, each ID stays with words that it names, in an item', () => {
  for (let seed = 1; seed <= 5000; seed++) {
    const random = new Random(seed)
    let count = 0
    const say = () =>
      `s${++count} ${random.pick(WORDS)} ${random.pick(WORDS)}${random.pick(['?', ''])}`
    const old = [0, 1, 2].map((n): Line => ({ said: [say()], id: `<!-- rq-${n} -->` }))
    const changed = () => {
      // Each `said` is copied because the changes push into it in place. Otherwise `old` would
      // change with them, and it is still the first side of the join and what the checks compare
      // with.
      const lines = old.map(({ said, id }) => ({ said: [...said], id }))
      const line = () => random.pick(lines)
      for (let times = 1 + random.below(3); times > 0; times--)
        random.pick([
          () => line().said.push(say()),
          () => line().said.unshift(say()),
          () => lines.splice(random.below(lines.length + 1), 0, { said: [say()], id: '' }),
          () => lines.length > 1 && lines.splice(random.below(lines.length), 1),
        ])()
      return lines
    }
    const sides = [old, changed(), changed()] as const
    const write = (lines: Line[]) =>
      lines.map(({ said, id }) => `- ${[...said, id].join(' ').trim()}\n`).join('')
    const { value } = joinText('plan.md', ...(sides.map(write) as [string, string, string]))
    expect(value, `seed ${seed}`).toMatch(/^(?:- .+\n)*$/)
    for (const { said, id } of old) {
      // Words are only added around old ones here, so an ID that nobody took out must stand in
      // exactly one line, with its old first sentence.
      const isKept = sides.every((lines) => lines.some((line) => line.id === id))
      const homes = value.split('\n').filter((line) => line.includes(id))
      if (isKept) expect(homes, `seed ${seed}`).toEqual([expect.stringContaining(said[0]!)])
      else expect(homes.length, `seed ${seed}`).toBeLessThan(2)
    }
  }
})

test('whoever moves questions or joins them, all of their words are there or asked about, and no ID twice', () => {
  for (let seed = 1; seed <= 5000; seed++) {
    const random = new Random(seed)
    let count = 0
    const say = () => `s${++count} ${random.pick(WORDS)} ${random.pick(WORDS)}?`
    const old = [0, 1, 2, 3].map((n): Line => ({ said: [say()], id: `<!-- rq-${n} -->` }))
    const changed = () => {
      const lines = old.map(({ said, id }) => ({ said: [...said], id }))
      const place = () => random.below(lines.length)
      // Joining two lines appends the words of a later one to the first and drops its ID. The
      // index may equal the list's length; then `splice` takes nothing out.
      for (let times = 1 + random.below(3); times > 0; times--)
        random.pick([
          () => lines[place()]!.said.unshift(say()),
          () => lines.splice(place(), 0, { said: [say()], id: '' }),
          () => lines.splice(place(), 0, ...lines.splice(place(), 1)),
          () => lines[0]!.said.push(...lines.splice(1 + place(), 1).flatMap(({ said }) => said)),
        ])()
      return lines.map(({ said, id }) => `- ${[...said, id].join(' ').trim()}\n`).join('')
    }
    const [before, ours, theirs] = [
      old.map(({ said, id }) => `- ${said[0]} ${id}\n`).join(''),
      changed(),
      changed(),
    ]
    const { value, clashes } = joinText('plan.md', before, ours, theirs)
    const isThere = value + JSON.stringify(clashes)
    // The blank behind the number keeps `s1` from being found in `s12`.
    for (const words of new Set((ours + theirs).match(/s\d+ /g)))
      expect(isThere, `seed ${seed}`).toContain(words)
    const ids = value.match(/rq-\d/g) ?? []
    expect(ids, `seed ${seed}`).toEqual([...new Set(ids)])
  }
})

test('who goes on behind words that moved to a line of their own finds them there', () => {
  // “Some of us” only moved in mine, so their “have to” follows it to the new line, while the ID
  // stays with “Who waits?”. No sentence was changed by both, so nothing is asked.
  const was = '- Who waits? Some of us <!-- rq-1 -->\n'
  const mine = '- Who waits? Nobody else <!-- rq-1 -->\n- Some of us\n'
  const theirs = '- Who waits? Some of us have to <!-- rq-1 -->\n'
  expect(joinText('plan.md', was, mine, theirs)).toEqual({
    value: '- Who waits? Nobody else <!-- rq-1 -->\n- Some of us have to\n',
    clashes: [],
  })
})
