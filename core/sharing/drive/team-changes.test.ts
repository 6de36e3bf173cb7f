/*
 * Writes files into a watched Workspace from outside, as a drive would, and checks whose changes
 * its feed tells. The first test goes from own work, which stays out, to notes told by the author
 * they bear, and then to a presence record that claims the same texts for a teammate. The second
 * lets a copy be merged and looks for the note it brought.
 */
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { whenSeen } from '../../../test/when-seen'
import { writeYaml } from '../../base/yaml'
import { sha256 } from '../../system/hash'
import { writeMe } from '../identity'
import { presenceFor, writePresence } from '../presence'

const SESSION = 'studies/a/sessions/s1'
const NOTES = `${SESSION}/notes.yaml`
/**
 * Ids go by position, so a longer list with the same start counts as added notes: from
 * `notes(['Ana'])` to `notes(['Ana'], ['Ben'])`, just `note-1` changed.
 */
const notes = (...authors: [author: string, source?: string][]) =>
  writeYaml({
    notes: authors.map(([author, source], n) => ({
      id: `note-${n}`,
      author,
      ...(source && { source }),
    })),
  })

test('what a drive brings is told with whose it is and where; own work is not', async () => {
  const dataRoot = await temporaryFolder('data')
  await writeMe(dataRoot, { name: 'Ana', email: '' })
  const { workspace, root, write } = await temporaryWorkspace({
    dataRoot,
    watch: true,
    isHere: async () => true,
    batchMs: 5,
    drive: 'Dropbox',
    files: { [NOTES]: notes(['Ana']), [`${SESSION}/session.yaml`]: 'name: First_talk\n' },
  })
  await workspace.indexIdle()
  const feed = async () =>
    (await workspace.teamChanges()).map(({ name, email, agent, place, what }) =>
      [name, email, agent ? 'agent' : 'hand', place, what].join('|'),
    )

  await workspace.writeFile(NOTES, notes(['Ana'], ['Ben']))
  await whenSeen(workspace, `${SESSION}b/notes.yaml`, () =>
    workspace.rename(SESSION, `${SESSION}b`),
  )
  expect(await feed()).toEqual([])
  await write('plan.md', 'Nobody signs this')
  const arrived = notes(['Ana'], ['Ben'], ['Ben'], ['Ben', 'agent'], ['Ana'])
  await write(`${SESSION}b/notes.yaml`, arrived)
  // `note-2` to `note-4` are new. Ana's drops out, and Ben's two make two lines, since one is his
  // agent's. plan.md has no items, so there is no name to tell it by yet.
  await expect.poll(feed).toEqual(['Ben||agent|First talk|a note', 'Ben||hand|First talk|a note'])

  // Ben's app says what it wrote, and then even a file without names is his.
  const marks = [
    [`${SESSION}b/notes.yaml`, arrived],
    ['plan.md', 'Nobody signs this'],
  ].map(([path, text]) => ({ path: path!, hash: sha256(text!), agent: false, at: Date.now() }))
  const who = { id: '0123456789ab', name: 'Ben Li', email: 'ben@example.com' }
  await writePresence(root, presenceFor(who, null, null, Date.now(), marks))
  // Marks are looked up when the feed is asked for, so changes seen earlier get a new name. The
  // mark's `agent: false` holds for the whole file: both new notes of Ben's now count as written
  // by hand.
  expect((await feed()).sort()).toEqual([
    'Ben Li|ben@example.com|hand|First talk|2 notes',
    'Ben Li|ben@example.com|hand||plan.md',
  ])
})

test('a merged copy is a teammate’s change', async () => {
  const { workspace, write } = await temporaryWorkspace({
    watch: true,
    isHere: async () => true,
    merge: true,
    mergeWaitMs: 0,
    batchMs: 5,
    files: { [NOTES]: notes(['Ana']) },
  })
  await workspace.indexIdle()
  await write(`${SESSION}/notes (Ben's conflicted copy).yaml`, notes(['Ana'], ['Ben']))
  await expect.poll(() => workspace.teamChanges()).toMatchObject([{ name: 'Ben', what: 'a note' }])
})
