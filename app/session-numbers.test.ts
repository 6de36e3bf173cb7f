/*
 * Runs two apps against one git remote and checks that Sessions which both got the number S01
 * before a Sync end as S01 and S02. In both tests each researcher makes a Session unaware of the
 * other's, they Sync in turn, and Ben then renumbers. His Session is the one that moves because
 * Ana's was made earlier. The helpers look the Study up anew at each use, so they keep working
 * after it was renamed.
 */
import { basename, join } from 'node:path'
import { expect, test } from 'vitest'
import type { SourceRecord } from '../core/documents/model/source'
import type { RenumberedSession } from '../core/records/model/note-records'
import type { Study } from '../core/records/model/records'
import type { SessionRecord } from '../core/sessions/model/session'
import { appWithoutWindow, folderWith } from '../test/app-without-window'
import { emptyRemote } from '../test/git-team'

async function researcher(name: string) {
  const { app, window } = await appWithoutWindow()
  await window.request('app:setMe', [{ name, email: `${name}@example.com` }])
  const run = (command: string, ...args: unknown[]) =>
    window.request('module:run', ['research', command, ...args])
  // Takes the first Study listed, so the tests rely on the Workspace having one; with none,
  // callers fail as they read its `id`.
  const study = async () => ((await run('listStudies')) as Study[])[0]!
  return {
    app,
    window,
    run,
    study,
    // A Sync that fails ends the test here, not later as a puzzling list of Sessions.
    sync: async () => expect(await window.request('git:sync')).toMatchObject({ ok: true }),
    renumber: () => window.request('workspace:renumberSessions') as Promise<RenumberedSession[]>,
    // Each call writes `Recording.vtt` into a folder of its own, so two imports share a file name
    // but not their words.
    async importRecording(said: string) {
      const file = join(await folderWith({ 'Recording.vtt': vtt(said) }), 'Recording.vtt')
      const { id } = await study()
      return (await run('importSession', { study: id, source: file })) as SessionRecord
    },
    sessions: async () =>
      ((await run('listSessions', (await study()).id)) as SessionRecord[]).map(
        ({ id, folder, duplicateOf }) => [id, basename(folder), duplicateOf],
      ),
  }
}

const vtt = (said: string) => `WEBVTT\n\n00:01.000 --> 00:02.000\n<v ${said}>I am ${said}\n`

async function twoResearchers() {
  const [ana, ben] = [await researcher('Ana'), await researcher('Ben')]
  const remote = await emptyRemote()
  await ana.window.request('workspace:startWithGit', ['Team', remote, 'Trials'])
  await ben.window.request('workspace:joinWithGit', [remote])
  return { ana, ben }
}

/**
 * Id, folder name and `duplicateOf` of each Session. The null says that neither counts as a copy
 * of the other.
 */
const both = [
  ['S01', 'recording', null],
  ['S02', 'recording-2', null],
]

test('two who import files of one name before they Sync have two Sessions', async () => {
  const { ana, ben } = await twoResearchers()
  await ana.importRecording('Kim')
  await ben.importRecording('Lee')
  const { id, name } = await ana.study()
  // Ana's rename reaches Ben after his import, so his renumbering has to find his Session in a
  // Study that has changed since.
  await ana.run('renameStudy', id, 'Journeys', name)
  await ana.sync()
  await ben.sync()
  expect(await ben.renumber()).toMatchObject([{ from: 'S01', to: 'S02' }])
  await ben.sync()
  await ana.sync()
  expect(await ana.renumber()).toEqual([])
  for (const { sessions, run } of [ana, ben]) {
    expect(await sessions()).toEqual(both)
    // Lee is Ben's speaker: the new number has to go with his transcript on both machines.
    expect(await run('readTranscript', 'S02')).toMatchObject({ segments: [{ speaker: 'Lee' }] })
  }
})

test('two who make a Session of one Document before they Sync have two', async () => {
  const { ana, ben } = await twoResearchers()
  const { id: study } = await ana.study()
  const said = '[00:01] Kim: They wait.\n\n'.repeat(9)
  const source = join(await folderWith({ 'Recording.txt': said }), 'Recording.txt')
  const { id } = (await ana.run('importSource', { study, source })) as SourceRecord
  await ana.sync()
  await ben.sync()
  // Both convert the same synced Document with no Sync between, so each app gives out S01 by
  // itself.
  for (const { run } of [ana, ben]) await run('convertSourceToSession', id)
  await ana.sync()
  await ben.sync()
  expect(await ben.renumber()).toMatchObject([{ from: 'S01', to: 'S02' }])
  expect(await ben.sessions()).toEqual(both)
})
