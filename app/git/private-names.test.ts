import { readdir, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { DatasetRecord } from '../../core/quant/model/dataset-records'
import type { PrivateWord, SyncResult } from '../../core/sharing/model/git-sync'
import { appWithoutWindow, folderWith } from '../../test/app-without-window'
import { git } from '../../test/git'
import { emptyRemote } from '../../test/git-team'
import { temporaryFolder } from '../../test/temporary-workspace'
import { wordFile } from '../../test/word-file'
import { openAsWorkspace } from '../open-workspace'
import { navigate } from '../tool-requests'

/** Git starts some dozen times, which a busy machine takes its time for. */
const STUDY = { 'studies/a/study.yaml': 'id: study-0123456789\nname: A\n' }

const SURVEY = `First name;Country;How was it?
Rose;Germany;Good
Grace;Germany;Bad
Will;France;Good
Anna;none;Good
Baker;Germany;Bad
Ann;France;Good
Claude;France;Good
Mac;France;Good
`

/** Ann Lee, whose Workspace is in git, with a survey in which people say what they are called. */
async function withSurvey(keepRaw = false) {
  const { app, window, platform } = await appWithoutWindow()
  await window.request('app:setMe', [{ name: 'Ann Lee', email: 'ann@example.com' }])
  const root = await folderWith(STUDY)
  await openAsWorkspace(app, root, true)
  const source = join(await temporaryFolder('export'), 'Customers.csv')
  await writeFile(source, SURVEY)
  const run = (command: string, ...args: unknown[]) =>
    window.request('module:run', ['research', command, ...args])
  const columns = [{ keep: 'private' }, { keep: 'private' }, { keep: 'data' }]
  const asked = { study: 'studies/a', source, columns, keepRaw }
  const dataset = (await run('importDataset', asked)) as DatasetRecord
  // What the app itself writes names nobody, though some are called Claude, Mac or Will.
  expect(await window.request('workspace:shareWithGit', [await emptyRemote()])).toMatchObject({
    sync: { ok: true },
  })
  const write = (path: string, text: string) => writeFile(join(root, path), text)
  const sync = () => window.request('git:sync') as Promise<SyncResult>
  const words = () => window.request('git:privateWords') as Promise<PrivateWord[]>
  const sent = async (path: string) => (await git(root, 'show', `origin/main:${path}`)).out || null
  return { app, window, platform, root, source, run, dataset, write, sync, words, sent }
}

test('a Sync asks the researcher once whom a word names, and tells the tool no words', async () => {
  const { app, window, platform, root, write, sync, words, sent } = await withSurvey()
  // A respondent is called as the researcher who signs this Note is.
  await write('studies/a/notes.yaml', 'notes:\n  - id: note-0123456789\n    author: Ann Lee\n')
  expect(await sync()).toMatchObject({ ok: true })

  await write('a.md', 'Rose gave up after the second error.\nMade in Germany\nThey will\n')
  await write('b.md', 'Baker says so.\n')
  const refused = await navigate(app, { workspace: root, sync: { byAgent: true } }).catch(String)
  expect(refused).toContain('a.md:1, a.md:2, a.md:3, b.md:1 have a value from')
  expect(refused).not.toMatch(/rose|germany|baker/i)
  expect(await sent('a.md')).toBeNull()
  const asked = await words()
  expect(asked.map(({ value, isName }) => [value, isName])).toEqual([
    ['rose', true],
    ['baker', true],
    ['germany', false],
    ['will', true],
  ])

  await write('b.md', 'Somebody says so.\n')
  await window.request('git:nameNobody', [['rose', 'germany', 'will']])
  expect(await sync()).toMatchObject({ ok: true })
  await write('c.md', 'Sent to Germany. You will see.\n\nRose gave up after the second error.\n')
  expect(await sync()).toMatchObject({ ok: true })
  await writeFile(join(root, 'original.docx'), wordFile('Anna called.'))
  expect(await sync()).toMatchObject({ kind: 'private', hits: [{ path: 'original.docx' }] })
  await window.request('workspace:showInFinder', ['original.docx'])
  expect(platform.calls.at(-1)).toEqual(['showInFolder', join(root, 'original.docx')])
  await rm(join(root, 'original.docx'))
  await write('c.md', 'Rose called.\n')
  // Nor does a power cut that empties the note on which folder is which Workspace.
  const notes = join(app.dataFolder, 'folders')
  for (const note of await readdir(notes)) await writeFile(join(notes, note), '')
  await openAsWorkspace(app, await folderWith({}), false)
  await openAsWorkspace(app, root, false)
  expect(await sync()).toMatchObject({ kind: 'private', hits: [{ path: 'c.md', line: 1 }] })
})

test('while a survey’s private answers can’t be read, nothing is sent without a word', async () => {
  const { app, window, dataset, source, run, write, sync, sent } = await withSurvey()
  const store = join(app.privateStore, (await app.workspace!.manifest())!.id)
  const [document = ''] = (await readdir(store)).filter((name) => name.endsWith('.json'))
  const damage = () => writeFile(join(store, document), '')
  await damage()
  await write('a.md', 'Rose called.\n')
  const stopped = await sync()
  expect(stopped).toMatchObject({
    kind: 'lost-answers',
    surveys: [{ dataset: { name: 'Customers', folder: dataset.folder }, hasExport: false }],
    message: expect.stringContaining('“Customers”'),
  })
  expect(await sent('a.md')).toBeNull()

  await expect(run('restorePersonalData', dataset.folder, null)).rejects.toThrow('choose the file')
  const other = `${source}.csv`
  await writeFile(other, 'Name;City\nAna;Rome\n')
  await expect(run('restorePersonalData', dataset.folder, other)).rejects.toThrow('“First name”')
  await rename(source, other)
  await run('restorePersonalData', dataset.folder, other)
  expect(await app.workspace!.privateStore().then((each) => each.documents())).toMatchObject([
    { dataset: dataset.id, respondents: { R0001: ['Rose', 'Germany'] } },
  ])
  expect(await sync()).toMatchObject({ kind: 'private' })

  await damage()
  const [survey] = ((await sync()) as Extract<SyncResult, { kind: 'lost-answers' }>).surveys
  await window.request('git:goOnWithout', [[survey!.namespace]])
  expect(await sync()).toMatchObject({ ok: true })
  expect(await sent('a.md')).toBe('Rose called.\n')
})
