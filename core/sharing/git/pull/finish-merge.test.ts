/*
 * Plays pulls that stop for picks between two teammates, and checks what finishing or undoing them
 * does to the files on disk. The first three tests share `clash`, which leaves Ana in an open
 * merge of three files; the others set up their own. Picks go by path and, for a file merged by
 * items, by a conflict's key, which has to be read from `gitMergeView` before `finishGitMerge` is
 * called. Two tests let the finishing fail and then undo the pull, to see that nothing picked
 * stays behind.
 */
import { chmod } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { stoppedGit } from '../../../../scripts/endurance/stopped-git'
import { repository } from '../../../../test/git'
import { emptyRemote, type Teammate, teamAfter, teammate } from '../../../../test/git-team'
import { notes, renameStudy, SESSION, studies, studyTeam } from '../../../../test/study-team'
import { temporaryFolder } from '../../../../test/temporary-workspace'
import { syncStatus } from '../sync-status'
import { finishGitMerge } from './finish-merge'
import { gitMergeView } from './open-merge'
import { undoPull } from './undo-pull'

/** Each starts git some hundred times, which a busy machine takes its time for. */
const ANA = { name: 'Ana', email: 'ana@example.com' }

/** Ana and Ben changed the same things, and Ana's Sync stops. */
async function clash() {
  const [ana, ben] = await teamAfter(changeTheSame)
  // Taken ahead of the Sync that stops, so that undoing the pull can be held against it.
  const before = await ana.run('rev-parse', 'HEAD')
  // `free.md` isn't among them: only Ben changed it, so git merges it alone and his line is in
  // Ana's folder while the others wait.
  expect(await ana.sync()).toMatchObject({
    kind: 'merge',
    files: ['int [1].json', 'latin.csv', 'plan.md'],
  })
  return { ana, ben, before }
}

async function changeTheSame(ana: Teammate, ben: Teammate): Promise<void> {
  // Read as a pattern, `int [1].json` matches `int 1.json` and not itself. With both here, a git
  // command that forgets to take paths literally hits the wrong file.
  const start = {
    'int 1.json': '1',
    'int [1].json': '1',
    'latin.csv': 'x\n',
    'plan.md': 'Plan\n',
    'free.md': 'a\nb\nc\n',
  }
  for (const [path, text] of Object.entries(start)) await ana.write(path, text)
  await ana.sync()
  await ben.sync()
  await ben.run('rm', '-q', ':(literal)int [1].json')
  // The lone byte E9 isn't valid UTF-8, and neither is Ana's FC below. The file is therefore
  // expected to wait as a whole, `both-changed`, and not as items.
  await ben.write('latin.csv', Buffer.from('caf\xe9\n', 'latin1'))
  await ben.write('plan.md', 'Plan of Ben\n')
  await ben.write('free.md', 'a\nb\nc\nBen\n')
  await ben.sync()
  // Ana doesn't sync these: the Sync in `clash` has to be the one that meets Ben's changes.
  await ana.write('int [1].json', '2')
  await ana.write('latin.csv', Buffer.from('\xfcber\n', 'latin1'))
  await ana.write('plan.md', 'Plan of Ana\n')
}

async function allTheirs({ repo }: Teammate) {
  const waiting = (await gitMergeView(repo))!.files
  // A file of items gets a pick for its first conflict only. That is enough as long as `plan.md`
  // has just one; a second would be left open and the picks refused.
  const picks = waiting.map((file) => [
    file.path,
    file.kind === 'items' ? { [file.conflicts[0]!.key]: 'theirs' } : 'theirs',
  ])
  return Object.fromEntries(picks)
}

test('what is picked ends a pull, and what was written meanwhile is part of it', async () => {
  const { ana, ben } = await clash()
  // Asked anew each time, because a key stops holding once Ana writes to `plan.md` again.
  const key = async () => {
    const files = (await gitMergeView(ana.repo))?.files ?? []
    expect(files.map(({ kind }) => kind)).toEqual(['deleted-there', 'both-changed', 'items'])
    const file = files[2]
    return file?.kind === 'items' ? file.conflicts[0]!.key : ''
  }
  const whole = { 'int [1].json': 'theirs', 'latin.csv': 'ours' } as const
  const stale = { ...whole, 'plan.md': { [await key()]: 'theirs' } } as const
  await ana.write('plan.md', 'Plan of Ana, longer\n')
  await ana.write('latin.csv', Buffer.from('\xfcber\nmore\n', 'latin1'))
  // The key in `stale` is from before Ana's longer line. One pick that doesn't hold refuses them
  // all, so the other two files aren't touched either and can be picked again below.
  await expect(finishGitMerge(ana.repo, stale, ANA)).rejects.toThrow(
    'Pick what to keep in plan.md first (or it changed meanwhile: pick again).',
  )
  const picks = { ...whole, 'plan.md': { [await key()]: 'both' } } as const
  await finishGitMerge(ana.repo, picks, ANA)
  // Ana's own commit and the merge commit.
  expect(await ana.sync()).toMatchObject({ ok: true, pushed: 2 })
  await ben.sync()
  expect(await ben.read('plan.md')).toBe('Plan of Ana, longer\nPlan of Ben\n')
  expect(Buffer.from(await ben.run('show', 'HEAD:latin.csv')).toString()).toContain('more')
  expect((await ben.run('ls-files')).split('\n')).toContain('int 1.json')
  expect((await ben.run('ls-files')).split('\n')).not.toContain('int [1].json')
})

