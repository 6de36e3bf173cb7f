/*
 * Plays out what happens to conflict copies, the second files a shared drive leaves when two
 * machines write one file at once. A test opens a workspace with `inDrive`, writes this machine's
 * side through the app with `save` or `workspace.writeFile`, or past it with `write`, and brings
 * in the other side with `arrive` or `bring`. A last text handed to these two is the one the
 * newcomer was written from, against which a missing line can count as deleted. A merged copy is
 * gone and its words are in the original, while a clash stays in `conflicts()` until picks or a
 * discard settle it. The order of the writes is often the very case under test, so it must not be
 * tidied.
 */
import { cp, rename, rm, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import {
  BENS,
  bring,
  DAY_MS,
  inDrive,
  inDriveAgain,
  NOTES,
  notes,
  PLAN,
  SHARED,
  say,
} from '../../../test/copies-in-drive'
import { PATIENCE_MS } from '../../../test/patience'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { whenSeen } from '../../../test/when-seen'
import { runResearch } from '../../records/run-research'
import { openWorkspace } from '../../workspaces'
import { computerName } from './computer-name'

test('what two people wrote at once is merged, also what one of them deleted', async () => {
  const { workspace, arrive, save, read, isThere } = await inDrive({ [NOTES]: notes('1', '2') })
  await save(NOTES, notes('1', '2', '3'))
  // His copy starts from the text between the two saves, so the merge has to find an earlier
  // version as the common base, not the latest one.
  await save(NOTES, notes('1', '2', '3', '4 mine'))
  // He has seen the third, so the first is one that he deleted.
  await arrive(BENS, notes('2 mended', '3', '5 his'), notes('1', '2', '3'))
  // Measured against 1, 2, 3, his side drops 1, mends 2 and adds 5, while this side adds 4. Where
  // both add at the same spot, his line comes first.
  expect(await read(NOTES)).toBe(notes('2 mended', '3', '5 his', '4 mine'))
  expect(await isThere(BENS)).toBe(false)
  // The newest entry of the history comes first. The label leaves out the first ten characters of
  // the path, which is the length of `studies/a/`.
  const [merge] = await workspace.history.list()
  expect(merge).toMatchObject({ owner: 'teammate', label: `Merge conflict copy ${BENS.slice(10)}` })
})

test('what an agent without hooks deletes stays so, as the open app saw it', async () => {
  const { workspace, root, arrive, save, read, write } = await inDrive({ [NOTES]: notes('1') })
  await save(NOTES, notes('1', '2'))
  // The deletion of 1 has to be noticed before the copy comes. No hook tells of it, so the app can
  // learn of it only by looking at the file in between.
  await whenSeen(workspace, NOTES, () => write(NOTES, notes('2 mended')))
  await arrive(BENS, notes('1', '2', '3 his'), notes('1', '2'))
  expect(await read(NOTES)).toBe(notes('2 mended', '3 his'))
  // What takes the place of a text that is put aside doesn't come from that, whatever comes first.
  await whenSeen(workspace, NOTES, () => bring(root, NOTES, notes('2 mended', '4 his'), 1))
  await arrive("studies/a/notes (Ana's conflicted copy).yaml", notes('2 mended', '3 his'))
  // `3 his` is missing from the text just brought in, yet that doesn't count as a deletion there,
  // so the second copy may add it again after `4 his`.
  expect(await read(NOTES)).toBe(notes('2 mended', '4 his', '3 his'))
})

test('an agent without hooks and a teammate change two lines of a plan, and nobody is asked', async () => {
  const plan = (aims: string, dates: string) => `# Plan\n\n${aims}\n\nMethod\n\n${dates}\n`
  const first = plan('Aims', 'Dates')
  const { workspace, arrive, read, write, isThere } = await inDrive({ 'plan.md': first })
  // Two looks put the agent's last text two steps away from `first`, which is what Ben wrote from.
  // A merge that went back one step would take `Aims by` for the base and find the aims changed on
  // both sides.
  for (const aims of ['Aims by', 'Aims by my agent'])
    await whenSeen(workspace, 'plan.md', () => write('plan.md', plan(aims, 'Dates')))
  const copy = "plan (Ben's conflicted copy).md"
  await arrive(copy, plan('Aims', 'Dates by Ben'), first)
  await expect.poll(() => isThere(copy)).toBe(false)
  // Against `first`, the aims differ only here and the dates only in the copy, so both changes fit
  // without a pick.
  expect(await read('plan.md')).toBe(plan('Aims by my agent', 'Dates by Ben'))
})

test('a paragraph that an agent without hooks deletes stays so when a teammate’s copy comes', async () => {
  const { workspace, arrive, read, write, isThere } = await inDrive({ 'plan.md': PLAN })
  await whenSeen(workspace, 'plan.md', () => write('plan.md', PLAN.replace('Method\n', '')))
  const copy = "plan (Ben's conflicted copy).md"
  // Since his text was written from `PLAN`, the `Method` in it is merely unchanged. Without that
  // base it could pass for a line that he added, and would come back.
  await arrive(copy, PLAN.replace('People', 'People by Ben'), PLAN)
  await expect.poll(() => isThere(copy)).toBe(false)
  expect(await read('plan.md')).toBe('Aims\nPeople by Ben\n')
})

test('what an agent without hooks deletes while a teammate’s copy waits stays so', async () => {
  // The long wait keeps the copy unmerged in this first workspace, so the agent's deletion falls
  // into the waiting time. The merge is then looked for after `inDriveAgain`.
  const waiting = await inDrive({ [NOTES]: notes('1', '2') }, { mergeWaitMs: PATIENCE_MS })
  const { workspace, arrive, read, write, isThere } = waiting
  await arrive(BENS, notes('1', '2', '3 his'), notes('1', '2'))
  await whenSeen(workspace, NOTES, () => write(NOTES, notes('2')))
  await inDriveAgain(waiting)
  await expect.poll(() => isThere(BENS)).toBe(false)
  // His base holds 1 and 2, so the 1 in his copy is old text that was deleted here meanwhile, and
  // just `3 his` is new.
  expect(await read(NOTES)).toBe(notes('2', '3 his'))
})

// The name of the OneDrive copy is asked of the machine that runs the test, as that drive puts the
// computer's name at the end. A fixed name would pass for a copy made elsewhere.
test.each([
  ['Dropbox', 0, "plan (Ana's conflicted copy).md"],
  ['Dropbox', 30, "plan (Ana's conflicted copy).md"],
  ['OneDrive', 0, `plan-${await computerName()}.md`],
])('nobody is shown a file without what %s put beside it %i ms ago', async (drive, ms, copy) => {
  // The wait is far longer than the delays of 0 and 30 ms, so a merge that comes in time can't be
  // owed to a wait that ran out.
  const options = { mergeWaitMs: 10_000, drive }
  const { workspace, save, read, write, root } = await inDrive({ 'plan.md': 'One\n' }, options)
  await save('plan.md', 'One\n\nMine\n')
  const shown: Promise<string>[] = []
  // Reading starts inside the listener, because that is when others who are told of the change
  // would read. A single read at the end would miss a text that stood unmerged for a moment.
  workspace.onChange((batch) => {
    if (batch.some(({ path }) => path === 'plan.md')) shown.push(read('plan.md'))
  })
  // The copy holds exactly what was saved here, which marks it as this machine's own text put
  // aside.
  await write(copy, 'One\n\nMine\n')
  await wait(ms)
  await whenSeen(workspace, 'plan.md', () => bring(root, 'plan.md', 'Zero\n\nOne\n', 1, 'One\n'))
  const texts = new Set(await Promise.all(shown))
  // From `One`, the teammate put `Zero` in front and this side put `Mine` behind. The text without
  // `Mine` is what was brought in, and no listener may have read that.
  expect(texts).toContain('Zero\n\nOne\n\nMine\n')
  expect(texts).not.toContain('Zero\n\nOne\n')
})

test('copies that wait for a pick leave a Mac in peace, however slow its looks are', async () => {
  const names = ['aims', 'log', 'plan']
  // A status takes one value. With `open` as the base, `mine` and `his` can't both stand, so every
  // one of the three copies needs a pick.
  const text = (status: string) => `---\nstatus: ${status}\n---\n\nAims\n\nPrices\n`
  const files = Object.fromEntries(names.map((name) => [`${name}.md`, text('open')]))
  // A wait of 1 ms is over before a slow look at the files can end, so the waits can't be what
  // spaces out the work on the three copies.
  const options = { mergeWaitMs: 1, drive: 'iCloud Drive' }
  const { workspace, root, save, write } = await inDrive(files, options)
  for (const name of names) await save(`${name}.md`, text('mine'))
  for (const name of names) {
    await bring(root, `${name}.md`, text('his'), 1)
    await write(`${name} 2.md`, text('mine'))
  }
  await expect.poll(() => workspace.conflicts()).toHaveLength(3)
})

test('a copy that comes before what took its place is kept until then', async () => {
  const options = { mergeWaitMs: 10_000 }
  const { save, arrive, read, root } = await inDrive({ 'plan.md': 'One\n' }, options)
  await save('plan.md', 'One\n\nMine\n')
  // At this point the original still holds the same text, so the copy looks like a plain
  // duplicate. Dropping it for good here would lose `Mine` once the next text takes the original's
  // place.
  await arrive("plan (Ana's conflicted copy).md", 'One\n\nMine\n')
  await bring(root, 'plan.md', 'Zero\n\nOne\n', 1, 'One\n')
  await expect.poll(() => read('plan.md')).toBe('Zero\n\nOne\n\nMine\n')
})

test('the Mac that made a copy merges it at once, the others give it time', async () => {
  const files = { 'list.md': 'One\n', 'log.md': 'One\n' }
  // With this wait, whatever is merged before `inDriveAgain` was merged without waiting for it.
  const waiting = await inDrive(files, { mergeWaitMs: PATIENCE_MS })
  const { arrive, save, read } = waiting
  await save('log.md', 'One\nTwo\n')
  await arrive('log.md', 'Zero\nOne\n', 'One\n')
  // This is the text that was saved here a moment ago, so the copy was made on this machine and no
  // other one has to be given time for it.
  await arrive('log [conflict].md', 'One\nTwo\n')
  expect(await read('log.md')).toBe('Zero\nOne\nTwo\n')
  await arrive("list (Ben's conflicted copy).md", 'One\nThree\n', 'One\n')
  // Nothing here ever wrote `Three`, so the copy comes from another machine, which gets the chance
  // to merge it first. If both did so at once, their results could clash in turn.
  expect(await read('list.md')).toBe('One\n')
  await inDriveAgain(waiting)
  await expect.poll(() => read('list.md')).toBe('One\nThree\n')
})

test('the codes that two gave one Note stay, and of a tag that takes one value somebody picks', async () => {
  // `replace` with a string changes the first match alone, so the tags go to the one Note and its
  // text moves to the line below.
  const tagged = (...tags: string[]) =>
    notes('1 a').replace('text', () => `tags: [ ${tags.join(', ')} ]\n    text`)
  const { workspace, arrive, save, read } = await inDrive({
    [NOTES]: tagged('code-x'),
    'codebook/codebook.yaml': `dimensions:
  - id: dim-sentiment
    name: Sentiment
    select: one
    values: [ { id: code-good, name: Good }, { id: code-bad, name: Bad } ]
`,
  })
  await save(NOTES, tagged('code-x', 'code-mine'))
  await arrive(BENS, tagged('code-x', 'code-his'), tagged('code-x'))
  // Either order is right for two codes added at one place. The steps below therefore build on the
  // text as read and don't assume one.
  expect(await read(NOTES)).toMatch(/code-x, code-(?:mine, code-his|his, code-mine) /)

  const before = await read(NOTES)
  const withTag = (tag: string) => before.replace('code-x', `code-x, ${tag}`)
  await save(NOTES, withTag('code-good'))
  // Both tags belong to the dimension with `select: one`, and both were added to `before`. Joining
  // them, as with the codes above, would give it two values, so this is a clash.
  await arrive(BENS, withTag('code-bad'), before)
  const [copy] = await workspace.conflicts()
  // The sides are shown by the names from the codebook, `Good` and `Bad`, not by the ids that
  // stand in the file.
  expect(copy!.conflicts).toMatchObject([{ ours: 'Good', theirs: 'Bad' }])
  await workspace.resolveConflict(BENS, { [copy!.conflicts[0]!.key]: 'theirs' })
  expect(await read(NOTES)).toBe(withTag('code-bad'))
})

test('a clash waits for the researcher, whose picks outlast a restart', async () => {
  const first = await inDrive({ [NOTES]: notes('1 old', '2 old') })
  const { root, dataRoot } = first
  await first.workspace.writeFile(NOTES, notes('1 mine', '2 mine'))
  // Notes 1 and 2 were changed on both sides and each needs a pick. The third is new on his side
  // alone, so it goes in without a question.
  await first.arrive(BENS, notes('1 his', '2 his', '3 his'))
  const [copy] = await first.workspace.conflicts()
  // `from` is taken from the copy's name, and no option named a drive, so Dropbox is what
  // `inDrive` assumes by default.
  expect(copy).toMatchObject({ copy: BENS, original: NOTES, drive: 'Dropbox', from: 'Ben' })
  const [one, two] = copy!.conflicts
  // One pick of two settles nothing yet: the copy is given back with `null` for the open one, and
  // the file isn't merged until both are there.
  const left = await first.workspace.resolveConflict(BENS, { [one!.key]: 'theirs' })
  expect(left?.conflicts.map(({ resolution }) => resolution)).toEqual(['theirs', null])
  await first.workspace.close()

  // The same `dataRoot` is handed over, as the pick made before the restart has to be found again
  // by a new workspace.
  const workspace = await openWorkspace(root, { ...SHARED, dataRoot })
  onTestFinished(() => workspace.close())
  await workspace.indexIdle()
  expect(await workspace.conflicts()).toEqual([left])
  // `null` tells that no question is left. The copy is merged and gone by then, which is why
  // asking once more rejects.
  expect(await workspace.resolveConflict(BENS, { [two!.key]: 'ours' })).toBeNull()
  expect(await first.read(NOTES)).toBe(notes('1 his', '2 mine', '3 his'))
  await expect(workspace.resolveConflict(BENS, {})).rejects.toThrow(`No conflict copy ${BENS}: it`)
})

test('200 changes after a copy was merged, what was written here is no text that a teammate deleted', async () => {
  const [aims, mine, his] = ['We ask for the aims.', 'Nobody likes to wait.', 'They leave early.']
  const lines = (...texts: string[]) => texts.map((text) => `${text}\n`).join('\n')
  const { workspace, root, arrive, save, read } = await inDrive({ 'plan.md': lines(aims) })
  await save('plan.md', lines(aims, mine))
  await arrive("plan (Ben's conflicted copy).md", lines(his, aims))
  expect(await read('plan.md')).toBe(lines(his, aims, mine))
  // These writes put 200 newer changes in front of those to the plan, so what is known of its
  // earlier texts must not depend on a short list of the latest changes.
  for (let n = 0; n < 200; n++) await workspace.writeFile('diary.md', `Day ${n}\n`)
  // He hasn't got what was written here yet.
  await whenSeen(workspace, 'plan.md', () =>
    bring(root, 'plan.md', lines(his, aims, 'How long do they wait?'), 1),
  )
  // This copy still has the sentence that the text just brought in lacks. The sentence was absent
  // there because it hadn't arrived, so it has to return.
  await arrive("plan (Ana's conflicted copy).md", lines(his, aims, mine))
  await expect.poll(() => read('plan.md')).toContain(mine)
})

test('where nothing is merged unasked, picks still settle a copy', async () => {
  const files = { [NOTES]: notes('1 old'), 'a.txt': 'One\n' }
  const { workspace, arrive, read, save } = await inDrive(files, { merge: false })
  // Adding `Two` would need no pick, so this file shows that merging is really off.
  await arrive('a [conflict].txt', 'One\nTwo\n')
  await save(NOTES, notes('1 mine'))
  await arrive(BENS, notes('1 his'))
  const [copy, ...others] = await workspace.conflicts()
  // The copy of `a.txt` stays unmerged but isn't listed either, since it holds nothing to pick.
  expect([others, await read('a.txt')]).toEqual([[], 'One\n'])
  const picks = { [copy!.conflicts[0]!.key]: 'theirs' as const }
  expect(await workspace.resolveConflict(BENS, picks)).toBeNull()
  expect(await read(NOTES)).toBe(notes('1 his'))
})

test('Notes that two people begin in one Session at once are merged', async () => {
  const { save, arrive, read } = await inDrive({ [NOTES]: notes('1') }, { drive: 'iCloud Drive' })
  await save(NOTES, notes('1', '2 mine', '3 mine', '4 mine'))
  // The two sides share Note 1 and nothing else. Checking the first or last additions of both
  // would show a side that was taken whole in place of the other.
  await arrive('studies/a/notes 2.yaml', notes('1', '5 his', '6 his', '7 his'))
  for (const text of ['2 mine', '4 mine', '5 his', '7 his'])
    expect(await read(NOTES)).toContain(text)
})

test('two interviews that two people import under one name stay apart', async () => {
  const folder = 'studies/a/sessions/kim'
  // Id and name are the same for both interviews. The time of the import is the one thing that
  // tells them apart.
  const session = (time: string) => `id: S07\nname: Kim\nimported: 2026-05-01T10:${time}:00.000Z\n`
  const files = ['notes.yaml', 'session.yaml']
  const his = [notes('1 his'), session('20')]
  const hers = [notes('2 hers'), session('40')]
  const { workspace, root, save, write, read } = await inDrive({}, { drive: 'iCloud Drive' })
  for (const [n, file] of files.entries()) await save(`${folder}/${file}`, his[n]!)
  // The drive brings one file after the other, the Notes first.
  for (const [n, file] of files.entries()) {
    await say(root, hers[n]!)
    // His file is put aside before hers takes its place, so his words are on the disk throughout.
    await write(`${folder}/${file.replace('.', ' 2.')}`, his[n]!)
    await write(`${folder}/${file}`, hers[n]!)
    // The pause lets the app look at the Notes while the session files still say nothing of a
    // second interview. A merge made then would mix two people's Notes.
    await wait(300)
  }
  const asked = ['notes 2.yaml', 'session 2.yaml'].map((name) => ({ copy: `${folder}/${name}` }))
  await expect.poll(() => workspace.conflicts()).toMatchObject(asked)
  // The originals hold hers to the letter, so not even Notes with different ids were joined.
  expect(await Promise.all(files.map((file) => read(`${folder}/${file}`)))).toEqual(hers)
})

test('minutes of typing never pass for what a teammate deleted', async () => {
  const { save, arrive, read } = await inDrive({ 'diary.md': 'Morning\n' })
  let text = 'Morning\n'
  // The 25 saves leave many versions that could be taken for the base. With a late one, all the
  // lines that Ben's copy lacks would look deleted by him.
  for (let n = 1; n <= 25; n++) {
    text += `Line ${n}\n\n`
    await save('diary.md', text)
  }
  await arrive("diary (Ben's conflicted copy).md", 'By Ben\nMorning\n')
  expect(await read('diary.md')).toBe(`By Ben\n${text}`)
})

// In every row the copy lacks `2 mine`, and what differs is when each side was written. In the
// first, ours is two days old and the copy one day, so a later date alone must not turn a missing
// Note into a deleted one.
test.each([
  // What this Mac saw first, and the teammate's copy, each with the day it was written.
  ['was finished before this Mac knew the file', notes('1', '2 mine'), -2, notes('1', '4 his'), -1],
  ['began before an agent wrote', notes('1', '2 mine'), 0, notes('1', '4 his'), 0],
  ['was begun apart from ours', notes('2 mine'), -1, notes('4 his'), 0],
  ['comes from a clock that is ahead', notes('1', '2 mine'), 0, notes('1', '4 his'), 1],
])('a copy that %s deletes nothing', async (_when, seen, written, copy, finished) => {
  // Negative days lie in the past, and `day(1)` is tomorrow, as from a clock that is ahead.
  const day = (n: number) => new Date(Date.now() + n * DAY_MS)
  const { save, root, read } = await inDrive({ [NOTES]: seen }, { written: day(written) })
  // The heading of the added Note is cut off so that the file keeps a single `notes:` list.
  await save(NOTES, seen + notes('3 mine').replace('notes:\n', ''))
  // The copy gets its text and its date elsewhere and is then renamed into place. A rename keeps
  // the date, and the app can't come upon a half-written file or one dated now.
  const file = join(await temporaryFolder(), 'copy')
  await writeFile(file, copy)
  await utimes(file, day(finished), day(finished))
  await rename(file, join(root, BENS))
  await expect.poll(() => read(NOTES)).toContain('4 his')
  for (const text of ['2 mine', '3 mine']) expect(await read(NOTES)).toContain(text)
})

test.each([
  ['mended', ['1', '2 mended'], ['1', '2 mended', '3 hers']],
  ['deleted', ['1'], ['1', '3 hers']],
])('a Note %s here while a teammate adds one asks nobody', async (_what, mine, merged) => {
  const { workspace, save, arrive, read } = await inDrive({})
  // The middle save, 1 and 2, is the text that hers was written from. Without it in the history
  // there would be no common base for the merge.
  for (const texts of [['1'], ['1', '2'], mine]) await save(NOTES, notes(...texts))
  // The drive takes hers, and keeps what was written here as a copy.
  await arrive(NOTES, notes('1', '2', '3 hers'), notes('1', '2'))
  await arrive(BENS, notes(...mine))
  expect(await workspace.conflicts()).toEqual([])
  // In the second row, 2 was dropped here and `3 hers` added there, both from 1 and 2, which
  // leaves 1 and `3 hers`.
  expect(await read(NOTES)).toBe(notes(...merged))
})

test('what came back after an undo never passes for what a teammate deleted', async () => {
  const { save, arrive, read } = await inDrive({ 'plan.md': 'Aims\n' })
  // `Who` comes, goes and comes back. If the first of these texts were taken for Ben's base, `Who`
  // would count as deleted by him, although he wrote from one that had just `Aims`.
  for (const text of ['Aims\nWho\nWhen\n', 'Aims\n', 'Aims\nWho\n', 'Aims\nWho\nWhere\n'])
    await save('plan.md', text)
  await arrive("plan (Ben's conflicted copy).md", 'By Ben\nAims\n')
  expect(await read('plan.md')).toBe('By Ben\nAims\nWho\nWhere\n')
})

test('a copy of a copy goes where that one went', async () => {
  const { workspace, arrive } = await inDrive({ [NOTES]: notes('1 old') })
  await workspace.writeFile(NOTES, notes('1 mine'))
  await arrive(BENS, notes('1 his'))
  // The name carries two endings. Taking off the last one leads to Ben's copy, not to the Notes.
  const CARAS = BENS.replace('.yaml', " (Cara's conflicted copy).yaml")
  await arrive(CARAS, notes('1 hers'))
  const originals = async () => (await workspace.conflicts()).map(({ original }) => original)
  expect(await originals()).toEqual([BENS, NOTES])
  await workspace.discardConflictCopy(BENS)
  // With Ben's copy gone, Cara's has lost its original and is handed on to the Notes that his
  // belonged to. Otherwise her text would be left with nothing to merge into.
  await expect.poll(() => originals()).toEqual([NOTES])
})

test.each([
  ['Dropbox', " (Ben's conflicted copy 2026-05-01)"],
  ['Google Drive', ' (1)'],
  ['iCloud Drive', ' 2'],
  ['OneDrive', '-Bens-MacBook'],
  ['OneDrive', '-ANNA-PC'],
])('a record stands once while a copy of it waits in %s', async (drive, ending) => {
  // The id stays while the headline changes, so a copy is a second file with the same id in the
  // same folder.
  const finding = (headline: string) =>
    `---\nid: f-k3v9x2m4qa\nsource: manual\n---\n\n# ${headline}\n`
  const FINDING = 'studies/a/synthesis/findings/f-k3v9x2m4qa.md'
  const files = {
    'studies/a/study.yaml': 'id: study-k3v9x2m4qa\nname: A\n',
    [FINDING]: finding('Old'),
  }
  const { workspace, arrive } = await inDrive(files, { drive })
  await workspace.writeFile(FINDING, finding('Mine'))
  await arrive(FINDING.replace('.md', `${ending}.md`), finding('His'))
  expect(await workspace.conflicts()).toHaveLength(1)
  const { findings } = await runResearch(workspace, 'readSynthesis', 'study-k3v9x2m4qa')
  // The copy's headline is `His`. It must not show as a second finding while the pick is open.
  expect(findings.map(({ headline }) => headline)).toEqual(['Mine'])
  // An agent that is told of an id used twice gives one of them another.
  const { issues } = await workspace.validate()
  expect(issues.filter(({ severity }) => severity === 'error')).toEqual([])
})

test('files that only look like copies, or aren’t UTF-8, stay as they are', async () => {
  // In Latin-1 the `ö` is a single byte, which isn't valid UTF-8 before an `n`. Decoding and
  // saving such a file would destroy the letter.
  const latin = Uint8Array.from(Buffer.from('id,text\n1,schön\n', 'latin1'))
  const { workspace, arrive, isThere } = await inDrive(
    {
      'plan.md': 'Aims\nMethod\nPeople\n',
      'Interview.md': 'How are you?\n',
      'Guide.md': 'Hello\n',
      'Guide 2.md': 'Hello\nHow much?\n',
      'Guide (conflict).md': 'Who argues?\n',
      'data.csv': latin,
    },
    { drive: 'iCloud Drive' },
  )
  // This one is written in the app, so it is a file of the researcher's own, however much its name
  // and its lines resemble the plan.
  await workspace.writeFile('plan 2.md', 'Aims\nMethod\nOther people\n')
  await arrive('Interview 2.md', 'Tell me about today\n')
  // The same text as the original isn't enough to take a file away, as somebody may have made a
  // duplicate on purpose.
  await arrive('Interview 3.md', 'How are you?\n')
  await arrive('data 2.csv', latin)
  // The counterexample: it arrives from outside and adds `Dates` to the plan's text, so it is
  // merged while the others stay.
  await arrive('plan 3.md', 'Aims\nMethod\nPeople\nDates\n')
  const there = [
    'plan 2.md',
    'Interview 2.md',
    'Interview 3.md',
    'Guide 2.md',
    'Guide (conflict).md',
    'data 2.csv',
  ]
  expect(await Promise.all(there.map(isThere))).not.toContain(false)
  expect(await isThere('plan 3.md')).toBe(false)
  expect(await workspace.conflicts()).toEqual([])
})

test.each([
  ['iCloud Drive', 'guide 2.md'],
  ['Google Drive', 'guide (1).md'],
  ['OneDrive', 'guide-mac.md'],
])('second files of a teammate’s own stay theirs in %s', async (drive, second) => {
  // Both texts grow from `PLAN`, one at its end and one at its start, so by their lines alone they
  // would merge without a clash.
  const [shops, prices] = [`${PLAN}Shops\n`, `Prices\n${PLAN}`]
  const hers = await inDrive({}, { drive })
  for (const text of [PLAN, shops]) await hers.save('guide.md', text)
  // She went on in a duplicate.
  for (const text of [PLAN, prices]) await hers.save(second, text)
  await hers.workspace.close()

  const his = await inDrive({}, { drive, mergeWaitMs: 50 })
  // The record of where her texts came from has to be there before the files are, as it shows that
  // the second file went its own way.
  await cp(join(hers.root, '.quillmoor/origins'), join(his.root, '.quillmoor/origins'), {
    recursive: true,
  })
  await his.arrive(second, prices)
  await his.arrive('guide.md', shops)
  // Of these, an older app said only that each was new.
  const old = second.replace('guide', 'old')
  // The added `Old` makes these texts differ from those she wrote, so the record copied above says
  // nothing of them.
  for (const text of [`${shops}Old\n`, `${prices}Old\n`]) await say(his.root, text)
  await his.arrive('old.md', `${shops}Old\n`)
  await his.arrive(old, `${prices}Old\n`)
  // Without such a record the app can't tell a copy from a second file. It asks, marks the
  // question as doubtful, and leaves all the files alone.
  const asked = [{ copy: old, doubtful: true }]
  await expect.poll(() => his.workspace.conflicts()).toMatchObject(asked)
  expect(await Promise.all(['guide.md', second, old].map(his.read))).toEqual([
    shops,
    prices,
    `${prices}Old\n`,
  ])
})

test('a second file that is back after an undo stays one', async () => {
  // Only the date is faked. Timers stay real, so the waits below and those of the app still run
  // out.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  const files = { 'guide.md': PLAN, 'guide 2.md': `${PLAN}Prices\n` }
  const { workspace, read, isThere } = await inDrive(files, { drive: 'iCloud Drive' })
  await whenSeen(workspace, 'guide 2.md', () => workspace.remove('guide 2.md'))
  // A minute lies between the removal and the return, so the file that comes back isn't close in
  // time to its own deletion.
  vi.setSystemTime(Date.now() + 60_000)
  await workspace.undo((await workspace.history.list())[0]!.id)
  // This gives a wrong merge the time to happen. Checked at once, the file would be there in
  // either case.
  await wait(500)
  await workspace.indexIdle()
  expect([await read('guide.md'), await isThere('guide 2.md')]).toEqual([PLAN, true])
  expect(await workspace.conflicts()).toEqual([])
})

test('a copy is one whatever comes first, and however long its Mac was offline', async () => {
  const drive = 'iCloud Drive'
  const waiting = await inDrive({ 'plan.md': PLAN }, { drive, mergeWaitMs: PATIENCE_MS })
  const { workspace, save, arrive, read, isThere, root } = waiting
  // The drive puts aside what was written here, while the file still holds the same.
  await save('plan.md', `${PLAN}Dates by me\n`)
  await arrive('plan 2.md', `${PLAN}Dates by me\n`)
  await whenSeen(workspace, 'plan.md', () => bring(root, 'plan.md', `By Ben\n${PLAN}`, 17))
  // Of the same name, and before the file that it belongs to.
  await arrive('guide 2.md', PLAN)
  await arrive('guide.md', `By Ben\n${PLAN}`)

  // The drive is named again, since a name like `plan 2.md` counts as a copy's under the rules of
  // this drive and not under those of the default one.
  await inDriveAgain(waiting, { drive })
  const copies = () => Promise.all(['plan 2.md', 'guide 2.md'].map(isThere))
  await expect.poll(copies).toEqual([false, false])
  expect(await read('plan.md')).toBe(`By Ben\n${PLAN}Dates by me\n`)
  // The copy held just `PLAN`, all of which is in the file already, so it goes without leaving a
  // trace.
  expect(await read('guide.md')).toBe(`By Ben\n${PLAN}`)
})

test('a duplicate that somebody made before they changed a plan stays', async () => {
  const options = { drive: 'iCloud Drive', mergeWaitMs: 50 }
  const { save, arrive, isThere, workspace } = await inDrive({ 'plan.md': PLAN }, options)
  await arrive('plan 2.md', PLAN)
  // From now on the duplicate looks like an older version of the plan, which a merge would remove
  // without adding a word.
  await save('plan.md', `${PLAN}Dates\n`)
  // The wait is four times `mergeWaitMs`, so the copy's time is surely over when the test looks.
  await wait(200)
  await workspace.indexIdle()
  expect(await isThere('plan 2.md')).toBe(true)
  expect(await workspace.conflicts()).toEqual([])
})

test('nobody takes away a duplicate that somebody went on with without asking them', async () => {
  // They go on while the drive may still bring what would make it a copy.
  const drive = 'iCloud Drive'
  const waiting = await inDrive({ 'plan.md': PLAN }, { drive, mergeWaitMs: PATIENCE_MS })
  await waiting.arrive('plan 2.md', PLAN)
  // The added line makes the duplicate differ from the plan while the first workspace is still
  // waiting. Merging it later would move `Dates` into a file that nobody wrote it in.
  await waiting.save('plan 2.md', `${PLAN}Dates\n`)
  const { read, workspace } = await inDriveAgain(waiting, { drive })
  const asked = [{ copy: 'plan 2.md', doubtful: true }]
  await expect.poll(() => workspace.conflicts()).toMatchObject(asked)
  expect(await read('plan.md')).toBe(PLAN)
})

test('a copy can be deleted, which is one undo away', async () => {
  const { workspace, arrive, read, isThere } = await inDrive({ 'a.r': 'Aims\nold\n' })
  await workspace.writeFile('a.r', 'Aims\nmine\n')
  let told = 0
  workspace.onConflicts(() => told++)
  // Both sides changed the same line from `old`, so the copy is listed and the listeners are told.
  // How often they are told is left open.
  await arrive('a (conflict).r', 'Aims\nhis\n')
  expect(told).toBeGreaterThan(0)
  expect(await workspace.conflicts()).toMatchObject([{ conflicts: [{ ours: 'mine' }] }])
  await workspace.discardConflictCopy('a (conflict).r')
  expect(await workspace.conflicts()).toEqual([])
  const [entry] = await workspace.history.list()
  expect(entry?.label).toBe('Delete conflict copy a (conflict).r')
  await workspace.undo(entry!.id)
  // The undo brings back the copy alone. The original keeps `mine`, as deleting a copy never
  // touched it.
  expect([await read('a.r'), await isThere('a (conflict).r')]).toEqual(['Aims\nmine\n', true])
})

test.each(['ours', 'theirs'] as const)('of two large tables, %s stays as picked', async (side) => {
  const DATA = 'studies/a/surveys/b/data.csv'
  // A row such as `R0001,Ben` takes ten characters with its line end, so a table is some six
  // million long. Both names have three letters, so the tables can't be told apart by their size.
  const table = (name: string) => `respondent,name\n${`R0001,${name}\n`.repeat(600_000)}`
  const tables = { ours: table('Ben'), theirs: table('Ana') }
  const options = { drive: 'iCloud Drive' }
  const { workspace, arrive, read, isThere } = await inDrive({ [DATA]: tables.theirs }, options)
  const copy = DATA.replace('.', ' 2.')
  await arrive(copy, tables.theirs)
  // While copy and original are the same there is nothing to pick. The question comes up once the
  // original changes.
  expect(await workspace.conflicts()).toEqual([])
  await arrive(DATA, tables.ours)
  const [found] = await workspace.conflicts()
  // For tables of this size there is one pick between the two files, not one for each row.
  expect(found).toMatchObject({ copy, conflicts: [{ label: 'The whole file' }] })
  await workspace.resolveConflict(copy, { [found!.conflicts[0]!.key]: side })
  // The texts are compared first and just the result is expected, so a failure doesn't print
  // millions of characters.
  expect([await isThere(copy), (await read(DATA)) === tables[side]]).toEqual([false, true])
  // One undo has to restore both files, since the pick changed the original and removed the copy
  // in a single entry of the history.
  await workspace.undo((await workspace.history.list())[0]!.id)
  expect([(await read(copy)) === tables.theirs, (await read(DATA)) === tables.ours]).toEqual([
    true,
    true,
  ])
})

test('a copy that somebody else deleted first can be deleted', async () => {
  const { workspace, arrive, root } = await inDrive({ 'a.r': 'Aims\nold\n' })
  await workspace.writeFile('a.r', 'Aims\nmine\n')
  await arrive('a (conflict).r', 'Aims\nhis\n')
  expect(await workspace.conflicts()).toHaveLength(1)
  // The file goes past the app, which still lists it. Discarding must then succeed and clear the
  // question, not fail on a file that is gone.
  await rm(join(root, 'a (conflict).r'))
  await workspace.discardConflictCopy('a (conflict).r')
  expect(await workspace.conflicts()).toEqual([])
})

test('what was written in a Study while a teammate renamed it goes along', async () => {
  const kim = (study: string) => `studies/${study}/sessions/kim/notes.yaml`
  const lee = (study: string) => `studies/${study}/sessions/lee/session.yaml`
  // The id is the same under both folders, which is how `studies/b` is known as the new place of
  // `studies/a`.
  const study = (name: string) => `id: study-a000000000\nname: ${name}\n`
  const { workspace, arrive, save, read, isThere, root } = await inDrive(
    { 'studies/a/study.yaml': study('Calls'), [kim('a')]: notes('1', '2') },
    { mergeWaitMs: 300 },
  )
  await save(kim('a'), notes('1', '2', '3 mine'))
  await save(lee('a'), 'id: S02\nname: Lee\n')
  // Her Notes come before the `study.yaml` beside them, so for a while nothing tells what folder
  // `b` is.
  await arrive(kim('b'), notes('2', '4 hers'))
  await arrive('studies/b/study.yaml', study('Price calls'))
  // The drive takes away what she moved, but what was written here under the old name is unknown
  // to it and stays behind.
  await rm(join(root, 'studies/a/study.yaml'))
  await expect.poll(() => isThere('studies/a')).toBe(false)
  expect(await read(lee('b'))).toContain('Lee')
  expect(await read(kim('b'))).toContain('3 mine')
  expect(await read(kim('b'))).toContain('4 hers')
  // Note 2 stands in both files. Joining them as plain text would give it twice.
  expect((await read(kim('b'))).match(/id: note-2/g)).toHaveLength(1)

  // Whoever takes it back wants it there.
  const moved = (await workspace.history.list()).find(({ label }) => label.startsWith('Move lee'))
  await workspace.undo(moved!.id)
  // This is more than three times `mergeWaitMs`, long enough for the session to be moved once more
  // if the undo weren't respected.
  await wait(1000)
  expect(await isThere(lee('a'))).toBe(true)
})

test('what was deleted before its Study was renamed doesn’t come back with a copy', async () => {
  const kim = (study: string, name = 'notes') => `studies/${study}/sessions/kim/${name}.yaml`
  const { workspace, arrive, save, read } = await inDrive({ [kim('a')]: notes('1', '2') })
  // Note 1 is deleted under the old path, and the copy comes under the new one. The versions from
  // before the rename have to be found for it, or 1 would look like his addition.
  await save(kim('a'), notes('2'))
  await workspace.rename('studies/a', 'studies/b')
  await arrive(
    kim('b', "notes (Ben's conflicted copy 2026-05-01)"),
    notes('1', '2', '3 his'),
    notes('1', '2'),
  )
  await expect.poll(() => read(kim('b'))).toBe(notes('2', '3 his'))
})

test.each([
  ['iCloud Drive', 'plan 2.md'],
  ['Dropbox', "plan (Ben's conflicted copy).md"],
])('a copy is merged also when it comes long before its file in %s', async (drive, copy) => {
  const { workspace, arrive, read } = await inDrive({}, { drive, mergeWaitMs: 50 })
  await arrive(copy, `${PLAN}Dates\n`)
  // The wait of 50 ms runs out several times over while there is no original. The copy must not be
  // given up for that, or `Dates` would stay out when the file comes.
  await wait(300)
  await workspace.indexIdle()
  await arrive('plan.md', `By Ben\n${PLAN}`)
  await expect.poll(() => read('plan.md')).toContain('Dates')
})
