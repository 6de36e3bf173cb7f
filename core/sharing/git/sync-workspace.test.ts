/*
 * Runs whole Syncs for one or two teammates who share an empty remote, and compares the result,
 * its message and what git lists afterwards. The clones are real, so the counts of pulled and
 * pushed commits include the merges that a Sync makes. Beside the plain exchange, the tests cover
 * branches, shallow clones, files over the size limits and two Syncs at the same time.
 */
import { rm, truncate, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { emptyRemote, teammate } from '../../../test/git-team'
import { fileKind } from './commit-message'
import { keepOutOfGit } from './large-files'
import { syncStatus } from './sync-status'

/** Each starts git some dozen times, which a busy machine takes its time for. */
const NOTES = 'studies/a/sessions/s1/notes.yaml'

test('two people send each other their changes', async () => {
  const remote = await emptyRemote()
  const ana = await teammate('Ana', remote)
  await ana.write('studies/a/study.yaml', 'name: Onboarding\n')
  await ana.write(NOTES, 'notes: []\n')
  await ana.write('.DS_Store', 'x')
  // Both written files count as one, since a Sync puts all uncommitted changes into one commit;
  // .DS_Store adds nothing.
  expect(await syncStatus(ana.repo)).toMatchObject({ incoming: 0, toSend: 1 })
  // The whole result is compared, so a further field would fail here. The Study goes by the name
  // in its study.yaml, the notes by their Session's folder.
  expect(await ana.sync()).toEqual({
    ok: true,
    committed: '.gitattributes, .gitignore, Notes in s1, Study Onboarding (Ana)',
    pulled: 0,
    pushed: 1,
    large: [],
    message: 'Committed your changes, sent 1.',
  })
  expect(await ana.run('ls-files')).not.toContain('.DS_Store')
  expect(await ana.sync()).toMatchObject({ message: 'Nothing new to sync.' })

  // Ben began on his own, with the same files.
  const ben = await teammate('Ben', remote, 'research')
  // Ben sends his own first commit and the merge that joins it to Ana's, which is why Ana pulls 2
  // next.
  expect(await ben.sync()).toMatchObject({ ok: true, pulled: 1, pushed: 2 })
  expect(await ana.sync()).toMatchObject({ message: 'Pulled 2 from your team.' })
  expect(await syncStatus(ana.repo)).toEqual({
    remote: 'origin',
    incoming: 0,
    toSend: 0,
    merging: false,
  })
})

test('a branch of one’s own sends what is new there, and says that the team doesn’t see it', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  for (const text of ['One\n', 'Two\n', 'Three\n']) {
    await ana.write('a.md', text)
    await ana.sync()
  }
  await ana.run('checkout', '-qb', 'idea')
  // A new branch has no commit yet that main lacks, so nothing waits although the branch itself
  // was not sent.
  expect(await syncStatus(ana.repo)).toMatchObject({ toSend: 0 })
  for (const text of ['Four\n', 'Five\n']) {
    await ana.write('a.md', text)
    expect(await syncStatus(ana.repo)).toMatchObject({ toSend: 1 })
    expect(await ana.sync()).toMatchObject({
      pushed: 1,
      message:
        'Committed your changes, sent 1 to the branch “idea”, which your team on “main” doesn’t see.',
    })
  }
  await ana.run('checkout', '-q', 'main')
  expect(await ana.sync()).toMatchObject({ message: 'Nothing new to sync.' })
})

test('a file that was only touched is pulled like any other', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  // The second round is the one that matters: Ben's a.md then has the same text but another time
  // than git noted, and “Two” must still replace it.
  for (const text of ['One\n', 'Two\n']) {
    await ana.write('a.md', text)
    await ana.sync()
    expect(await ben.sync()).toMatchObject({ ok: true })
    // As an editor that saves what it read, or a folder that moved to another machine.
    await utimes(join(ben.root, 'a.md'), 1, 1)
  }
})

test('the Finder’s files leave git when nothing else has changed', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  await ana.sync()
  await ana.write('.DS_Store', 'x')
  await ana.run('add', '-f', '.DS_Store')
  await ana.run('commit', '-qm', 'All there is')
  // Once this is pushed, no file differs and no commit waits. That .DS_Store is still listed is
  // the one reason left for a commit.
  await ana.run('push', '-q', 'origin', 'main')
  expect(await ana.sync()).toMatchObject({ committed: "The Finder's .DS_Store files out of git" })
  expect(await ana.run('ls-files')).not.toContain('.DS_Store')
})

