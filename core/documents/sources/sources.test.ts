/*
 * Runs the research operations on Documents against a real temporary workspace, from import to
 * rename and undo. Each test calls `setUp` for a workspace with one study, then goes through
 * `runResearch` by operation name and checks both what comes back and what stands in the files.
 * Refused operations go through `refusal`, which gives the message to compare. Steps within a test
 * build on each other: later expectations count on the folders, ids and history entries that
 * earlier calls left.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { refusal } from '../../../test/refusal'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { wordFile } from '../../../test/word-file'
import { runResearch } from '../../records/run-research'

const study = 'studies/a'

/**
 * Seeds the study that `study` points to; files passed in are laid over that seed. `outside`
 * writes into a second temporary folder and gives the full path, so a source can come from beyond
 * the workspace.
 */
async function setUp(files: Record<string, string | Uint8Array> = {}) {
  const temporary = await temporaryWorkspace({
    files: { 'studies/a/study.yaml': 'name: Checkout\n', ...files },
  })
  const folder = await temporaryFolder('import')
  const outside = async (name: string, content: string | Uint8Array) => {
    await writeFile(join(folder, name), content)
    return join(folder, name)
  }
  return { ...temporary, outside }
}

test('a Document keeps its original and gets its text and its record', async () => {
  const { workspace, read, outside } = await setUp()
  const source = await outside('Stakeholder talk 2026-03-14.DOCX', wordFile('Budget is tight'))
  expect(await runResearch(workspace, 'probeSource', source)).toMatchObject({
    name: 'Stakeholder talk 2026-03-14.DOCX',
    format: 'docx',
    kind: 'stakeholder-notes',
    date: '2026-03-14',
  })
  // Without `move` the source stays where it is, so the same file can be imported three times
  // below.
  const add = (more: object = {}) =>
    runResearch(workspace, 'importSource', { study, source, ...more })
  // The blanks in ` Head  of IT ` are there on purpose: ends are trimmed and the double blank
  // becomes one.
  const added = await add({
    kind: 'stakeholder-notes',
    date: '2026-03-14',
    stakeholder: ' Head  of IT ',
  })
  const folder = 'studies/a/sources/stakeholder-talk-2026-03-14'
  expect(added).toMatchObject({
    title: 'Stakeholder talk 2026-03-14',
    kind: 'stakeholder-notes',
    folder,
    stakeholder: 'Head of IT',
    date: '2026-03-14',
    format: 'docx',
    hasText: true,
    source: 'manual',
    original: {
      path: `${folder}/original.docx`,
      name: 'Stakeholder talk 2026-03-14.DOCX',
      missing: false,
    },
  })
  expect(await read(`${folder}/source.md`)).toBe('Budget is tight\n')
  // One pattern spans the whole record, so the order of its keys is checked as well. `.` doesn't
  // match a line break, which keeps each `.*` within its own line.
  expect(await read(`${folder}/source.yaml`)).toMatch(
    /^# One Document\. .*\n# the text Notes.*\n# `kind`.*\nid: src-\w{10}\ntitle: Stakeholder talk 2026-03-14\nkind: stakeholder-notes\nfile: original\.docx\noriginal: .*\nformat: docx\nstakeholder: Head of IT\ndate: 2026-03-14\nimported: .*Z\nsource: manual\nauthor: /,
  )
  // The title comes from the file name again, and its folder is taken, so the second import gets
  // `-2` instead of overwriting the first.
  expect((await add()).folder).toBe(`${folder}-2`)
  // Nothing of this title can go into the folder's name, which falls back to `source`.
  expect((await add({ title: '日本' })).folder).toBe('studies/a/sources/source')
  expect(
    (await runResearch(workspace, 'listSources', study)).map(({ title }) => title),
  ).toHaveLength(3)
  // A Document can be named by its id or by the path of its record; the next test uses its folder.
  expect((await runResearch(workspace, 'readSource', added.id)).folder).toBe(folder)
  expect((await runResearch(workspace, 'readSource', `${folder}/source.yaml`)).id).toBe(added.id)
})

test('undoing takes the whole Document away, undoing that brings it back', async () => {
  const { workspace, outside } = await setUp()
  const source = await outside('a.docx', wordFile('Text'))
  const { folder } = await runResearch(workspace, 'importSource', { study, source })
  // The history lists the latest entry first, and an undo is an entry itself. So the first call
  // takes the import back and the second takes back that undo.
  const undoLatest = async () => workspace.undo((await workspace.history.list())[0]!.id)
  await undoLatest()
  expect(await workspace.exists(folder)).toBe(false)
  await undoLatest()
  // Reading the record alone wouldn't prove enough: `missing: false` shows that the original is
  // back beside it.
  expect((await runResearch(workspace, 'readSource', folder)).original?.missing).toBe(false)
})