test('undoing a pull keeps what was written while it was open', async () => {
  const { ana, before } = await clash()
  await ana.write('plan.md', 'Plan of Ana, longer\n')
  // Ben's last line came with the pull and Ana's first was written since. Undoing has to take out
  // the one and keep the other, even though the file is staged as well.
  await ana.write('free.md', 'Ana\na\nb\nc\nBen\n')
  await ana.run('add', 'free.md')
  await ana.write('.git/hooks/pre-commit', '#!/bin/sh\necho Not today >&2; exit 1\n')
  // Git passes over a hook that isn't executable, and the commit would go through.
  await chmod(join(ana.root, '.git/hooks/pre-commit'), 0o755)
  await expect(finishGitMerge(ana.repo, await allTheirs(ana), ANA)).rejects.toThrow(
    "Git couldn't make the merge commit: Not today",
  )
  await undoPull(ana.repo)
  expect(await ana.run('rev-parse', 'HEAD')).toBe(before)
  // The pick of Ben's side was already written here when the hook refused the commit. Were it not
  // put back first, undoing would take it for something Ana wrote.
  expect(await ana.read('plan.md')).toBe('Plan of Ana, longer\n')
  expect(await ana.read('free.md')).toBe('Ana\na\nb\nc\n')
  expect(await ana.read('int [1].json')).toBe('2')
  expect(await syncStatus(ana.repo)).toMatchObject({ toSend: 1, merging: false })
})

test('picks that an agent’s writing stops leave all as it was', async () => {
  const { ana } = await clash()
  const writes = `echo Agent >> '${join(ana.root, 'plan.md')}'`
  const { program } = await stoppedGit(await temporaryFolder(), 'rm', writes)
  const finished = finishGitMerge(repository(ana.root, program), await allTheirs(ana), ANA)
  // Taking Ben's deletion of `int [1].json` runs `git rm`, and the agent's line gets into
  // `plan.md` before its own turn. `writeMerged` then finds other bytes than the ones the pick was
  // made for. The deletion is reverted, while the agent's line stays.
  await expect(finished).rejects.toThrow('Pick what to keep in plan.md first')
  expect(await ana.read('int [1].json')).toBe('2')
  await undoPull(ana.repo)
  expect([await ana.read('int [1].json'), await ana.read('plan.md')]).toEqual([
    '2',
    'Plan of Ana\nAgent\n',
  ])
})

test('undoing the first pull of a new repository leaves its files as they were', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  await ben.write('plan.md', 'Plan of Ben\n')
  await ben.sync()
  await ana.write('plan.md', 'Plan of Ana\n')
  expect(await ana.sync()).toMatchObject({ kind: 'merge' })
  await ana.write('.gitattributes', '*.md merge=quillmoor\n')
  await undoPull(ana.repo)
  expect(await ana.run('ls-files')).toBe('')
  expect(await ana.read('plan.md')).toBe('Plan of Ana\n')
})

test('picks hold for a Study that got another name while they were made', async () => {
  const [ana, ben] = await studyTeam()
  const file = `${SESSION}/notes.yaml`
  await ben.write(file, notes('a').replace('text: a', 'text: of Ben'))
  await ben.sync()
  await ana.write(file, notes('a').replace('text: a', 'text: of Ana'))
  await ana.sync()
  const [asked] = (await gitMergeView(ana.repo))!.files
  const conflicts = asked?.kind === 'items' ? asked.conflicts : []
  await renameStudy(ana, 'first-use', 'First use')
  await gitMergeView(ana.repo) // the window looks again before it hears of the picks
  // `file` is still the path from before the rename. If the look above has already moved git's
  // list, this call finds no new move and depends on those that `followWaiting` remembers.
  await finishGitMerge(ana.repo, { [file]: { [conflicts[0]!.key]: 'theirs' } }, ANA)
  expect(await ana.read('studies/first-use/sessions/kim/notes.yaml')).toContain('of Ben')
})

test('two who rename one Study are asked for its name, and for nothing else', async () => {
  const [ana, ben] = await studyTeam()
  await renameStudy(ben, 'first-use', 'First use')
  await ben.write('studies/first-use/sessions/kim/notes.yaml', notes('a', 'b'))
  await ben.sync()
  await renameStudy(ana, 'first-days', 'First days')
  expect(await ana.sync()).toMatchObject({
    kind: 'merge',
    files: ['studies/first-days/study.yaml'],
  })
  const [file] = (await gitMergeView(ana.repo))!.files
  const conflicts = file?.kind === 'items' ? file.conflicts : []
  expect(conflicts).toMatchObject([{ ours: 'First days', theirs: 'First use' }])
  await finishGitMerge(ana.repo, { [file!.path]: { [conflicts[0]!.key]: 'theirs' } }, ANA)
  expect(await ana.sync()).toMatchObject({ ok: true })
  // The pick was for the title in `study.yaml`. The folder keeps Ana's name even though Ben's
  // title won, and Ben's new note has come into it.
  expect(await studies(ana)).toEqual(['first-days'])
  expect(await ana.read('studies/first-days/sessions/kim/notes.yaml')).toBe(notes('a', 'b'))
  expect(await ana.read('studies/first-days/sessions/kim/recording.mp4')).toContain('S01')
})