test('a clone that holds only a part of the team’s repository brings nothing back', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ana.write('a.md', 'Ana\n')
  await ana.sync()
  await ana.run('switch', '-qc', 'research')
  await ana.sync()
  // Ben gets the latest commit of each branch without its parents, and from the next line on a
  // plain fetch follows main alone, not the branch he works on.
  await ben.run('fetch', '-q', '--depth', '1')
  await ben.run('config', 'remote.origin.fetch', '+refs/heads/main:refs/remotes/origin/main')
  await ben.run('switch', '-qfc', 'research', 'origin/research')
  // Ben's clone still has a.md from before. His merge must take this deletion over rather than
  // send the file back to the team.
  await rm(join(ana.root, 'a.md'))
  await ana.sync()
  await ben.write('b.md', 'Ben\n')
  expect(await ben.sync()).toMatchObject({ ok: true, pulled: 1, pushed: 2 })
  expect(await ben.run('ls-files')).not.toContain('a.md')

  await ana.write('c.md', 'Ana\n')
  await ana.sync()
  // Cuts the history again, at Ana's newest commit. Ben's branch then has no known commit in
  // common with it, so there is nothing to merge from until the rest is fetched.
  await ben.run('fetch', '-q', '--depth', '1', 'origin', '+research:refs/remotes/origin/research')
  expect(await ben.sync()).toMatchObject({
    ok: false,
    message: expect.stringContaining('git fetch --unshallow'),
  })
})

test('files too big for a host stop a Sync until they are kept out', async () => {
  const ana = await teammate('Ana', await emptyRemote())
  // A limit is passed by the first byte beyond it: 100 × 1024 × 1024 is 104,857,600, so the first
  // file is one byte over. b.bin is one byte over 50 MB, and c.bin, at exactly 50 MB, isn't
  // listed.
  for (const [name, bytes] of [
    ['a #1.bin', 104_857_601],
    ['b.bin', 52_428_801],
    ['c.bin', 52_428_800],
  ] as const) {
    await ana.write(name, '')
    await truncate(join(ana.root, name), bytes)
  }
  await ana.write('a  1.bin', '')
  expect(await ana.sync()).toMatchObject({
    kind: 'too-big',
    message:
      'a #1.bin (100 MB) is over 100 MB, more than a git host takes. Keep it out of git, then Sync again.',
    large: [{ path: 'a #1.bin' }, { path: 'b.bin' }],
  })
  await keepOutOfGit(ana.repo, 'a #1.bin')
  // Asking twice must leave a single line. The space and the # are escaped in it, so that the
  // pattern stands for this very name.
  await keepOutOfGit(ana.repo, 'a #1.bin')
  expect(await ana.read('.gitignore')).toBe(
    '# Quillmoor: too big for git, kept on this Mac\n/a\\ \\#1.bin\n',
  )
  expect(await ana.sync()).toMatchObject({
    ok: true,
    message: 'Committed your changes, sent 1. Over 50 MB: b.bin (50 MB).',
  })
  // b.bin went out at 50 MB a moment ago. Grown over the limit, it stops the Sync as a file that
  // the team already has.
  await truncate(join(ana.root, 'b.bin'), 104_857_601)
  expect(await ana.sync()).toMatchObject({ files: [{ path: 'b.bin', isWithTeam: true }] })
})

test('a team that presses Sync at once needs no second press', async () => {
  const remote = await emptyRemote()
  const team = [await teammate('Ana', remote), await teammate('Ben', remote)]
  // A mistake in what says where other repositories are is no reason to stop.
  await team[0]!.write('.gitmodules', 'mistake [\n')
  for (const { sync } of team) await sync()
  // Both start from the same commit, so whoever pushes second is turned down and has to fetch,
  // merge and push again within the same Sync.
  const together = team.map(async ({ write, sync }, n) => {
    await write(`${n}.md`, 'x\n')
    return sync()
  })
  for (const result of await Promise.all(together)) expect(result).toMatchObject({ ok: true })
  // Whoever was done first doesn't have the other's file yet, hence one more round before both are
  // compared.
  for (const { sync } of team) await sync()
  for (const { run } of team) expect(await run('ls-files')).toContain('0.md\n1.md\n')
})

test('a path is named by its kind', () => {
  const paths = ['a/Notes.yml', 'transcript.vtt', 'reports/synthesis/a.md', 'plan/x.md', 'x.csv']
  expect(paths.map(fileKind)).toEqual(['Notes', 'Transcript', 'Synthesis', 'Plan', 'x.csv'])
})