test('a failed import leaves nothing behind and puts a moved file back', async () => {
  const { workspace, root, write } = await setUp({ 'empty.md': ' ', 'notes.md': 'Text' })
  // All calls ask for a move, yet each is refused, so `notes.md` has to be in its place again for
  // the next one.
  const add = (name: string, more: object = {}) =>
    refusal(
      runResearch(workspace, 'importSource', {
        study,
        source: join(root, name),
        move: true,
        ...more,
      }),
    )
  expect(await add('empty.md')).toBe('empty.md has no text in it.')
  expect(await add('photo.jpg')).toBe(`Document not found: ${root}/photo.jpg`)
  // The same name is refused for another reason once the file exists: first it wasn't found, now
  // its format isn't read.
  await write('photo.jpg', 'x')
  expect(await add('photo.jpg')).toMatch(/^photo\.jpg is not a format Documents read/)
  expect(await add('notes.md', { kind: 'memo' })).toBe(
    'A Document’s kind is one of field-notes, diary-entry, desk-research, support-tickets, stakeholder-notes, other; not "memo".',
  )
  // The date has the right shape but a 13th month, so checking the pattern of digits alone
  // wouldn't refuse it.
  expect(await add('notes.md', { date: '2026-13-01' })).toBe(
    'A date is written YYYY-MM-DD, e.g. 2026-03-14.',
  )
  expect(await refusal(runResearch(workspace, 'probeSource', 'x'))).toBe(
    'Choose a document to add.',
  )
  // Kept and bound before the method is replaced; otherwise the replacement would call itself
  // without end.
  const writeText = workspace.writeFile.bind(workspace)
  // Only the record's write fails, and everything else reaches the real method. Whatever the
  // import has done by then must be taken back, which the empty folder list and the returned
  // `notes.md` show.
  workspace.writeFile = (path, content) =>
    path.endsWith('source.yaml') ? Promise.reject(new Error('no')) : writeText(path, content)
  expect(await add('notes.md')).toBe('no')
  expect(await workspace.list('studies/a/sources')).toEqual([])
  expect(await workspace.exists('notes.md')).toBe(true)
})

test('title, kind and date change in place', async () => {
  // A record as somebody may have written it by hand, with comments and keys in another order.
  // Edits must leave both alone and put new keys at the end.
  const file = 'studies/a/sources/talk/source.yaml'
  const { workspace, read, write } = await setUp({
    [file]: '# mine\nkind: stakeholder-notes # really\nstakeholder: Ana\nid: src-a000000000\n',
  })
  const ref = 'src-a000000000'
  expect(await runResearch(workspace, 'renameSource', ref, ' Talk ', 'talk')).toMatchObject({
    title: 'Talk',
    folder: 'studies/a/sources/talk',
  })
  // Setting the kind it already has keeps the stakeholder. Changing it to `other` further down
  // removes that line, and a date of null removes the date's line.
  expect(
    (await runResearch(workspace, 'setSourceKind', ref, 'stakeholder-notes')).stakeholder,
  ).toBe('Ana')
  await runResearch(workspace, 'setSourceDate', ref, '2026-01-02')
  expect(await read(file)).toBe(
    '# mine\nkind: stakeholder-notes # really\nstakeholder: Ana\nid: src-a000000000\ntitle: Talk\ndate: 2026-01-02\n',
  )
  await runResearch(workspace, 'setSourceKind', ref, 'other')
  await runResearch(workspace, 'setSourceDate', ref, null)
  expect(await read(file)).toBe('# mine\nkind: other # really\nid: src-a000000000\ntitle: Talk\n')
  expect(await refusal(runResearch(workspace, 'renameSource', ref, ' ', ''))).toBe(
    'A Document needs a title.',
  )

  // Breaks the record from outside. The list still gives the title, kind and id from before, while
  // a rename is refused and leaves the broken text untouched, so nobody's half-finished edit is
  // overwritten.
  await write(file, 'kind: [')
  expect(await runResearch(workspace, 'listSources', study)).toMatchObject([
    { title: 'Talk', kind: 'other', id: ref, original: null, date: null },
  ])
  expect(
    await refusal(runResearch(workspace, 'renameSource', 'studies/a/sources/talk', 'X', 'talk')),
  ).toBe(`${file} is not valid YAML. Run \`quillmoor validate ${file}\` to see where.`)
  expect(await read(file)).toBe('kind: [')
})
