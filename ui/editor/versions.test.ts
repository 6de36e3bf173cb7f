import { expect, test } from 'vitest'
import { versions } from './versions'

test('whoever goes on in a line that is asked about puts nothing behind the other’s words', () => {
  const theirs = 'We ask why admins wait\n'
  let [base, saved] = ['We ask why\n', theirs]
  for (const ours of ['people leave.', 'people leave. And mo', 'people leave. And more. Soon.']) {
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
