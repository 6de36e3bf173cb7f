/*
 * Runs Syncs between clones of one remote to check which files stay on the computer they were made
 * on. Recordings must not go out through changed ignore rules, an agent's `git add -A` or a commit
 * made by hand, and they must still be on disk afterwards. The last test holds the other side: a
 * recording that the team already has is shared like other files. Most checks read `origin/main`
 * as the clone knows it, so they come after a Sync or a push by that clone.
 */
import { mkdir, rename, rm, symlink, truncate } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { bothSync, emptyRemote, type Teammate, teamAfter, teammate } from '../../../test/git-team'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { syncStatus } from './sync-status'

const TALK = 'studies/a/sessions/kim/recording.mp4'

const sentFiles = async ({ run }: Teammate) =>
  (await run('ls-tree', '-r', '--name-only', 'origin/main')).trim().split('\n')

/** By hand, past what a Sync leaves out. */
async function commitAndPush({ run }: Teammate, path: string): Promise<void> {
  // `-f` adds the file even where an ignore rule covers it.
  await run('add', '-f', path)
  await run('commit', '-qm', 'For the team')
  await run('push', '-q', 'origin', 'main')
}

// Git goes by the last ignore line that fits, and a `.gitignore` deeper down outranks one above
// it. So `!*.mp4` behind the app's lines, or in `studies/a`, takes recordings back in, and the
// first case removes the app's lines altogether.
test.each([
  ['the team’s usual .gitignore in place of the app’s', '.gitignore', 'node_modules/\n'],
  ['a line that takes them back in', '.gitignore', '\n!*.mp4\n!*.MOV\n'],
  ['a folder that takes them back in', 'studies/a/.gitignore', '!*.mp4\n!*.MOV\n'],
])('no recording goes out with %s', async (_, file, text) => {
  // The Workspace lies in the repository of a product.
  const [ana, ben] = await teamAfter(bothSync, 'ux')
  await ana.write(TALK, 'What Kim said')
  await ana.write('studies/a/sessions/kim/IMG_1.MOV', 'What Kim did')
  await truncate(join(ana.root, 'studies/a/sessions/kim/IMG_1.MOV'), 104_857_601)
  // Text that starts with a line break is put behind what the file holds already; other text
  // replaces the file.
  const before = text.startsWith('\n') ? await ben.read(file) : ''
  await ben.write(file, before + text)
  await ben.sync()
  // What comes in the middle of a Sync is staged by it, too.
  for (const name of ['notes.md', 'more.md']) {
    // The first round pulls Ben's rules during the Sync, the second starts with them in place.
    await ana.write(name, name)
    expect(await ana.sync()).toMatchObject({ ok: true })
  }
  // Shows that the pushes did go through; otherwise the empty list below would prove nothing.
  expect(await sentFiles(ana)).toContain('more.md')
  expect((await sentFiles(ana)).filter((path) => /mp4|mov/i.test(path))).toEqual([])
  // Recordings held back mustn't count as waiting, or the status would never come to rest.
  expect(await syncStatus(ana.repo)).toMatchObject({ toSend: 0 })
  expect(await ana.read(TALK)).toBe('What Kim said')
  // Nor does a teammate's of the same name take its place.
  await ben.sync()
  await ben.write(TALK, 'What Ben has')
  await commitAndPush(ben, TALK)
  expect(await ana.sync()).toMatchObject({ ok: true })
  // Only the first dot is replaced, which gives `recording (this Mac).mp4`: Ana's own copy is kept
  // under a new name when Ben's arrives at the old one.
  expect(await ana.read(TALK.replace('.', ' (this Mac).'))).toBe('What Kim said')
})

test('an agent that commits all there is after a pull commits no recording', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ana.write(TALK, 'What Kim said')
  await ana.sync()
  await ben.sync()
  await ben.write('.gitignore', 'node_modules/\n')
  await ben.run('commit', '-qam', 'As everywhere')
  await ben.run('push', '-q', 'origin', 'main')
  await ana.sync()
  // Without `-f`, git still heeds ignore rules, so this passes only if a rule covers the recording
  // right after the pull that took the app's lines out of `.gitignore`.
  await ana.run('add', '-A')
  expect(await ana.run('ls-files')).not.toContain(TALK)
})

