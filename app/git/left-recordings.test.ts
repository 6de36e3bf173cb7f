import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { HistoryEntry } from '../../core/kernel/model/history'
import type { SessionRecord } from '../../core/sessions/model/session'
import type { SyncView } from '../../core/sharing/model/git-sync'
import type { LeftSession } from '../../core/sharing/model/left-recordings'
import { appWithoutWindow, folderWith } from '../../test/app-without-window'
import { git } from '../../test/git'
import { emptyRemote, teammate } from '../../test/git-team'
import { openAsWorkspace } from '../open-workspace'

/** Git starts some dozen times, which a busy machine takes its time for. */
const SESSIONS = 'studies/a/sessions'
const KIM = `${SESSIONS}/kim`
const session = (id: string, name: string) =>
  `id: ${id}\nname: ${name}\nimported: 2026-05-01T10:00:0${id[2]}.000Z\nrecording:\n  file: recording.mp4\n`

test('what is left of a Session that a teammate deleted is neither listed nor sent', async () => {
  const { app, window } = await appWithoutWindow()
  const run = (command: string, ...args: unknown[]) =>
    window.request('module:run', ['research', command, ...args])
  const sessions = async () =>
    ((await run('listSessions', 'studies/a')) as SessionRecord[]).map(({ name }) => name)
  const left = () => run('leftRecordings') as Promise<LeftSession[]>
  const sync = async () => expect(await window.request('git:sync')).toMatchObject({ ok: true })
  const root = await folderWith({
    'studies/a/study.yaml': 'id: study-0123456789\nname: A\n',
    [`${KIM}/session.yaml`]: session('S01', 'Kim'),
    [`${KIM}/recording.mp4`]: 'What Kim said',
    [`${SESSIONS}/lee/session.yaml`]: session('S02', 'Lee'),
    [`${SESSIONS}/lee/recording.mp4`]: 'What Lee said',
    // Somebody put a recording into a folder of its own.
    [`${SESSIONS}/unnamed/talk.mp4`]: 'What somebody said',
  })
  await openAsWorkspace(app, root, true)
  const remote = await emptyRemote()
  await window.request('workspace:shareWithGit', [remote])
  const ben = await teammate('Ben', remote)
  await ben.run('fetch', '-q')
  await ben.run('checkout', '-qf', 'main')
  await rm(join(ben.root, KIM), { recursive: true })
  await ben.run('mv', `${SESSIONS}/lee`, `${SESSIONS}/lea`)
  // The next one gets Kim's number.
  await ben.write(`${SESSIONS}/mo/session.yaml`, session('S01', 'Mo').replace('05-01', '05-02'))
  await ben.sync()
  await sync()
  expect(await sessions()).toEqual(['Lee', 'Mo', 'unnamed'])
  expect(await left()).toMatchObject([{ folder: KIM, name: 'Kim', by: 'Ben' }])

  await window.request('git:turnOnLfs')
  await sync()
  const sent = await git(root, 'ls-tree', '-r', '--name-only', 'origin/main', SESSIONS)
  expect(sent.out.split('\n').filter((path) => path.endsWith('.mp4'))).toEqual([
    `${SESSIONS}/lea/recording.mp4`,
    `${SESSIONS}/unnamed/talk.mp4`,
  ])
  const view = (await window.request('git:syncView')) as SyncView
  expect(view.status).toMatchObject({ toSend: 0 })

  // An agent commits all there is, and goes on.
  const agent = ['-c', 'user.name=Agent', '-c', 'user.email=agent@example.com']
  for (const path of [`${KIM}/recording.mp4`, 'a.md']) {
    await writeFile(join(root, path), 'More')
    await git(root, ...agent, 'add', '-A')
    expect(await git(root, ...agent, 'commit', '-qm', 'All there is')).toMatchObject({ code: 0 })
  }
  await sync()
  expect((await git(root, 'log', '--name-only', 'origin/main')).out).not.toContain(
    `${KIM}/recording`,
  )
  expect(await left()).toMatchObject([{ recordings: [`${KIM}/recording.mp4`] }])

  await run('deleteLeftRecordings', [KIM])
  expect(await left()).toEqual([])
  const [deleted] = (await window.request('history:list')) as HistoryEntry[]
  await window.request('history:undo', [deleted!.id])
  expect(await left()).toMatchObject([{ recordings: [`${KIM}/recording.mp4`] }])

  // Ben brings the Session back: it was a mistake.
  await ben.sync()
  await ben.write(`${KIM}/session.yaml`, session('S03', 'Kim'))
  await ben.sync()
  await sync()
  expect(await left()).toEqual([])
  expect(await sessions()).toEqual(['Kim', 'Lee', 'Mo', 'unnamed'])
})
