/*
 * Runs the checks on where a Workspace may go, then the copying move, on real temporary folders.
 * `moveAcross` is called directly, so its path of copy, rename and removal runs without a second
 * volume. Each test builds its own Workspace and drive folder, then looks at both ends, since a
 * move must neither lose a file nor leave its partial folder behind.
 */
import { once } from 'node:events'
import promises, {
  lstat,
  lutimes,
  mkdir,
  readdir,
  readFile,
  readlink,
  rm,
  symlink,
  utimes,
} from 'node:fs/promises'
import { syncBuiltinESMExports } from 'node:module'
import { createServer } from 'node:net'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { diskWithoutLinks } from '../../../test/disk-without-links'
import { temporaryFolder, temporaryWorkspace } from '../../../test/temporary-workspace'
import { isThere } from '../../kernel/workspace-path'
import { moveAcross, shareTarget } from './move-workspace'

/**
 * The home comes back too, because `shareTarget` has to be told it to recognise a drive folder
 * below a temporary one.
 */
async function drive(path = 'Library/CloudStorage/OneDrive-Contoso') {
  const home = await temporaryFolder('home')
  const folder = join(home, path)
  await mkdir(folder, { recursive: true })
  return { home, folder }
}

test('only a Workspace can be shared, outside itself and where its name is free', async () => {
  const { home, folder } = await drive()
  const { root } = await temporaryWorkspace({ files: { 'studies/a.md': '' } })
  const name = root.slice(dirname(root).length + 1)
  const target = (into: string, from = root) => shareTarget(from, into, { home })
  await expect(target(folder, await temporaryFolder())).rejects.toThrow('Set the folder up')
  await expect(target(join(root, 'studies'))).rejects.toThrow('Pick a folder outside')
  await expect(target(home)).rejects.toThrow(`${home} isn't in a drive folder.`)
  expect((await target(folder)).sharing.warnings).toEqual([])
  // Made only after the check without warnings, so the repository alone accounts for the new one.
  await mkdir(join(root, '.git'))
  expect(await target(folder)).toMatchObject({
    target: join(folder, name),
    sharing: { drive: 'OneDrive', warnings: [{ id: 'git' }] },
  })
  // A link that leads nowhere still takes the name, so the check must not follow it.
  await symlink('nowhere', join(folder, name))
  await expect(target(folder)).rejects.toThrow(`There is a ${name} in OneDrive-Contoso already.`)
})

test('a move to another volume keeps links and all times, and leaves nothing behind', async () => {
  const { root } = await temporaryWorkspace({ files: { 'studies/a/plan.md': 'Plan' } })
  const { folder } = await drive()
  await symlink('studies/a/plan.md', join(root, 'latest'))
  // Copying a socket would fail, so the filter skips it, yet it is noted as seen and thus removed
  // with the rest.
  const listening = createServer().listen(join(root, 'socket'))
  await once(listening, 'listening')
  onTestFinished(() => void listening.close())
  const then = new Date('2024-05-01T10:00:00Z')
  await lutimes(join(root, 'latest'), then, then)
  // Comes after the link and the socket, since adding either changes the root's time. The empty
  // path is the root itself.
  for (const path of ['studies/a/plan.md', 'studies/a', 'studies', ''])
    await utimes(join(root, path), then, then)
  const target = join(folder, 'Research')
  await moveAcross(root, target)
  expect(await isThere(root)).toBe(false)
  expect(await readdir(folder)).toEqual(['Research'])
  expect(await readlink(join(target, 'latest'))).toBe('studies/a/plan.md')
  for (const path of ['latest', 'studies/a/plan.md', 'studies/a', 'studies', ''])
    expect([path, (await lstat(join(target, path))).mtime]).toEqual([path, then])
})

test('what is saved in the last moment of a move goes along, or stays where it is', async () => {
  const files = { 'plan.md': 'Plan', 'notes.md': 'Notes', 'old.md': 'Old' }
  const { root, read, write } = await temporaryWorkspace({ files })
  const target = join((await drive()).folder, 'Research')
  const { rename } = promises
  const placed = vi.spyOn(promises, 'rename').mockImplementation(async (from, to) => {
    await rename(from, to)
    // By this rename both copying passes are over, so only the removal can still notice what is
    // written below.
    if (to !== target) return
    await write('plan.md', 'Plan, saved anew')
    await write('new/interview.md', 'Interview')
    // A file in the target now has the name of this folder, so what is in it can't be copied and
    // must stay.
    await rm(join(root, 'notes.md'))
    await write('notes.md/first.md', 'In the place of a file')
  })
  // `moveAcross` imports `rename` by name, and that binding follows the spy only after this call;
  // the same holds for restoring it.
  syncBuiltinESMExports()
  onTestFinished(() => {
    placed.mockRestore()
    syncBuiltinESMExports()
  })
  await moveAcross(root, target)
  expect(await readFile(join(target, 'plan.md'), 'utf8')).toBe('Plan, saved anew')
  expect(await readFile(join(target, 'new/interview.md'), 'utf8')).toBe('Interview')
  expect(await readdir(root)).toEqual(['notes.md'])
  expect(await read('notes.md/first.md')).toBe('In the place of a file')
})

test('a move to a disk without links leaves out the app’s own, and no other', async () => {
  const { root, workspace, read } = await temporaryWorkspace({ files: { 'a.md': 'A' } })
  await workspace.scaffold()
  const { folder } = await drive()
  const target = join(folder, 'Research')
  await symlink('a.md', join(root, 'latest'))
  diskWithoutLinks()
  // The refusal comes after the partial folder was made, so the empty drive folder below also
  // shows that it was cleared away.
  await expect(moveAcross(root, target)).rejects.toThrow("can't hold links, and latest is one.")
  expect([await readdir(folder), await read('a.md')]).toEqual([[], 'A'])
  await rm(join(root, 'latest'))
  await moveAcross(root, target)
  expect(await readdir(join(target, '.claude'))).toEqual(['settings.json'])
})

test('a move to another volume that fails halfway changes nothing', async () => {
  const { root, read } = await temporaryWorkspace({ files: { 'a.md': 'A', 'z/b.md': 'B' } })
  const { folder } = await drive()
  // With something in it, the folder makes the last rename fail once all is copied; an empty one
  // could be replaced.
  await mkdir(join(folder, 'Research/taken'), { recursive: true })
  await expect(moveAcross(root, join(folder, 'Research'))).rejects.toThrow()
  expect(await readdir(folder)).toEqual(['Research'])
  expect(await read('z/b.md')).toBe('B')
})
