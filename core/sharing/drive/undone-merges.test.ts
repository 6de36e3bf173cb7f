/*
 * Follows merges of a drive's copies after somebody took them back: whether the copy waits, is
 * merged again, is asked about or goes. The tests let texts arrive in a temporary folder, undo
 * through the history or bring back the older texts, and then compare files and open conflicts.
 * Work goes on in the background, so an expected state is polled for, while a state that must last
 * is checked after a pause. `inDriveAgain` goes on with the folder of an earlier Workspace under
 * other options.
 */
import { rename, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import {
  BENS,
  bring,
  inDrive,
  inDriveAgain,
  NOTES,
  notes,
  PLAN,
  record,
  say,
  yesterday,
} from '../../../test/copies-in-drive'
import { PATIENCE_MS } from '../../../test/patience'
import { whenSeen } from '../../../test/when-seen'
import { sha256 } from '../../system/hash'
import { recentWrites } from '../presence'

test('a merge that was undone is made again only when asked, and loses nothing then', async () => {
  const { workspace, root, arrive, read, isThere } = await inDrive({ [NOTES]: notes('1') })
  await workspace.writeFile(NOTES, notes('1', '2 mine'))
  await arrive(BENS, notes('1', '3 his'))
  const [merge] = await workspace.history.list()
  expect(await workspace.undo(merge!.id)).toMatchObject({ undone: true })
  // Nothing clashes here, so `conflicts` is empty: the copy is listed just because its merge was
  // declined.
  const declined = [{ copy: BENS, conflicts: [], declined: true }]
  await expect.poll(() => workspace.conflicts()).toMatchObject(declined)
  expect(await read(NOTES)).toBe(notes('1', '2 mine'))
  // To teammates, that would say that the copy is a file of somebody's own.
  const marks = await recentWrites(workspace.history, Date.now())
  expect(new Set(marks.map(({ path }) => path))).toEqual(new Set([NOTES]))
  // They learn that it was undone.
  const back = sha256(notes('1', '3 his')).slice(0, 16)
  // The short hash of his text stands there twice, as a text that comes from itself. The last test
  // says the same by hand with `say(root, his, his)`.
  await expect.poll(() => record(root)).toContain(` ${back} ${back}\n`)
  // There are no clashes to pick sides for, so `merge: true` alone carries the wish to merge after
  // all.
  expect(await workspace.resolveConflict(BENS, {}, { merge: true })).toBeNull()
  expect(await read(NOTES)).toBe(notes('1', '3 his', '2 mine'))

  // `undoneMerge` goes by the hash a file had before the merge. Another text in the same copy has
  // another hash, so the undo doesn't hold it back.
  await arrive(BENS, notes('1', '4 his'))
  expect(await read(NOTES)).toContain('4 his')
  expect(await isThere(BENS)).toBe(false)
})

test('200 changes later, a merge that was undone still is, and loses nothing when asked for', async () => {
  const { workspace, arrive, save, read } = await inDrive({ [NOTES]: notes('1') })
  await save(NOTES, notes('1', '2 mine'))
  await arrive(BENS, notes('1', '3 his'))
  const [merge] = await workspace.history.list()
  await workspace.undo(merge!.id)
  for (let n = 0; n < 200; n++) await workspace.writeFile('diary.md', `Day ${n}\n`)
  // The entry can't be looked up by its id any more, so what follows must work without it.
  expect(await workspace.history.entry(merge!.id)).toBeNull()
  await save(NOTES, notes('1', '2 mine', '4 mine'))
  // Saving the file again must not bring in his note, as nobody has asked for the merge yet.
  expect(await read(NOTES)).toBe(notes('1', '2 mine', '4 mine'))
  await workspace.resolveConflict(BENS, {}, { merge: true })
  expect(await read(NOTES)).toBe(notes('1', '3 his', '2 mine', '4 mine'))
})

test('what was written here is there again when its merge is undone and made once more', async () => {
  const [old, his, mine] = ['People wait in line.', 'They leave early.', 'Nobody likes to wait.']
  // The drive may take its time between the copy and what takes the place of its text.
  const options = { mergeWaitMs: 10_000 }
  const { workspace, root, save, read, write } = await inDrive({ 'plan.md': `${old}\n` }, options)
  await save('plan.md', `${old}\n\n${mine}\n`)
  // This time the copy holds what was written here, and the teammate's text takes the place of
  // plan.md below.
  await write("plan (Ana's conflicted copy).md", `${old}\n\n${mine}\n`)
  await write('.plan.swp', `${his}\n\n${old}\n`)
  await say(root, `${his}\n\n${old}\n`, `${old}\n`)
  await utimes(join(root, '.plan.swp'), yesterday(), yesterday())
  // The text was written under another name first, so plan.md changes in one step and has
  // yesterday's time from the start, older than the copy's.
  await whenSeen(workspace, 'plan.md', () => rename(join(root, '.plan.swp'), join(root, 'plan.md')))
  expect(await read('plan.md')).toBe(`${his}\n\n${old}\n\n${mine}\n`)
  const [merge] = await workspace.history.list()
  expect(await workspace.undo(merge!.id)).toMatchObject({ undone: true })
  await expect.poll(() => workspace.conflicts()).toHaveLength(1)
  const [copy] = await workspace.conflicts()
  await workspace.resolveConflict(copy!.copy, {}, { merge: true })
  // The second merge must give the same text as the first, with the paragraph from here kept and
  // not doubled.
  expect(await read('plan.md')).toBe(`${his}\n\n${old}\n\n${mine}\n`)
})

test('an undone merge of clashes is offered anew, and can be made with other picks', async () => {
  const { workspace, arrive, read } = await inDrive({ [NOTES]: notes('1 old') })
  await workspace.writeFile(NOTES, notes('1 mine'))
  await arrive(BENS, notes('1 his'))
  const pick = async (side: 'ours' | 'theirs') => {
    const [copy] = await workspace.conflicts()
    // The key is read from the open conflict at each pick, so this works for the first offer and
    // for the one after the undo.
    return workspace.resolveConflict(BENS, { [copy!.conflicts[0]!.key]: side })
  }
  expect(await pick('theirs')).toBeNull()
  await workspace.undo((await workspace.history.list())[0]!.id)
  const written = { ours: { by: 'You' }, theirs: { by: 'Ben' } }
  await expect.poll(() => workspace.conflicts()).toMatchObject([{ written }])
  expect(await pick('ours')).toBeNull()
  // The first pick was his side. None of it may remain after the undo and the pick of ours.
  expect(await read(NOTES)).toBe(notes('1 mine'))
})

test('a copy is no file of somebody’s own while its merge is taken back', async () => {
  const drive = 'iCloud Drive'
  // One adds a line at the end and the other at the start, so the two merge without a clash.
  const [mine, his] = [`${PLAN}Dates by me\n`, `By Ben\n${PLAN}`]
  const first = await inDrive({ 'plan.md': PLAN }, { drive })
  await first.save('plan.md', mine)
  await first.arrive('plan 2.md', his, PLAN)
  const merged = `By Ben\n${PLAN}Dates by me\n`
  await expect.poll(() => first.read('plan.md')).toBe(merged)
  // An undo puts back one file after the other, and a busy Mac looks in between.
  const second = await inDriveAgain(first, { drive, mergeWaitMs: 10_000 })
  await second.arrive('plan 2.md', his)
  // The copy came back first, while plan.md still had the merged text. The long wait of this
  // Workspace leaves time for the second file, and then both are merged as before.
  await bring(second.root, 'plan.md', mine, 0)
  await expect.poll(() => second.read('plan.md')).toBe(merged)
  await expect.poll(() => second.isThere('plan 2.md')).toBe(false)
  // Or the drive puts aside what the merge began with.
  const { workspace, arrive } = await inDriveAgain(second, { drive })
  // Now the copy holds the text from here that went into the merge. It is asked about as doubtful.
  await arrive('plan 2.md', mine)
  const asked = [{ copy: 'plan 2.md', doubtful: true }]
  await expect.poll(() => workspace.conflicts()).toMatchObject(asked)
})

test.each([
  ['iCloud Drive', 'plan 2.md', 'plan 3.md'],
  ['Dropbox', "plan (Ben's conflicted copy).md", "plan (Ana's conflicted copy).md"],
])('nobody is asked about a merge that a teammate in %s went on from', async (drive, his, mine) => {
  const first = await inDrive({ 'plan.md': PLAN }, { drive })
  const { root, read, isThere } = first
  const merged = `By Ben\n${PLAN}Dates by me\n`
  await first.save('plan.md', `${PLAN}Dates by me\n`)
  await first.arrive(his, `By Ben\n${PLAN}`, PLAN)
  await expect.poll(() => read('plan.md')).toBe(merged)
  await first.workspace.undo((await first.workspace.history.list())[0]!.id)
  const declined = [{ copy: his, declined: true }]
  await expect.poll(() => first.workspace.conflicts()).toMatchObject(declined)
  // He hadn't got the undo yet, so the drive puts aside what that left.
  const waiting = await inDriveAgain(first, { drive, mergeWaitMs: PATIENCE_MS })
  await waiting.arrive(mine, `${PLAN}Dates by me\n`)
  // The teammate's text is brought with `merged` as what it comes from. `standsAgain` needs that
  // link to tell that the undone merge lives on in it. The long wait keeps this Workspace from
  // settling the copies before both are there.
  await whenSeen(waiting.workspace, 'plan.md', () =>
    bring(root, 'plan.md', `${merged}People by Ben\n`, 0, merged),
  )
  const { workspace } = await inDriveAgain(waiting, { drive })
  const left = () => Promise.all([his, mine].map(isThere))
  // Both copies go without a question: his text and the one the undo left are already in what the
  // teammate wrote.
  await expect.poll(() => left()).toEqual([false, false])
  expect(await read('plan.md')).toBe(`${merged}People by Ben\n`)

  // Whoever wants the copy back keeps it.
  const removed = (await workspace.history.list()).find(({ label }) => label.endsWith(his))
  await workspace.undo(removed!.id)
  await wait(1000)
  await workspace.indexIdle()
  // Undoing the removal brings back his copy alone, and after a second it must still be there.
  expect(await left()).toEqual([true, false])
})

test('a merge that a teammate took back stays so, however late the undone file comes', async () => {
  const [mine, his] = [`${PLAN}Dates by me\n`, `By Ben\n${PLAN}`]
  const merged = `By Ben\n${PLAN}Dates by me\n`
  const copy = "plan (Ben's conflicted copy).md"
  const { workspace, root, arrive, read, isThere } = await inDrive(
    { 'plan.md': merged },
    { mergeWaitMs: 100 },
  )
  await say(root, his, PLAN)
  await say(root, mine, PLAN)
  // The record now tells of a merge made elsewhere: both texts come from PLAN, and the merged one
  // from both.
  await say(root, merged, mine, his)
  await arrive(copy, his)
  // Ten times the wait before a merge, so that a wrong removal or question would have shown by
  // then.
  await wait(1000)
  await workspace.indexIdle()
  expect([await isThere(copy), await workspace.conflicts()]).toEqual([true, []])
  // The word of the undo comes before the file it put back. In between, plan.md still has the
  // merged text, and the copy must not be taken for a leftover.
  await say(root, his, his)
  await bring(root, 'plan.md', mine, 0)
  await wait(1000)
  await workspace.indexIdle()
  expect([await isThere(copy), await read('plan.md')]).toEqual([true, mine])
  expect(await workspace.conflicts()).toEqual([])
})
