import { expect, test } from 'vitest'
import type { CountedCode } from '../../../core/records/model/records'
import { codeRows, withDescendants } from './code-rows'

/** `b<a` is b under a. */
const codes = (...forms: string[]) =>
  forms.map((form) => {
    const [id = '', parent = null] = form.split('<')
    return { id, name: id, parent } as CountedCode
  })

test.each([
  [['b', 'a', 'a2<a', 'a1<a', 'x<a1'], 'a .a1 ..x .a2 b'],
  // Under a shared code, or one that is gone: at the top of its own codebook.
  [['own<shared', 'k<own'], 'own .k'],
  // Two people nested them in each other.
  [['a', 'p<q', 'q<p', 'r<q'], 'a p q .r'],
])('%j nest as %s', (forms, shown) => {
  expect(
    codeRows(codes(...forms))
      .map(({ code, level }) => '.'.repeat(level) + code.id)
      .join(' '),
  ).toBe(shown)
})

test('a code can’t go under itself or what is under it', () => {
  expect([...withDescendants(codes('c<b', 'b<a', 'a', 'd'), 'a')].sort()).toEqual(['a', 'b', 'c'])
})
