/*
 * Brings a repository into states in which a Sync has to refuse: a cherry-pick or rebase under
 * way, a repository within the Workspace, a locked index, a file staged outside the Workspace.
 * Each state is made with real git or on the disk, the refusal is matched by its message, and the
 * state is then cleared to show that the next Sync gets further.
 */
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { git } from '../../../test/git'
import { emptyRemote, teammate } from '../../../test/git-team'

/** Each starts git some dozen times, which a busy machine takes its time for. */
test('what somebody began in a terminal ends there', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  const save = async (text: string) => {
    await ana.write('a.json', text)
    await ana.run('add', '-A')
    await ana.run('commit', '-qm', text)
  }
  await save('1')
  await ana.run('checkout', '-qb', 'side')
  await save('2')
  await ana.run('checkout', '-q', 'main')
  await save('3')
  // This has to fail: the side commit turns 1 into 2, while main has turned the same line into 3,
  // so git stops with the cherry-pick open.
  const { out } = await git(ana.root, 'cherry-pick', 'side')
  expect(out).toContain('CONFLICT')
  expect(await ana.sync()).toMatchObject({
    kind: 'failed',
    message: expect.stringContaining('stopped at a.json'),
  })
  await ana.run('cherry-pick', '--abort')
  await git(ana.root, 'rebase', 'side')
  expect(await ana.sync()).toMatchObject({
    kind: 'failed',
    message: expect.stringContaining('A rebase is under way'),
  })
  await ana.run('rebase', '--abort')
  expect(await ana.sync()).toMatchObject({ ok: true })
})

test('a repository inside the Workspace isn’t taken for sent', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  await ana.run('init', '-q', 'my analysis')
  await ana.write('my analysis/a.R', '1')
  const refused = { message: expect.stringContaining('my analysis is a git repository of its own') }
  expect(await ana.sync()).toMatchObject(refused)
  // With a commit of its own, the inner repository could be staged as a mere link to that commit,
  // without a.R. The refusal has to hold here too, and again on a second try.
  await ana.run('-C', 'my analysis', 'add', '-A')
  await ana.run(
    '-C',
    'my analysis',
    '-c',
    'user.name=a',
    '-c',
    'user.email=b',
    'commit',
    '-qm',
    'x',
  )
  expect(await ana.sync()).toMatchObject(refused)
  expect(await ana.sync()).toMatchObject(refused)
  await rm(join(ana.root, 'my analysis/.git'), { recursive: true })
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await ana.run('ls-files')).toContain('my analysis/a.R')
})

test('a Sync waits for another git program, and says how to go on after one that was cut short', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  await ana.write('.git/index.lock', '')
  expect(await ana.sync()).toMatchObject({ message: expect.stringMatching(/remove .*index\.lock/) })
  // The lock goes half a second into the next Sync, which has to get through without another
  // press.
  setTimeout(() => rm(join(ana.root, '.git/index.lock')), 500)
  expect(await ana.sync()).toMatchObject({ ok: true })
})

test('what is staged elsewhere in the repository stays out of a merge', async () => {
  const remote = await emptyRemote()
  const ana = await teammate('Ana', remote, 'research')
  const ben = await teammate('Ben', remote, 'research')
  await ana.write('a.md', '1\n')
  await ana.sync()
  await ben.sync()
  await ben.write('a.md', 'Ben\n')
  await ben.sync()
  await ana.write('a.md', 'Ana\n')
  await ana.write('../code.js', '1\n')
  // A merge commit takes the whole index, so this file from beside the Workspace would go along
  // with it.
  await ana.run('add', '../code.js')
  expect(await ana.sync()).toMatchObject({
    message: expect.stringContaining('code.js would be committed with the merge'),
  })
  await ana.run('reset', '-q', '--', '../code.js')
  expect(await ana.sync()).toMatchObject({ kind: 'merge', files: ['a.md'] })
})
