/*
 * Lets two apps work in one Workspace through a simulated drive, where files travel only when the
 * test calls `drive.sync`. It first checks that Ben sees Ana's presence and her new note, then has
 * both rewrite the same note and follows the conflict copy until it is settled. The order of the
 * `sync` calls decides whose text counts as the original.
 */
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { ConflictCopy, FeedLine, PresenceRecord } from '../core/kernel/model/team'
import { CloudDrive, DRIVE_FOLDERS } from '../scripts/endurance/cloud-drive'
import { appWithoutWindow } from '../test/app-without-window'
import { PATIENCE_MS } from '../test/patience'

const NOTES = 'studies/prices/sessions/first/notes.yaml'
/**
 * Writes the notes file by hand: `['a', 'Ana', 'Too dear']` becomes an entry with the id `note-a`,
 * its author and its text.
 */
const notes = (...entries: [id: string, author: string, text: string][]) =>
  `notes:\n${entries.map(([id, author, text]) => `  - id: note-${id}\n    author: ${author}\n    text: ${text}\n`).join('')}`
const FIRST = ['a', 'Ana', 'Too dear'] as [string, string, string]

test('two apps on one drive see each other, tell what came, and settle a clash', async () => {
  const drive = new CloudDrive('Dropbox')
  async function open(name: string) {
    const app = await appWithoutWindow()
    await app.window.request('app:setMe', [{ name, email: `${name.toLowerCase()}@example.com` }])
    const root = join(app.home, DRIVE_FOLDERS.Dropbox, 'Team')
    // Each app has a home of its own, so the two roots are separate folders that the drive keeps
    // alike.
    return { ...app, name, root, request: app.window.request }
  }
  const ana = await open('Ana')
  await ana.request('workspace:create', [join(ana.root, '..'), 'Team', null])
  await ana.request('workspace:writeFile', [NOTES, notes(FIRST)])
  drive.add('Ana', ana.root)
  drive.sync('Ana')
  const ben = await open('Ben')
  drive.add('Ben', ben.root)
  // Brings the files into Ben's folder, which has to be there before he can open it.
  drive.sync('Ben')
  expect(await ben.request('workspace:openPath', [ben.root])).toMatchObject({
    shared: { via: 'drive', drive: 'Dropbox' },
  })
  await ben.app.workspace!.indexIdle()

  await ana.request('workspace:setFocus', [{ file: NOTES }])
  await ana.request('workspace:writeFile', [NOTES, notes(FIRST, ['b', 'Ana', 'Asked twice'])])
  // Syncs again on each try, because what the apps write about presence and changes may come later
  // than the note itself.
  await vi.waitFor(async () => {
    drive.sync('Ana')
    drive.sync('Ben')
    const others = (await ben.request('workspace:presence')) as PresenceRecord[]
    expect(others).toMatchObject([{ name: 'Ana', path: NOTES, study: 'studies/prices' }])
    expect(others[0]!.changes).not.toEqual([])
    const [line] = (await ben.request('workspace:teamChanges')) as FeedLine[]
    expect(line).toMatchObject({ name: 'Ana', email: 'ana@example.com', what: 'a note' })
  }, PATIENCE_MS)

  await ana.request('workspace:writeFile', [NOTES, notes(['a', 'Ana', 'Much too dear'])])
  // No sync lies between the two edits, so both start from the same earlier text and clash.
  await ben.request('workspace:writeFile', [NOTES, notes(['a', 'Ana', 'Cheap'])])
  // Ana's text goes up first, so Ben's arrives second and becomes the copy, as `from: 'Ben'` shows
  // below.
  for (const name of ['Ana', 'Ben', 'Ana']) drive.sync(name)
  const copies = await vi.waitFor(async () => {
    // What each wrote over what comes a moment after the texts.
    for (const name of ['Ana', 'Ben']) drive.sync(name)
    const found = (await ben.request('workspace:conflicts')) as ConflictCopy[]
    expect(found).toMatchObject([{ original: NOTES, from: 'Ben', declined: false }])
    return found
  }, PATIENCE_MS)
  expect(ben.window.events('workspace:conflicts')).not.toEqual([])
  // Two who decide the same may decide otherwise: first comes whose Mac made the copy.
  expect(await ana.request('workspace:conflicts')).toEqual([])
  const [{ copy, conflicts }] = copies as [ConflictCopy]
  // Picks the copy's side for each conflict. `theirs` here means Ben's own text, as the copy holds
  // it, so the file ends with `Cheap`.
  const picks = Object.fromEntries(conflicts.map(({ key }) => [key, 'theirs']))
  expect(await ben.request('workspace:resolveConflict', [copy, picks])).toBeNull()
  expect(await ben.request('workspace:readFile', [NOTES])).toContain('Cheap')
  // Settling removed the copy, so a second decision about it is refused and can't overwrite the
  // first.
  await expect(ben.request('workspace:resolveConflict', [copy, picks])).rejects.toThrow(
    `No conflict copy ${copy}: it was merged or removed.`,
  )
  // Ben's decision has to travel to Ana, who must not be asked about the same clash again.
  for (const name of ['Ana', 'Ben']) drive.sync(name)
  await expect.poll(() => ana.request('workspace:conflicts')).toEqual([])
})
