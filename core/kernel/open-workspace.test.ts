/*
 * Opens real Workspaces in temporary folders and checks what a caller sees of them: setting up,
 * commands and their History, opening by ID or path, focus, presence, the sidebar, closing and
 * cleaning up. One small module stands in for the app's areas, and its answers are chosen to reach
 * the kernel's branches. Several tests open a second handle on the same folder and data root,
 * which shows what passes between handles through the disk and not through shared objects.
 */
import { mkdir, readdir, readFile, rename, rm, symlink, utimes, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { createWorkspace, openWorkspace } from '../index'
import { whileShowing } from './looks'
import type { Module } from './model/module'

const module: Module = {
  id: 'test',
  label: 'Test',
  entityTypes: [],
  folders: ['pets'],
  commands: {
    // Two files for each call, one of them the same every time: this lets the History test tell
    // files written from files changed.
    addPet: async (workspace, name: string) => {
      await workspace.writeFile(`pets/${name}.md`, name)
      await workspace.writeFile(`pets/list.md`, name)
      return name
    },
    listPets: async (workspace) => (await workspace.list('pets')).map(({ name }) => name),
    addTwo: async (workspace) => {
      await workspace.run('test', 'addPet', 'a')
      await workspace.run('test', 'addPet', 'b')
    },
  },
  // Knows a single ID and answers null to all else, so that other targets go on to the lookup on
  // disk.
  locate: async (_workspace, target, time) =>
    target === 'S01'
      ? { view: { id: 'test.pet', ref: 'pets/a', title: 'A' }, at: { time: time ?? 0 } }
      : null,
  // The ref picks the behaviour: `slow` answers 30 ms late, `gone` fails, `other` isn't known
  // here, and any other ref is described as a pet.
  async describeView(_workspace, { ref }) {
    if (ref === 'slow') await new Promise((resolve) => setTimeout(resolve, 30))
    if (ref === 'gone') throw new Error('gone')
    return ref === 'other' ? null : { view: 'Pet', name: ref, path: `pets/${ref}.md` }
  },
  explorerSections: [
    { id: 'pets', label: 'Pets', order: 30, items: async () => [{ key: 'a', label: 'A' }] },
    { id: 'top', label: 'Top', order: 20, pane: 'studies', empty: 'None', items: async () => [] },
  ],
}

/**
 * With the default id a view reaches the module's `describeView`; passing `app.history` has the
 * kernel describe it before any module is asked.
 */
const view = (ref: string, id = 'test.pet') => ({ view: { id, ref, title: `Title of ${ref}` } })

test('any folder opens, by its real path; setting it up turns its services on', async () => {
  const folder = await temporaryFolder()
  await writeFile(join(folder, 'a.md'), 'a')
  await symlink(folder, `${folder}-link`)
  const dataRoot = await temporaryFolder('data')
  const workspace = await openWorkspace(`${folder}-link`, { modules: [module], dataRoot })
  // The link goes while the Workspace is open: the write below works only because the root is the
  // real path.
  await rm(`${folder}-link`)
  expect(workspace.root).toBe(folder)
  await workspace.writeFile('a.md', 'b')
  // Before `scaffold` there is no manifest and so no state folder. Writing works all the same, but
  // leaves no History entry.
  expect([await workspace.manifest(), await workspace.stateDir()]).toEqual([null, null])
  expect(await workspace.history.list()).toEqual([])
  await expect(workspace.privateStore()).rejects.toThrow('only available in the app')

  const { manifest } = await workspace.scaffold()
  expect(await workspace.stateDir()).toBe(join(dataRoot, 'workspaces', manifest.id))
  expect(workspace.jobs.list()).toMatchObject([{ title: 'Indexing Workspace', state: 'done' }])
  await workspace.writeFile('a.md', 'c')
  // One entry, not two: the write of “b” came before the setup and isn't added afterwards.
  expect(await workspace.history.list()).toHaveLength(1)
  await workspace.close()

  await expect(openWorkspace(join(folder, 'a.md'))).rejects.toThrow(
    `Not a folder: ${join(folder, 'a.md')}`,
  )
  // The parent `new` doesn't exist either, so creating has to make the whole path, and the
  // module's folders in it.
  const made = await createWorkspace(join(folder, 'new/team'), { modules: [module], dataRoot })
  expect(await made.exists('pets')).toBe(true)
  await made.close()
})

test('a page hears that the folder is away, not that all in it was deleted', async () => {
  const { workspace, root } = await temporaryWorkspace({
    modules: [module],
    files: { 'pets/a': '' },
  })
  // Lists through a command, as a page would. While the root is away this has to fail: an empty
  // list would look like deleted pets.
  const shown = () => whileShowing(() => workspace.run('test', 'listPets'))
  expect(await shown()).toEqual(['a'])
  await rename(root, `${root}-away`)
  await expect(shown()).rejects.toThrow('Connect its drive')
  await rename(`${root}-away`, root)
  expect(await shown()).toEqual(['a'])
})

test('a command is one entry, with the commands it runs', async () => {
  const { workspace } = await temporaryWorkspace({ modules: [module] })
  expect(await workspace.run('test', 'addPet', 'ada')).toBe('ada')
  await workspace.run('test', 'addTwo')
  // The newest comes first. `addTwo` writes four times through two inner commands, yet gives one
  // entry with three files: `a.md`, `b.md`, and `list.md` counted once.
  expect(await workspace.history.list()).toMatchObject([
    { label: 'Add two', actor: 'you', files: [{}, {}, {}] },
    { label: 'Add pet', files: [{ path: 'pets/ada.md' }, { path: 'pets/list.md' }] },
  ])
  // `toString` is inherited by every plain object, so a bare property lookup would find a function
  // under that name. Only a module's own commands may run.
  for (const [id, command] of [
    ['test', 'toString'],
    ['nobody', 'addPet'],
  ] as const) {
    await expect(workspace.run(id, command)).rejects.toThrow(`Unknown command: ${id}.${command}`)
  }
})

// A string as the third value is the message of an expected failure, and part of it is enough; an
// object is the target that must come back.
test.each([
  [' ./S01/ ', 7, { view: { id: 'test.pet', ref: 'pets/a', title: 'A' }, at: { time: 7 } }],
  ['pets/a.md', undefined, { file: 'pets/a.md', title: 'a.md' }],
  ['pets/a.md', 7, 'pets/a.md has no timeline; seek works on Sessions and transcript Notes.'],
  ['pets/', undefined, 'pets is a folder the app has no view for; open a file in it, or a Study'],
  ['./', undefined, 'Say what to open: an ID (e.g. S01, note-…) or a path in the Workspace.'],
  ['../x', undefined, 'Nothing to open at “../x”: not a known ID or a file in this Workspace.'],
])('“%s” at %s opens %j', async (target, time, expected) => {
  const { workspace } = await temporaryWorkspace({ modules: [module], files: { 'pets/a.md': '' } })
  const found = workspace.locate(target, time)
  if (typeof expected === 'string') await expect(found).rejects.toThrow(expected)
  else expect(await found).toEqual(expected)
})

test('the focus is that of the latest tab, and gone once the Workspace closes', async () => {
  const { workspace, root, dataRoot } = await temporaryWorkspace({ modules: [module] })
  // Both start at once, and the description of `slow` arrives after that of `quick`. The later
  // call has to win, not the later answer.
  await Promise.all([workspace.setFocus(view('slow')), workspace.setFocus(view('quick'))])
  expect(await workspace.focus()).toEqual({ view: 'Pet', name: 'quick', path: 'pets/quick.md' })
  // The module answers null for `other`, so the view's title stands in, with an empty path.
  await workspace.setFocus(view('other'))
  expect(await workspace.focus()).toEqual({ view: 'View', name: 'Title of other', path: '' })
  await workspace.setFocus(view('gone'))
  // A description that fails clears the focus; keeping the previous one would tell the agent of a
  // tab that is no longer in front.
  expect(await workspace.focus()).toBeNull()
  await workspace.setFocus(view('', 'app.history'))
  const tool = await openWorkspace(root, { dataRoot, watch: false })
  // Closing this second handle must not clear the focus that the first one set. It can still read
  // it afterwards, and sees null once the first has closed.
  await tool.close()
  expect(await tool.focus()).toMatchObject({ view: 'History' })
  await workspace.close()
  expect(await tool.focus()).toBeNull()
})

test('teammates see who is here until the Workspace closes', async () => {
  const { workspace, root, dataRoot } = await temporaryWorkspace({
    modules: [module],
    isHere: async () => true,
  })
  // Same folder and data root, but a handle of its own, so it reads the record of `workspace` as a
  // teammate's. `workspace` itself isn't shown its own record.
  const teammate = await openWorkspace(root, { dataRoot, watch: false })
  await workspace.setFocus(view('ada'))
  expect(await teammate.presence()).toMatchObject([{ view: 'Pet', path: 'pets/ada.md' }])
  expect(await workspace.presence()).toEqual([])
  await workspace.close()
  expect(await teammate.presence()).toEqual([])
  await teammate.close()
})

test('the sidebar’s sections stand in their order', async () => {
  const { workspace } = await temporaryWorkspace({
    modules: [module],
    files: { 'AGENTS.md': '', 'skills/mine/SKILL.md': '---\nname: mine\n---\n# My skill\n' },
  })
  // `context` and `top` share order 20, and the kernel's own section stands first. A section
  // without a pane gets `library`, and the skill is labelled by its heading, “My skill”, not by
  // its name.
  expect(await workspace.explorer()).toEqual([
    {
      id: 'context',
      label: 'Context',
      order: 20,
      pane: 'library',
      empty: 'No agent instructions yet.',
      items: [
        {
          key: 'AGENTS.md',
          label: 'Agent instructions',
          path: 'AGENTS.md',
          kind: 'file',
          detail: 'AGENTS.md',
        },
      ],
    },
    { id: 'top', label: 'Top', order: 20, pane: 'studies', empty: 'None', items: [] },
    { id: 'pets', label: 'Pets', order: 30, pane: 'library', items: [{ key: 'a', label: 'A' }] },
    {
      id: 'skills',
      label: 'Skills',
      order: 40,
      pane: 'library',
      empty: 'No skills installed.',
      items: [
        {
          key: 'skills/mine',
          label: 'My skill',
          path: 'skills/mine/SKILL.md',
          kind: 'file',
          skill: 'mine',
        },
      ],
    },
  ])
})

test('closing tells everybody first; one that fails holds nobody up', async () => {
  const { workspace } = await temporaryWorkspace({ watch: true })
  const order: string[] = []
  // This listener rejects and is registered first, so the next one is told only if closing carries
  // on past the failure.
  workspace.onClose(() => Promise.reject(new Error('no')))
  // Reads the entities while closing: listeners are told while the Workspace still answers. If the
  // call threw, nothing would be pushed.
  workspace.onClose(() => void order.push(workspace.entities().length === 0 ? 'told' : ''))
  const stop = workspace.onClose(() => void order.push('gone'))
  stop()
  await workspace.close()
  // Closing twice is allowed, and the second time tells nobody again: `told` stands in the list
  // once.
  await workspace.close()
  expect(order).toEqual(['told'])
})

test('leftovers of a crash go once they are old, and nothing else does', async () => {
  const leftover = '.~notes.yaml.0123456789ab.tmp'
  // Each stays for a reason of its own: the first lies in `.git`, the second is too young, and the
  // third lacks the twelve characters before `.tmp`.
  const kept = [`.git/${leftover}`, `young/${leftover}`, 'a/.~notes.yaml.tmp']
  const { root, workspace } = await temporaryWorkspace()
  await workspace.close()
  const session = 'studies/a/sessions/kim'
  const recording = `${session}/.~recording.mp4.0123456789ab.tmp`
  for (const path of [...kept, `a/b/${leftover}`, recording, 'studies/a/study.yaml']) {
    await mkdir(join(root, path, '..'), { recursive: true })
    await writeFile(join(root, path), 'x')
  }
  // Moves the clock 61 seconds on, so that the files just written count as old without waiting.
  // Only `Date` is faked: real timers keep running, which opening may need.
  vi.useFakeTimers({ now: Date.now() + 61_000, toFake: ['Date'] })
  await writeFile(join(root, kept[1]!), 'x')
  // One second before the faked time. The write above got its time from the system's real clock,
  // and would look as old as the others.
  const soon = new Date(Date.now() - 1000)
  await utimes(join(root, kept[1]!), soon, soon)
  const again = await openWorkspace(root, { dataRoot: await temporaryFolder('data') })
  vi.useRealTimers()
  await again.close()
  for (const path of kept) expect(await readFile(join(root, path), 'utf8')).toBe('x')
  await expect(readFile(join(root, 'a/b', leftover))).rejects.toThrow('ENOENT')
  // The folder that the import had made for the recording, and none above it.
  expect(await readdir(join(root, 'studies/a/sessions'))).toEqual([])
})
