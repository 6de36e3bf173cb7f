/*
 * Checks that an import which is undone before or during a Sync stays out of what the team
 * receives. The moment is hit by handing the Sync a small shell script in place of git, which
 * deletes the Session's folder at a chosen command and then passes on to the real git. What went
 * out is read from the log of origin/main, since a file can be gone from the latest commit and
 * still be in the history.
 */
import { rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { bothSync, teamAfter } from '../../../test/git-team'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { turnOnLfs } from './lfs'

const ANA = 'studies/a/sessions/ana'
/**
 * Two imports differ here in the minute alone, so '00' and '05' are two interviews with the same
 * id, name and folder.
 */
const imported = (time: string) => `id: S01\nname: Ana\nimported: 2026-05-01T10:${time}:00.000Z\n`

test.each([
  ['a recording', `${ANA}/recording.mp4`],
  ['what was said', `${ANA}/transcript.yaml`],
])('%s that was undone after a Sync without a connection goes to nobody', async (_, file) => {
  const [ana] = await teamAfter(bothSync)
  await turnOnLfs(ana.repo)
  expect(await ana.sync()).toMatchObject({ ok: true })
  const address = (await ana.run('remote', 'get-url', 'origin')).trim()
  await ana.write(`${ANA}/session.yaml`, imported('00'))
  await ana.write(file, 'The wrong interview')
  // The Sync commits first and fails at the fetch, which leaves the wrong interview in a commit
  // that nobody has received.
  await ana.run('remote', 'set-url', 'origin', `${address}-away`)
  expect(await ana.sync()).toMatchObject({ ok: false })

  // The right one gets the same folder, and an agent commits it.
  await rm(join(ana.root, ANA), { recursive: true })
  await ana.write(`${ANA}/session.yaml`, imported('05'))
  await ana.write(file, 'The right interview')
  await ana.run('add', '-A')
  await ana.run('commit', '-qm', 'All there is')
  await ana.run('remote', 'set-url', 'origin', address)
  // Two commits were waiting, one with each interview. A single one may go out, and the log below
  // must show one version of the file.
  expect(await ana.sync()).toMatchObject({ ok: true, pushed: 1 })
  const versions = (await ana.run('log', '--format=%h', 'origin/main', '--', file)).trim()
  expect(versions.split('\n')).toHaveLength(1)
})

test.each([
  ['as it is committed', 'add', '{ echo "fatal: ana: No such file or directory" >&2; exit 128; }'],
  ['just before it is sent', 'fetch', ''],
  ['while it goes out', 'push', 'sleep 60'],
  ['while it goes out from a Study that a teammate renamed', 'push', 'sleep 60'],
])('a recording that is undone %s goes to nobody', async (when, command, meanwhile) => {
  const [ana, ben] = await teamAfter(bothSync)
  await turnOnLfs(ana.repo)
  await ana.write('studies/a/study.yaml', 'id: study-0123456789\nname: A\n')
  expect(await ana.sync()).toMatchObject({ ok: true })
  if (when.includes('renamed')) {
    await ben.sync()
    await rename(join(ben.root, 'studies/a'), join(ben.root, 'studies/b'))
    expect(await ben.sync()).toMatchObject({ ok: true, pushed: 1 })
  }
  await ana.write(`${ANA}/session.yaml`, imported('00'))
  await ana.write(`${ANA}/recording.mp4`, 'The wrong interview')
  await ana.write('plan.md', 'Goes to everybody')
  const program = join(await temporaryFolder(), 'git')
  // Works once: as soon as the folder is gone, rm fails and the script goes straight on to git, so
  // the restarted Sync gets through. The ? finds the Study as a or b, and a 60-second sleep holds
  // the push back until the Sync stops it.
  const undo = `[ "$1" = ${command} ] && rm -r '${ana.root}'/studies/?/sessions/ana 2>/dev/null && ${meanwhile || ':'}`
  await writeFile(program, `#!/bin/sh\n${undo}\nexec git "$@"\n`, { mode: 0o755 })

  expect(await ana.sync([], program)).toMatchObject({ ok: true, pushed: 1 })
  const sent = await ana.run('log', '--name-only', '--format=', 'origin/main')
  expect(sent).toContain('plan.md')
  expect(sent).not.toContain('sessions/ana')
})

test('who undoes an import right after it has gone out is told so', async () => {
  const [ana] = await teamAfter(bothSync)
  await ana.write(`${ANA}/session.yaml`, imported('00'))
  const program = join(await temporaryFolder(), 'git')
  // Here the real push ends before the folder is deleted. The sleep keeps the program running, so
  // the Sync still sees the deletion and starts over, with its commit already at the remote.
  const late = `[ "$1" = push ] && [ -d '${ana.root}/${ANA}' ] && git "$@" && rm -r '${ana.root}/${ANA}' && sleep 60`
  await writeFile(program, `#!/bin/sh\n${late}\nexec git "$@"\n`, { mode: 0o755 })
  expect(await ana.sync([], program)).toMatchObject({
    ok: true,
    message: expect.stringContaining('had just gone out'),
  })
})

test('a recording that git knows to be off the disk, to free its space, holds up no Sync', async () => {
  const [ana] = await teamAfter(bothSync)
  await turnOnLfs(ana.repo)
  await ana.write(`${ANA}/recording.mp4`, 'An interview')
  await ana.run('add', '-A')
  await ana.run('commit', '-qm', 'An interview')
  // Git then doesn't report the missing file as deleted. It must not count as taken back either,
  // or each attempt would start another.
  await ana.run('update-index', '--skip-worktree', `${ANA}/recording.mp4`)
  await rm(join(ana.root, ANA, 'recording.mp4'))
  expect(await ana.sync()).toMatchObject({ ok: true })
})