test('what one person lets their agent do stays theirs', async () => {
  const ana = await teammate('Ana', await emptyRemote(), 'ux')
  await ana.write('.claude/settings.json', '{}')
  await ana.write('.claude/settings.local.json', '{"permissions":{"allow":["Bash(rm:*)"]}}')
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect((await sentFiles(ana)).filter((path) => path.startsWith('.claude'))).toEqual([
    '.claude/settings.json',
  ])
})

test('a Sync stops where the app’s lines can’t be written', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  const ignore = join(ana.root, '.gitignore')
  const stopped = { kind: 'failed', message: expect.stringContaining("can't be written") }
  // A link could lead the app's lines into a file outside the repository, and a folder can't hold
  // them at all. Both have to stop the Sync before anything is pushed, which is why the remote has
  // no refs at the end.
  await symlink(join(await temporaryFolder(), 'team.gitignore'), ignore)
  expect(await ana.sync()).toMatchObject(stopped)
  await rm(ignore)
  await mkdir(ignore)
  expect(await ana.sync()).toMatchObject(stopped)
  expect(await ana.run('ls-remote')).toBe('')
})

test('a recording that somebody committed in a terminal stays here', async () => {
  const [ana] = await teamAfter(bothSync)
  await ana.write(TALK, 'What Kim said')
  const commitAll = async () => {
    await ana.run('add', '-Af')
    await ana.run('commit', '-qm', 'All there is')
  }
  // Three states are tried in turn: committed and still in place, committed but moved on disk
  // since, and committed, then removed by a later commit.
  await commitAll()
  await ana.write('a.md', 'One\n')
  expect(await ana.sync()).toMatchObject({ ok: true, pushed: 1 })
  // Moved before a Sync saw it, and taken out of git by its owner.
  await commitAll()
  await rename(join(ana.root, 'studies/a'), join(ana.root, 'studies/b'))
  expect(await ana.sync()).toMatchObject({ ok: true })
  await commitAll()
  await ana.run('rm', '-q', '--cached', TALK.replace('/a/', '/b/'))
  await ana.run('commit', '-qm', 'Without it')
  expect(await ana.sync()).toMatchObject({ ok: true })
  // Looks through the history and not just the latest files: a recording added in one commit and
  // removed in the next would be gone from the file list, yet its content would have been pushed.
  expect(await ana.run('log', '--name-only', 'origin/main')).not.toContain('mp4')
  expect(await ana.read(TALK.replace('/a/', '/b/'))).toBe('What Kim said')
  expect(await syncStatus(ana.repo)).toMatchObject({ toSend: 0 })
})

test('a recording that the team has already goes where its Session goes', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ana.write('studies/a/sessions/kim/session.yaml', 'id: S01\nname: Kim\n')
  await ana.write(TALK, 'What Kim said')
  // Pushed by hand before the Sync, so the recording is on the remote already and there is nothing
  // left to hold back.
  await commitAndPush(ana, TALK)
  await ana.sync()
  await ben.sync()
  // Renamed on disk without telling git, so Ben's Sync has to find the move itself. Ben syncs
  // first, and Ana's Sync then brings the new folder to her.
  await rename(
    join(ben.root, 'studies/a/sessions/kim'),
    join(ben.root, 'studies/a/sessions/kimberley'),
  )
  await ben.sync()
  await ana.sync()
  expect(await ana.read(TALK.replace('kim', 'kimberley'))).toBe('What Kim said')
  // Deleting counts for the team as well: once Ana's Sync has run, neither the Session nor its
  // recording is left on the remote's branch.
  await rm(join(ana.root, 'studies/a/sessions/kimberley'), { recursive: true })
  await ana.sync()
  expect((await sentFiles(ana)).filter((path) => path.startsWith('studies'))).toEqual([])
})
