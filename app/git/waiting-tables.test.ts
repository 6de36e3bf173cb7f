import { readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { writeZip } from '../../core/reading/zip'
import type { SyncResult, WaitingTable } from '../../core/sharing/model/git-sync'
import { appWithoutWindow, folderWith } from '../../test/app-without-window'
import { git } from '../../test/git'
import { emptyRemote } from '../../test/git-team'
import { openAsWorkspace } from '../open-workspace'

/** Git starts some dozen times, which a busy machine takes its time for. */
const EXPORT = 'studies/a/Customers.csv'
const AGENT = ['-c', 'user.name=Agent', '-c', 'user.email=agent@example.com']
const SURVEY =
  'Name,E-mail,How was it?\nRose Ray,rose@example.com,Good\nWill Fox,will@example.com,Bad\n'

test('a survey export goes out once it is imported, or as the researcher says', async () => {
  const { app, window } = await appWithoutWindow()
  const root = await folderWith({ 'studies/a/study.yaml': 'id: study-0123456789\nname: A\n' })
  await openAsWorkspace(app, root, true)
  await window.request('workspace:shareWithGit', [await emptyRemote()])
  const write = (path: string, text: string) => writeFile(join(root, path), text)
  const sync = () => window.request('git:sync') as Promise<SyncResult>
  const waiting = () => window.request('git:waitingTables') as Promise<WaitingTable[]>
  const sent = async () => (await git(root, 'ls-tree', '-r', '--name-only', 'origin/main')).out

  await write('prices.csv', 'Plan,Price\nSmall,10\nLarge,20\n')
  await write('template.csv', 'Name,E-mail\n')
  await write('~$prices.xlsx', 'Excel has it open')
  await write('Customers.zip.crdownload', 'PK')
  expect(await sync()).toMatchObject({ ok: true })
  expect(await sent()).toMatch(/^prices.csv$/m)
  expect(await sent()).not.toContain('Customers')

  // Several survey services pack their exports.
  const packed = writeZip([{ name: 'Customers.csv', data: Buffer.from(SURVEY) }])
  await writeFile(join(root, 'Customers.zip'), packed)
  expect(await sync()).toMatchObject({
    kind: 'exports',
    message: expect.stringContaining('take it out of the Workspace'),
  })
  await rename(join(root, 'Customers.zip'), join(root, 'Customers.numbers'))
  expect(await sync()).toMatchObject({ kind: 'exports' })
  await rm(join(root, 'Customers.numbers'))

  await write(EXPORT, SURVEY)
  await write('panel.sav', 'damaged')
  expect(await sync()).toMatchObject({ kind: 'exports', message: expect.stringContaining(EXPORT) })
  expect(await waiting()).toMatchObject([
    { path: 'panel.sav', columns: null },
    {
      path: EXPORT,
      columns: [
        { header: 'Name', reason: 'Names' },
        { header: 'E-mail', reason: 'Email addresses' },
      ],
    },
  ])
  const [panel] = await waiting()
  await window.request('git:sendAsTheyAre', [[panel!.hash]])
  const asked = { study: 'studies/a', source: join(root, EXPORT), keepRaw: false }
  await window.request('module:run', ['research', 'importDataset', asked])
  expect(await waiting()).toEqual([])
  expect(await sync()).toMatchObject({ ok: true })
  // It stays where the researcher has it, for a script may read it, whatever an agent commits.
  expect(await readFile(join(root, EXPORT), 'utf8')).toBe(SURVEY)
  expect(await window.request('git:syncView')).toMatchObject({ status: { toSend: 0 } })
  await git(root, 'add', '-f', EXPORT)
  await git(root, ...AGENT, 'commit', '-qm', 'All there is')
  expect(await sync()).toMatchObject({ ok: true })
  expect(await readFile(join(root, EXPORT), 'utf8')).toBe(SURVEY)
  expect(await sent()).not.toContain(EXPORT)
  await write(EXPORT, `${SURVEY}Kai Lund,kai@example.com,Good\n`)
  expect(await sync()).toMatchObject({ kind: 'exports' })
  await write(EXPORT, 'How was it?\nGood\n')
  expect(await sync()).toMatchObject({ ok: true })
  expect(await sent()).toContain(EXPORT)
  expect(await sent()).toContain('panel.sav')
  expect(await sent()).toContain('surveys/customers/data.csv')
  expect((await git(root, 'log', '-p', '--text', 'origin/main')).out).not.toContain(
    'rose@example.com',
  )

  // The answer holds for what the table held, wherever it is.
  await rename(join(root, 'panel.sav'), join(root, 'studies/a/panel.sav'))
  expect(await sync()).toMatchObject({ ok: true })
  await write('panel 2.sav', 'damaged, too')
  expect(await sync()).toMatchObject({ kind: 'exports' })

  // An agent had committed one.
  await rm(join(root, 'panel 2.sav'))
  await write('panel 3.csv', 'Phone\n+49 30 1234567\n')
  await git(root, 'add', '-A')
  expect(await git(root, ...AGENT, 'commit', '-qm', 'All there is')).toMatchObject({ code: 0 })
  await rm(join(root, 'panel 3.csv'))
  expect(await sync()).toMatchObject({ ok: true })
  expect((await git(root, 'log', '--name-only', 'origin/main')).out).not.toContain('panel 3.csv')
})
