/*
 * Runs whole Syncs on real git repositories to see what the search for private values stops. The
 * first test is about names that sign records, the second about words in a commit already made,
 * where the words that a stopped Sync hands over become the answers for the next one.
 */
import { expect, test } from 'vitest'
import { emptyRemote, teammate } from '../../../../test/git-team'
import { syncWorkspace } from '../sync-workspace'
import type { AskedWord } from './asked-words'
import { nobodyIn, withAnswers } from './nobody'

/** Git starts some dozen times, which a busy machine takes its time for. */
test('who signs a record is no respondent, be it the researcher or a teammate', async () => {
  const remote = await emptyRemote()
  const [ann, ben] = [await teammate('Ann', remote), await teammate('Ben', remote)]
  // Ben's commit has to reach Ann's repository first: teammates' names come from `git log --all`,
  // and without his the signature `Ben` would stop her.
  await ben.write('a.md', 'x\n')
  expect(await ben.sync()).toMatchObject({ ok: true })
  expect(await ann.sync()).toMatchObject({ ok: true })
  await ann.write('notes.yaml', 'notes:\n  - author: Ann\n  - author: "Ben"\n')
  expect(await ann.sync(['Ann', 'Ben', 'Rose'])).toMatchObject({ ok: true })
  await ann.write('notes.yaml', 'notes:\n  - author: Ann\n  - author: Rose\n  - text: Ben\n')
  expect(await ann.sync(['Ann', 'Ben', 'Rose'])).toMatchObject({
    hits: [
      { path: 'notes.yaml', line: 3 },
      { path: 'notes.yaml', line: 4 },
    ],
  })
})

test('a word in an earlier commit that can’t be left behind is asked about, too', async () => {
  const ann = await teammate('Ann', await emptyRemote(), 'research')
  await ann.sync()
  await ann.write('../code.txt', 'x\n')
  await ann.write('a.md', 'Rose by 3 %.\n')
  await ann.run('add', '-A', '..')
  await ann.run('commit', '-qm', 'Will it work?')
  // From here on Rose stands only in the commit, no longer in the file itself.
  await ann.write('a.md', 'Grew by 3 %.\n')
  let found: AskedWord[] = []
  const sync = () =>
    syncWorkspace({
      repo: ann.repo,
      author: { name: 'Ann', email: 'ann@example.com' },
      privateValues: ['Rose', 'Will'],
      nobody: nobodyIn(withAnswers(nobodyIn(null), found)),
      onFound: (words) => {
        found = words
      },
    })
  expect(await sync()).toMatchObject({
    kind: 'private',
    message: expect.stringContaining('An earlier commit'),
  })
  // Files are searched before messages, and sorting keeps that order between words with equally
  // many sentences.
  expect(found).toMatchObject([
    { value: 'rose', places: [{ path: 'a.md', inCommit: true }] },
    { value: 'will', places: [{ path: 'a commit’s message', inCommit: true }] },
  ])
  expect(await sync()).toMatchObject({ ok: true })
  expect(await ann.run('log', '--format=%s', 'origin/main')).toContain('Will it work?')
})
