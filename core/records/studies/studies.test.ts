/*
 * Runs the `research` commands against a temporary workspace and checks both what they return and
 * what then stands on disk. Most tests follow one path: make or lay out folders under `studies/`,
 * run a command through `run`, then read the files back. Each test gets a workspace of its own, so
 * folder names and numbers such as `-2` start afresh. The failure tests spy on a workspace method
 * to make a write fail partway and look at which folders remain.
 */
import { existsSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryWorkspace } from '../../../test/temporary-workspace'
import type { Workspace } from '../../kernel/model/workspace'
import { DiskFullError } from '../../system/atomic-file'
import type { Study } from '../model/records'
import { STUDY_FOLDERS } from '../model/study-folders'
import { runResearch } from '../run-research'

/**
 * Every result is typed as one Study, though `listStudies` gives a list and `readSession` a
 * session, so the compiler won't catch a wrong field on those.
 */
const run = (workspace: Workspace, command: string, ...args: unknown[]) =>
  workspace.run('research', command, ...args) as Promise<Study>

test('a new Study has its folders, a plan and a file that people can read', async () => {
  const { workspace, root, read } = await temporaryWorkspace()
  const study = await run(workspace, 'createStudy', '  Onboarding admins ')
  expect(study).toMatchObject({ name: 'Onboarding admins', path: 'studies/onboarding-admins' })
  for (const folder of STUDY_FOLDERS) expect(existsSync(join(root, study.path, folder))).toBe(true)
  expect(await read(`${study.path}/plan/plan.md`)).toMatch(/^# Onboarding admins: plan\n\n/)
  expect(await read(`${study.path}/study.yaml`)).toBe(
    `id: ${study.id}\nname: Onboarding admins\narchived: false\ncreated: ${study.created}\n`,
  )
  // Two Studies may share a name, but not a folder: both names give the slug `onboarding-admins`,
  // so the second gets `-2`.
  const again = await run(workspace, 'createStudy', 'onboarding admins')
  expect(again.path).toBe('studies/onboarding-admins-2')
  expect(await run(workspace, 'listStudies')).toHaveLength(2)
})

test('a Study that the disk has no room for leaves no folders', async () => {
  const { workspace } = await temporaryWorkspace()
  // Only `createFile` fails, so the folders are made first and the command has to take them away
  // again.
  vi.spyOn(workspace, 'createFile').mockRejectedValue(new DiskFullError(null))
  await expect(run(workspace, 'createStudy', 'Onboarding')).rejects.toThrow('Free up space')
  expect(await workspace.list('studies')).toEqual([])
})

test('a Study whose file can’t be changed keeps its folder, too', async () => {
  const { workspace } = await temporaryWorkspace()
  const { path } = await run(workspace, 'createStudy', 'Onboarding')
  // Set after `createStudy`, which needs the real `writeFile`. A rename writes the file before it
  // moves the folder, so this error must come before any move.
  vi.spyOn(workspace, 'writeFile').mockRejectedValue(new Error('Locked'))
  await expect(run(workspace, 'renameStudy', path, 'First use')).rejects.toThrow('Locked')
  expect((await workspace.list('studies')).map(({ path }) => path)).toEqual([path])
})

// The first name is empty after trimming; the second survives trimming but leaves an empty slug,
// which has its own message.
test.each([
  ['', 'A Study needs a name'],
  ['!?', 'The name needs at least one letter or number'],
])('"%s" is refused as a name', async (name, message) => {
  const { workspace } = await temporaryWorkspace()
  await expect(run(workspace, 'createStudy', name)).rejects.toThrow(message)
})

test('a name in any script is fine; its folder is a plain one', async () => {
  const { workspace } = await temporaryWorkspace()
  const paths = []
  for (const name of ['Опрос клиентов', '新規調査', '調査 2'])
    paths.push((await run(workspace, 'createStudy', name)).path)
  // Names without a plain letter or digit share the slug `study`, so the second is numbered. `調査
  // 2` keeps its digit and gets the folder `2`.
  expect(paths).toEqual(['studies/study', 'studies/study-2', 'studies/2'])
  // The new name's slug is `study` again, and `study-2` already counts as a folder for such a
  // name, so it stays put instead of taking another number.
  const renamed = await run(workspace, 'renameStudy', 'studies/study-2', '調査')
  expect(renamed).toMatchObject({ name: '調査', path: 'studies/study-2' })
})

test('a folder made by hand is a Study; writing its file keeps what people added', async () => {
  const { workspace, root, read, write } = await temporaryWorkspace({
    files: { 'studies/old/study.yaml': '# ours\nowner: Design team\nname: Old\narchived: "yes"\n' },
  })
  // No `study.yaml` here: the name is made from the folder's name.
  await mkdir(join(root, 'studies/pilot_interviews'))
  // `archived: "yes"` is text, not `true`, so the Study counts as not archived. Listing gives no
  // ids: they stay empty until a command writes the file.
  expect(await run(workspace, 'listStudies')).toEqual([
    { id: '', name: 'Old', path: 'studies/old', archived: false },
    { id: '', name: 'Pilot interviews', path: 'studies/pilot_interviews', archived: false },
  ])
  // Called by folder, as there is no id yet. Known keys change in place, the new `id` goes last,
  // and `owner` and the comment stay.
  const { id } = await run(workspace, 'archiveStudy', 'studies/old')
  expect(await read('studies/old/study.yaml')).toBe(
    `# ours\nowner: Design team\nname: Old\narchived: true\nid: ${id}\n`,
  )
  await write('studies/old/study.yaml', 'id: study-k3v9x2m4qa\nname: [broken\n')
  // A broken file still leaves the Study findable by its folder, but it can't be edited without
  // losing text, so the rename stops before writing or moving.
  await expect(run(workspace, 'renameStudy', 'studies/old', 'New')).rejects.toThrow(
    "studies/old/study.yaml doesn't parse. Fix it first (quillmoor validate).",
  )
  expect(existsSync(join(root, 'studies/old'))).toBe(true)
})

test('of two folders with one id the first made keeps it, and the other opens as itself', async () => {
  // `day` decides which folder is the original: `b`, made on the 1st, keeps the id although `a`
  // comes first by folder.
  const study = (name: string, day: string) =>
    `id: study-aaaaaaaaaa\nname: ${name}\ncreated: 2026-05-0${day}\n`
  const { workspace, read } = await temporaryWorkspace({
    files: {
      'studies/a/study.yaml': study('Copied', '2'),
      'studies/b/study.yaml': study('Calls', '1'),
    },
  })
  const copy = { id: '', copyOf: 'Calls', path: 'studies/a' }
  // Sorted by name, so `Calls` comes before `Copied`. The copy shows an empty id, which leaves the
  // shared id pointing at one Study.
  expect(await run(workspace, 'listStudies')).toMatchObject([{ id: 'study-aaaaaaaaaa' }, copy])
  expect(await run(workspace, 'studyOverview', 'study-aaaaaaaaaa')).toMatchObject({ name: 'Calls' })
  expect(await run(workspace, 'studyOverview', 'studies/a')).toMatchObject(copy)

  // The first write to a copy gives it an id of its own, even though its file already holds one.
  const renamed = await run(workspace, 'renameStudy', 'studies/a', 'Chats')
  // The lookahead refuses the shared id, which would also match a plain `study-` pattern.
  expect(renamed.id).toMatch(/^study-(?!aaaaaaaaaa)/)
  expect(await read('studies/chats/study.yaml')).toContain(renamed.id)
  expect((await run(workspace, 'studyOverview', renamed.id)).copyOf).toBeUndefined()
})

test('of a Study that two people renamed at once, the team has the same one, whose folder came first', async () => {
  const study = (name: string) => `id: study-aaaaaaaaaa\nname: ${name}\ncreated: 2026-05-01\n`
  const { workspace, write } = await temporaryWorkspace()
  // All three have the same id and creation date, so only the folder can decide. `Prices` is
  // written first to show that the order of writing doesn't count.
  for (const name of ['Prices', 'Calls', 'Calls copy'])
    for (const [file, text] of [
      ['study.yaml', study(name.replace(' copy', ''))],
      ['sessions/kim/session.yaml', 'id: S01\n'],
    ])
      await write(`studies/${name.toLowerCase()}/${file}`, text!)
  expect((await run(workspace, 'studyOverview', 'study-aaaaaaaaaa')).path).toBe('studies/calls')
  // `S01` is in all three folders too, and must be read from the Study that keeps the id.
  const session = await runResearch(workspace, 'readSession', 'S01')
  expect(session.folder).toBe('studies/calls/sessions/kim')
})

test('names with accents are the same however they were typed', async () => {
  // Both show as `café`: the first has one character for the é, the second an e followed by a
  // combining accent. As plain strings they differ.
  const [typed, there] = ['caf\u00e9', 'cafe\u0301']
  const session = `studies/${there}/sessions/${there}`
  const { workspace, read } = await temporaryWorkspace({
    files: {
      [`studies/${there}/study.yaml`]: 'name: A\n',
      [`${session}/session.yaml`]: `id: S01\nattributes:\n  ${there}: 1\n`,
      'codebook/codebook.yaml': `codes:\n  - { id: code-a, name: ${there} }\n`,
    },
  })
  const ref = `studies/${typed}/sessions/${typed}`
  expect(await run(workspace, 'readSession', ref)).toMatchObject({ folder: session })
  // The attribute is typed in the other form, so a plain key comparison would add a second `café`
  // beside the first.
  await run(workspace, 'setSessionAttributes', ref, { [typed]: '1', role: 'admin' })
  expect(await read(`${session}/session.yaml`)).toContain(`\n  ${there}: 1\n  role: admin\n`)
  // Upper case as well, so the check for a taken name has to look past both case and the form of
  // the accent.
  await expect(run(workspace, 'createCode', { name: typed.toUpperCase() })).rejects.toThrow(
    'There is already a code named',
  )
})

test('renaming moves the folder, but not from under a job that writes there', async () => {
  const { workspace, root } = await temporaryWorkspace()
  const { id } = await run(workspace, 'createStudy', 'First')
  expect(await run(workspace, 'renameStudy', id, 'Second')).toMatchObject({
    id,
    path: 'studies/second',
  })
  let finish = () => {}
  const { result } = workspace.jobs.start(
    { kind: 'research.transcribe', title: 'Transcribe' },
    () => new Promise<void>((done) => (finish = done)),
  )
  // The name is saved at once, while the folder waits because a `research.` job is queued or
  // running.
  expect(await run(workspace, 'renameStudy', id, 'Third')).toMatchObject({
    name: 'Third',
    path: 'studies/second',
  })
  finish()
  // Wait for the job to end, or the next rename could still find it running.
  await result
  expect(existsSync(join(root, 'studies/third'))).toBe(false)
  // The name is already `Third`, but the slug still differs from the folder `second`, so the same
  // command now moves it.
  expect((await run(workspace, 'renameStudy', id, 'Third')).path).toBe('studies/third')
})

test('what is saved while a Study is renamed goes along with it', async () => {
  const { workspace, read } = await temporaryWorkspace({
    files: {
      'studies/a/study.yaml': 'id: study-aaaaaaaaaa\nname: A\n',
      'studies/a/sessions/s/session.yaml': 'id: S01\nname: Ana\n',
    },
  })
  // All five start before any has finished. They refer to the Study and session by id, which holds
  // through the move; a path to `studies/a` would not.
  await Promise.all([
    run(workspace, 'renameStudy', 'study-aaaaaaaaaa', 'B'),
    run(workspace, 'createFinding', 'study-aaaaaaaaaa'),
    run(workspace, 'writeKeyTakeaway', 'study-aaaaaaaaaa', 'They gave up.'),
    run(workspace, 'writeSummary', 'S01', 'She gave up.'),
    run(workspace, 'setSessionAttributes', 'S01', { segment: 'SMB' }),
  ])
  // A write that still used the old path would bring `studies/a` back beside `b`.
  expect((await workspace.list('studies')).map(({ name }) => name)).toEqual(['b'])
  expect(await read('studies/b/synthesis/summary.md')).toMatch(/They gave up\.\n$/)
  expect(await read('studies/b/sessions/s/session.yaml')).toContain('segment: SMB')
})
