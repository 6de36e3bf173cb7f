/*
 * Runs the identity and presence functions on real temporary folders, workspaces and a git
 * repository, and checks what they return as well as what they leave on disk. The first three
 * tests settle who somebody is, the next two write records and read them back, and the last two
 * derive marks from a workspace's history. No test waits for time to pass: file times, entry ids
 * or `now` are shifted instead.
 */
import { mkdir, readdir, readFile, rename, rm, symlink, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { git } from '../../test/git'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { authorName, osUser, presenceId, readMe, writeMe } from './identity'
import { presenceFor, readPresence, recentWrites, writePresence } from './presence'

const MINUTE = 60_000

test('a name and an e-mail are checked and saved beside what else is known', async () => {
  const data = await temporaryFolder('data')
  const save = (name: string, email = '') => writeMe(data, { name, email })
  // Started together because all three change the same `me.json`: a write based on an outdated
  // read would lose the name or the id. The later save has to win, its inner spaces and tab
  // reduced to one space.
  const [, , id] = await Promise.all([
    save('Ana'),
    save('  Ana \t Li ', ' ana@example.com '),
    presenceId(data),
  ])
  expect(await readMe(data)).toEqual({ name: 'Ana Li', email: 'ana@example.com' })
  expect(JSON.parse(await readFile(join(data, 'me.json'), 'utf8'))).toMatchObject({ presence: id })
  await expect(save(' ')).rejects.toThrow('Enter your name.')
  await expect(save('x'.repeat(81))).rejects.toThrow('A name has at most 80 characters.')
  await expect(save('Ana', 'ana@example')).rejects.toThrow("“ana@example” isn't an e-mail address.")
})

test('a machine keeps its presence id; a damaged one is replaced', async () => {
  const data = await temporaryFolder('data')
  // Twelve characters, but in capitals, which the pattern for ids refuses. Only the id may be
  // replaced; the name beside it has to stay.
  await writeFile(join(data, 'me.json'), '{"presence":"ABCDEF123456","name":"Ana"}')
  const id = await presenceId(data)
  expect(id).toMatch(/^[0-9a-f]{12}$/)
  expect(JSON.parse(await readFile(join(data, 'me.json'), 'utf8'))).toEqual({
    presence: id,
    name: 'Ana',
  })
})

test('the author is who the app knows, else git, else the account', async () => {
  const [data, root, plain] = await Promise.all([1, 2, 3].map(() => temporaryFolder()))
  await git(root!, 'init', '-q')
  await git(root!, 'config', 'user.name', 'Ana in git')
  expect(await authorName(data!, root!)).toBe('Ana in git')
  // Which name comes out depends on the machine, so only its presence is checked.
  expect(await authorName(data!, plain!)).toBeTruthy()
  await writeMe(data!, { name: 'Ana', email: '' })
  expect(await authorName(data!, root!)).toBe('Ana')
  expect(osUser()).toBeTruthy()
})

test('teammates are listed while they live, and cleared away when long gone', async () => {
  const root = await temporaryFolder()
  const now = Date.now()
  const folder = join(root, '.quillmoor/presence')
  // `touched` is the age in minutes of the sign of life inside the record, `changed` that of the
  // file. The id is one hex digit twelve times over, and the name's spaces have to be gone after
  // reading.
  const add = async (id: string, touched: number, changed: number) => {
    const who = { id: id.repeat(12), name: ` ${id} `, email: '' }
    const focus = { view: 'Session', name: 'S01', path: 'studies/pilot/sessions/s01' }
    const view = { id: 'research.session', ref: 'S01', title: 'S01' }
    await writePresence(root, presenceFor(who, { view }, focus, now - touched * MINUTE, []))
    // Has to follow the write, which sets the file's time to the present.
    await age(`${who.id}.json`, changed)
  }
  const age = (name: string, minutes: number) => {
    const time = new Date(now - minutes * MINUTE)
    return utimes(join(folder, name), time, time)
  }
  await add('a', 1, 1)
  await add('b', 6, 6)
  // The later of the two times decides about removal: 10 minutes is within 30, so the file stays.
  // Fading goes by the record alone: 31 is over 5, so it is stale.
  await add('c', 31, 10)
  await add('d', 31, 31)
  await add('e', 40, 40) // this machine's own
  // Can't be parsed and so can't be told from somebody's own file: neither listed nor removed.
  await writeFile(join(folder, 'ffffffffffff.json'), '{"name":"cut sho')
  // The copy's name still begins with the record's id, which is enough for it to be cleared away
  // at 31 minutes. Renaming keeps the file's time.
  await add('1', 31, 31)
  await rename(join(folder, '111111111111.json'), join(folder, '111111111111 (copy).json'))
  await writeFile(join(folder, 'interviews.json'), '{"name":"Not ours","at":1}')
  await age('interviews.json', 31)

  const records = await readPresence(root, 'e'.repeat(12), now)
  expect(records.map(({ name, stale }) => [name, stale])).toEqual([
    ['a', false],
    ['b', true],
    ['c', true],
  ])
  expect(records[0]).toMatchObject({
    id: 'aaaaaaaaaaaa',
    study: 'studies/pilot',
    target: { id: 'research.session', ref: 'S01' },
  })
  const left = ['a', 'b', 'c', 'e', 'f'].map((id) => `${id.repeat(12)}.json`)
  expect((await readdir(folder)).sort()).toEqual([...left, 'interviews.json'])
})

test('a link in the place of the folder leads to no file of the researcher', async () => {
  const root = await temporaryFolder()
  const documents = await temporaryFolder('documents')
  const record = presenceFor({ id: 'a'.repeat(12), name: 'Ana', email: '' }, null, null, 1, [])
  await writeFile(join(documents, `${record.id}.json`), JSON.stringify(record))
  // Plain numbers are seconds here, so file and record both date from 1970: if the link were
  // followed, the file would be removed as long gone.
  await utimes(join(documents, `${record.id}.json`), 1, 1)
  await mkdir(join(root, '.quillmoor'))
  await symlink(documents, join(root, '.quillmoor/presence'))
  expect(await readPresence(root, null, Date.now())).toEqual([])
  await expect(writePresence(root, { ...record, id: 'b'.repeat(12) })).rejects.toThrow('leads out')
  expect(await readdir(documents)).toEqual([`${record.id}.json`])
})

test('marks name the versions written here lately, but no merged ones', async () => {
  const { workspace, root } = await temporaryWorkspace()
  const { history } = workspace
  await workspace.writeFile('a.md', '1')
  await workspace.writeFile('b.md', '1')
  await history.action({ actor: 'agent', label: 'Agent' }, () => workspace.writeFile('a.md', '2'))
  await history.within('Merge conflict copy c.md', () => workspace.writeFile('c.md', '1'))
  await workspace.writeFile('d.md', '1')
  // A removal has no version to name, but the one written before it keeps its mark, as does
  // `b.md`, deleted straight from the disk.
  await workspace.remove('d.md')
  await rm(join(root, 'b.md'))
  const marks = await recentWrites(history, Date.now())
  expect(marks.map(({ path, agent }) => `${path} ${agent}`)).toEqual([
    'd.md false',
    'a.md true',
    'b.md false',
    'a.md false',
  ])
  expect(marks[1]?.hash).toBe(await history.hashOf('a.md'))
  expect(await recentWrites(history, Date.now() + 40 * MINUTE)).toEqual([])
})

test('an agent that has worked for an hour is still named', async () => {
  const { workspace } = await temporaryWorkspace({ files: { 'theirs.md': '1' } })
  const { history } = workspace
  const anHourAgo = Date.now() - 60 * MINUTE
  // The id carries the time in base 36, so the entry counts as an hour old although its files are
  // written now. The marks must then come from the run's events, which have times of their own.
  const request = {
    id: `${anHourAgo.toString(36).padStart(9, '0')}-aaaaaa`,
    label: 'Write a report',
  }
  const runs = join((await history.dir())!, 'runs')
  await mkdir(runs, { recursive: true })
  await writeFile(join(runs, 'latest.json'), JSON.stringify({ ...request, run: 's' }))
  await history.action({ ...request, actor: 'agent' }, async () => {
    await workspace.writeFile('report.md', '1')
    const refused = history.change('theirs.md', () => Promise.reject(new Error('Written since')))
    await expect(refused).rejects.toThrow('Written since')
  })
  // The array has to match in length, too, so the refused change to `theirs.md` may leave no mark.
  expect(await recentWrites(history, Date.now())).toMatchObject([
    { path: 'report.md', agent: true },
  ])
  expect(await recentWrites(history, Date.now() + 40 * MINUTE)).toEqual([])
})
