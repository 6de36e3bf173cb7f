import { readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { isThere } from '../../core/kernel/workspace-path'
import { cloneProgress, cloneTarget } from '../../core/sharing/git/clone-workspace'
import { shownAddress } from '../../core/sharing/git/git'
import type { SyncView } from '../../core/sharing/model/git-sync'
import { appWithoutWindow, folderWith } from '../../test/app-without-window'
import { git } from '../../test/git'
import { emptyRemote, teammate } from '../../test/git-team'
import { openAsWorkspace } from '../open-workspace'
import { navigate } from '../tool-requests'
import { installGitToolsAndWait } from './install-git-tools'

/** Each starts git some dozen times, which a busy machine takes its time for. */
async function researcher(name: string) {
  const started = await appWithoutWindow()
  await started.window.request('app:setMe', [{ name, email: `${name}@example.com` }])
  const view = () => started.window.events('git:sync').at(-1)?.[0] as SyncView
  return { ...started, view }
}

test('one starts a team in git, another joins, and each sees what the other did', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await researcher('Ana'), await researcher('Ben')]
  expect(
    await ana.window.request('workspace:startWithGit', ['Team', ` ${remote} `, 'Trials']),
  ).toMatchObject({ workspace: { name: 'Team', shared: { via: 'git' } }, sync: { ok: true } })
  expect(await ana.window.request('git:address')).toBe(remote)

  const joined = await ben.window.request('workspace:joinWithGit', [remote])
  const name = remote.split('/').at(-1)
  expect(joined).toMatchObject({ name, scaffolded: true, shared: { via: 'git' } })
  const root = ben.app.workspace!.root
  await writeFile(join(root, 'studies/trials/plan/ideas.md'), 'Ask Anton\n')
  await expect.poll(() => ben.view().status).toMatchObject({ toSend: 1 })
  expect(await navigate(ben.app, { workspace: root, sync: { byAgent: true } })).toBe(
    'Committed your changes, sent 1.',
  )

  await ana.app.git.fetch()
  expect(ana.view()).toMatchObject({
    status: { incoming: 1, toSend: 0 },
    incoming: [{ name: 'Ben', email: 'Ben@example.com', count: 1, studies: ['studies/trials'] }],
  })
  expect(await ana.window.request('git:sync')).toMatchObject({ ok: true, pulled: 1 })
  const told = ana.window.events('git:sync').map(([view]) => view as SyncView)
  expect(told.find(({ last }) => last?.ok && last.pulled)).toMatchObject({
    step: null,
    status: { incoming: 0 },
    incoming: [],
  })
  expect(await ana.window.request('workspace:teamChanges')).toContainEqual(
    expect.objectContaining({ name: 'Ben', what: 'ideas.md', place: 'Trials' }),
  )

  // Whoever has the repository already can't start a second team in it.
  await expect(
    ben.window.request('workspace:startWithGit', ['Other', remote, null]),
  ).rejects.toThrow('That repository has commits in it already.')
  expect(await readdir(ben.platform.folders.documents)).toEqual([name])
})

test('a Workspace on this machine becomes a team’s, without what is private', async () => {
  const { app, window, view } = await researcher('Ana')
  const root = await folderWith({ 'a.md': 'Met Berta Olsen\n' })
  await openAsWorkspace(app, root, true)
  expect(await window.request('git:sync')).toMatchObject({ kind: 'failed' })
  await (await app.workspace!.privateStore()).set('research.dataset.d1', { name: 'Berta Olsen' })
  const remote = await emptyRemote()
  expect(await window.request('workspace:shareWithGit', [remote])).toMatchObject({
    workspace: { shared: { via: 'git' } },
    sync: { kind: 'private', hits: [{ path: 'a.md', line: 1 }] },
  })
  expect((await git(root, 'ls-remote', remote)).out).toBe('')
  await expect(window.request('workspace:shareWithGit', [remote])).rejects.toThrow(
    'This Workspace is shared already.',
  )
  expect(view().last).toMatchObject({ kind: 'private' })
})

