/*
 * Builds real folders and symbolic links, then tries each way of reaching a file below a root:
 * reading, writing, looking, listing, removing and choosing a place to save. A path may pass
 * through links as long as it ends inside the root. The last test reads the program's own sources
 * instead, and fails when code outside a short list joins paths to a root by itself.
 */
import {
  mkdir,
  readdir,
  readFile as readSource,
  rename,
  symlink,
  writeFile,
} from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../test/temporary-workspace'
import {
  entriesInside,
  isTakenInside,
  lookInside,
  pathInside,
  placeToSave,
  readInside,
  removeInside,
  writeInside,
} from './inside'

test('a link is followed within the folder and never out of it, wherever it stands on the way', async () => {
  const outside = await temporaryFolder('outside')
  await writeFile(join(outside, 'key'), 'secret')
  const root = join(await temporaryFolder('drive'), 'research')
  await mkdir(join(root, 'real'), { recursive: true })
  await writeFile(join(root, 'real/plan.md'), 'Aims')
  // `again` reaches the outside through a second link, and `waiting` points to a file that doesn't
  // exist yet, which a write would create out there. `real/up` leads from `real` back to the root,
  // so it stays inside.
  for (const [name, target] of [
    ['away', outside],
    ['key', join(outside, 'key')],
    ['again', 'away'],
    ['waiting', join(outside, 'new')],
    ['near', 'real'],
    ['real/up', '..'],
  ] as const)
    await symlink(target, join(root, name))
  // As `~/Dropbox` is on macOS.
  const linked = join(await temporaryFolder('home'), 'Dropbox')
  await symlink(root, linked)

  // The root may itself be reached through a link, and the answers must be the same.
  for (const at of [root, linked]) {
    for (const path of ['near/plan.md', 'real/up/real/plan.md', 'real/plan.md'])
      expect(await readInside(at, path, 'utf8')).toBe('Aims')
    // `new` doesn't exist: the part that does is resolved, `near` to `real`, and the rest is put
    // behind it.
    expect(await pathInside(at, 'near/new/plan.md')).toBe(join(root, 'real/new/plan.md'))
    for (const path of [
      'key',
      'away/key',
      'again/key',
      'waiting',
      'real/up/away/key',
      '../outside',
      '/plan.md',
    ]) {
      for (const step of [readInside, pathInside])
        await expect(step(at, path), path).rejects.toThrow(/leads out|outside/)
      await expect(writeInside(at, path, 'x')).rejects.toThrow(/leads out|outside/)
    }
    // Looking answers null where reading throws.
    expect(await lookInside(at, 'away/key')).toBeNull()
    // Nothing is called `new` there, yet the name counts as taken, so nobody picks it as a free
    // one.
    expect(await isTakenInside(at, 'away/new')).toBe(true)
    await expect(entriesInside(at, 'away')).rejects.toThrow('away is a link that leads out')
    await expect(removeInside(at, 'away/key')).rejects.toThrow('leads out')
  }
  // `placeToSave` takes absolute paths. One that begins in the root, under either of its names,
  // may not leave it through a link; one that is plainly elsewhere comes back unchanged.
  for (const file of [join(root, 'away/readout.pptx'), join(linked, 'key')])
    await expect(placeToSave(root, file), file).rejects.toThrow('leads out')
  expect(await placeToSave(root, join(outside, 'readout.pptx'))).toBe(join(outside, 'readout.pptx'))
  // Here the link is the last part of the path, so it can be removed itself; its target must
  // survive.
  await removeInside(root, 'key')
  expect(await readSource(join(outside, 'key'), 'utf8')).toBe('secret')
})

test('a folder that a link takes the place of is looked up again', async () => {
  const root = await temporaryFolder()
  const outside = await temporaryFolder('outside')
  await writeFile(join(outside, 'plan.md'), 'secret')
  await writeInside(root, 'studies/plan.md', 'Aims')
  // Both calls have now been through `studies` as a real folder, so anything remembered about it
  // predates the swap below.
  expect(await readInside(root, 'studies/plan.md', 'utf8')).toBe('Aims')
  await rename(join(root, 'studies'), join(root, 'old'))
  await symlink(outside, join(root, 'studies'))
  // A write has to refuse at the first attempt, while the read after it is given some time.
  // `catch(String)` turns its refusal into text that can be polled for.
  await expect(writeInside(root, 'studies/plan.md', 'x')).rejects.toThrow('leads out')
  await expect
    .poll(() => readInside(root, 'studies/plan.md', 'utf8').catch(String))
    .toContain('leads out')
})

/** These follow no link, or look at what isn't a Workspace's file. */
const ALLOWED: Record<string, string> = {
  'core/kernel/workspace-path.ts': 'the door itself',
  'core/kernel/watcher.ts': 'goes down from the top and follows no link',
  'core/kernel/watch-notices.ts': 'the same',
  'core/system/atomic-file.ts': 'the same',
  'core/sharing/git/team-repository.ts': 'git’s own folder, which it has just made',
  'core/sharing/git/imported-exports.ts': 'git’s own list, where git says that it is',
  'core/sharing/git/guard/look-at-repository.ts': 'what git itself would read',
  'app/git/team-space.ts': 'git’s own folder, which it has just made',
}

test('nobody makes a way of their own into a Workspace', async () => {
  const top = fileURLToPath(new URL('../..', import.meta.url))
  // Collected instead of failing at the first, so one run names every place.
  const past: string[] = []
  for (const area of ['core', 'app', 'cli'])
    for (const name of await readdir(join(top, area), { recursive: true })) {
      const path = `${area}/${name}`
      // The lookbehind leaves out tests, which build such paths freely.
      if (!/(?<!\.test)\.ts$/.test(path) || path in ALLOWED) continue
      const source = await readSource(join(top, path), 'utf8')
      // Finds `join(workspace.root, 'a')` as well as `${root}/a`, but not a call where the root
      // comes second.
      for (const [way] of source.matchAll(
        /\b(join|resolve)\(\s*([\w!]+\.)*root\b[^)]*|\$\{([\w!]+\.)*root\}\//g,
      ))
        past.push(`${path}: ${way}`)
    }
  expect(past, 'use core/kernel/inside.ts instead').toEqual([])
})
