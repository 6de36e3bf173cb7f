/*
 * Checks how `versions` parts what the editor shows from what the file holds when both sides
 * changed the same words. Each test feeds the results back in as the next input, as repeated
 * saving would.
 */
import { expect, test } from 'vitest'
import { Random } from '../../scripts/endurance/random'
import { versions } from './versions'

test('whoever goes on in a line that is asked about puts nothing behind the other’s words', () => {
  const theirs = 'We ask why admins wait\n'
  let [base, saved] = ['We ask why\n', theirs]
  for (const ours of ['people leave.', 'people leave. And mo', 'people leave. And more. Soon.']) {
    // `next` keeps the new base under another name: a `base` declared here would hide the outer
    // one that the loop carries on.
    const { shown, file, open, ...next } = versions('plan.md', {
      base,
      typed: `We ask why ${ours}\n`,
      saved,
    })
    expect([shown, file]).toEqual([`We ask why ${ours}\n`, theirs])
    expect(open).toEqual([{ ours: `We ask why ${ours}`, theirs: theirs.trimEnd() }])
    ;[base, saved] = [next.base, file]
  }
})

test('whatever is asked about research questions, no ID stands there twice', () => {
  for (let seed = 1; seed <= 2000; seed++) {
    const random = new Random(seed)
    const sentence = () =>
      `Word${random.below(99)} word${random.below(99)}${random.pick(['?', ''])}`
    const old = [1, 2, 3].map(() => [sentence(), sentence()])
    const changed = () => {
      // Copies the inner arrays, too, since `splice` would otherwise change `old` for both sides.
      const lines = old.map((line) => [...line])
      for (let times = random.below(3); times > 0; times--) {
        const [line, at] = [random.pick(lines), random.below(3)]
        line.splice(at, random.below(2), ...[sentence()].slice(random.below(2)))
      }
      return lines
    }
    const write = (lines: string[][]) =>
      lines.map((line, n) => `- ${line.join(' ')} <!-- rq-${n} -->\n`).join('')
    const [base, typed, saved] = [old, changed(), changed()].map(write) as [string, string, string]
    const first = versions('plan.md', { base, typed, saved })
    // Goes on from the open question of the first round, where words could be doubled.
    const again = versions('plan.md', { base: first.base, typed: first.shown, saved: first.file })
    for (const text of [first.shown, first.file, again.shown, again.file]) {
      const ids = text.match(/rq-\d/g) ?? []
      // A set keeps first occurrences in order, so the lists differ once an ID repeats.
      expect(ids, `seed ${seed}`).toEqual([...new Set(ids)])
    }
  }
})