test('a Sync waits for the agent, and never takes another Workspace for its own', async () => {
  const remote = await emptyRemote()
  const { app, window, view } = await researcher('Ana')
  await window.request('workspace:startWithGit', ['A', remote, null])
  const { root, history } = app.workspace!
  await history.agentRun('session', 'Mend the notes')
  const waiting = window.request('git:sync')
  await expect.poll(() => view().step).toBe('waiting')
  await expect(window.request('git:undoPull')).rejects.toThrow('A Sync is under way')
  await openAsWorkspace(app, await folderWith({ 'b.md': '' }), true)
  expect(await waiting).toMatchObject({ message: expect.stringContaining('Another Workspace') })
  expect(view()).toMatchObject({ step: null, last: null, status: null })

  await openAsWorkspace(app, root)
  const again = window.request('git:sync')
  await expect.poll(() => view().step).toBe('waiting')
  await window.request('git:syncAnyway')
  expect(await again).toMatchObject({ ok: true })
})

test('a Sync doesn’t wait for a fetch in the background that gets nowhere', async () => {
  const remote = await emptyRemote()
  const { app, window } = await researcher('Ana')
  await window.request('workspace:startWithGit', ['A', remote, null])
  const { root } = app.workspace!
  const ssh = join(await folderWith({ silent: '' }), 'ssh')
  // The host answers from the second time on.
  const script = `#!/bin/sh\ncd "$(dirname "$0")"\nrm silent 2>/dev/null && exec cat >/dev/null\nfor command; do :; done\neval "$command"\n`
  await writeFile(ssh, script, { mode: 0o755 })
  await git(root, 'config', 'core.sshCommand', ssh)
  await git(root, 'remote', 'set-url', 'origin', remote.replace('file://', 'ssh://x.org'))
  await app.git.shown.refresh()
  expect(await isThere(join(ssh, '../silent'))).toBe(true)
  const { question } = app.git.shown.current()
  expect(question?.demands).toEqual([{ kind: 'program', name: 'core.sshcommand', value: ssh }])
  await window.request('git:allow', [question!.id])
  await expect.poll(() => isThere(join(ssh, '../silent'))).toBe(false)
  expect(await window.request('git:sync')).toMatchObject({ ok: true })
})

test('a clone that is no Workspace leaves nothing behind', async () => {
  const remote = await emptyRemote()
  const { window, platform } = await researcher('Ana')
  const join = () => window.request('workspace:joinWithGit', [remote])
  await expect(join()).rejects.toThrow('That repository is empty')
  const ben = await teammate('Ben', remote)
  await ben.sync()
  await expect(join()).rejects.toThrow('no Quillmoor workspace in its top folder')
  await expect(window.request('workspace:joinWithGit', [`${remote}/none`])).rejects.toMatchObject({
    kind: 'sign-in',
  })
  for (const pasted of ['--upload-pack=x', 'research', 'host.org/team/research'])
    await expect(window.request('workspace:joinWithGit', [pasted])).rejects.toThrow(
      'That isn’t a repository address.',
    )
  expect(await readdir(platform.folders.documents)).toEqual([])
})

test('a clone is named as its repository, and told in parts of the whole', async () => {
  const parent = await folderWith({ 'Research/a': '' })
  const target = async (address: string) =>
    (await cloneTarget(parent, address)).slice(parent.length + 1)
  expect(await target('https://x.org/team/Research.git')).toBe('Research 2')
  expect(await target('git@x.org:.git/')).toBe('Team research')
  expect(cloneProgress('Receiving objects:  40% (400/1000)')?.fraction).toBeCloseTo(0.34)
  expect(cloneProgress('Resolving deltas:  50% (5/10)')?.fraction).toBeCloseTo(0.9)
  expect(shownAddress('ssh://git:pass@x.org/a.git')).toBe('ssh://git@x.org/a.git')
  expect(shownAddress("at 'https://ana:p@ss@x.org/a.git'")).toBe("at 'https://x.org/a.git'")
})

test('the page is told once git has arrived', async () => {
  const { app, window } = await researcher('Ana')
  await openAsWorkspace(app, await folderWith({}), true)
  const told = () => window.events('workspace:updated').length
  const before = told()
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  try {
    await installGitToolsAndWait(app, async () => undefined)
    vi.advanceTimersByTime(10_000)
  } finally {
    vi.useRealTimers()
  }
  await expect.poll(told).toBe(before + 1)
})
