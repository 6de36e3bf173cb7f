/*
 * Pins the shell line for a web address, a short ssh address and none.
 */
import { expect, test } from 'vitest'
import { signInCommand } from './words'

test('signing in takes the address as it is, but for its password', () => {
  // The password `p@ss` holds an @ itself, so the host starts after the last one; the quote in the
  // path is escaped for the shell.
  expect(signInCommand("https://ana:p@ss@x.org/ana's.git")).toBe(
    "git ls-remote 'https://ana@x.org/ana'\\''s.git'",
  )
  expect(signInCommand('git@x.org:team/a.git')).toBe("git ls-remote 'git@x.org:team/a.git'")
  expect(signInCommand('')).toBe('git ls-remote origin')
})
