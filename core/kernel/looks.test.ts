import { mkdir, rename, rm, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, temporaryWorkspace } from '../../test/temporary-workspace'
import { whenSeen } from '../../test/when-seen'
import { createLooks, whileShowing } from './looks'
import { parsedFile } from './parsed-files'
import { serially } from './serially'

const words = { name: 'words', parse: (text: string) => text.split(' ') }

test('a page sees every change once it is told, whoever made it', async () => {
  const elsewhere = await temporaryFolder('elsewhere')
  const { workspace, root } = await temporaryWorkspace({
    files: { 'a/deep/x.md': 'one', 'a/y.md': 'y', 'b/z.md': 'z' },
    watch: true,
  })
  const at = (path: string) => join(root, path)
  // Some of these don't exist at first: that nothing was there is an answer too, and has to be
  // forgotten once something is.
  const paths = ['a/deep/x.md', 'a/y.md', 'b/z.md', 'c/deep/x.md', 'a', 'c', 'new/n.md', 'link.md']
  const look = async () =>
    Promise.all(
      paths.map(async (path) => [
        await workspace.exists(path),
        (await workspace.list(path)).map(({ name }) => name),
        await parsedFile(workspace, path, words),
      ]),
    )
  // The order matters, as steps build on earlier ones: `a` becomes `c` and comes back before
  // `a/y.md` is removed. The first does nothing, to compare the untouched files.
  const steps: (() => Promise<unknown>)[] = [
    async () => undefined,
    () => writeFile(at('a/deep/x.md'), 'one two'),
    () => workspace.writeFile('a/y.md', 'mine'),
    () => rename(at('a'), at('c')),
    () => mkdir(at('new')),
    () => writeFile(at('new/n.md'), 'n'),
    () => rm(at('b'), { recursive: true }),
    () => workspace.rename('c', 'a'),
    () => workspace.remove('a/y.md'),
    () => writeFile(join(elsewhere, 'far.md'), 'far'),
    () => symlink(at('new/n.md'), at('link.md')),
    () => writeFile(at('new/n.md'), 'behind the link'),
  ]
  for (const step of steps) {
    await step()
    // Notices come in order: once this file is told, the step was.
    await whenSeen(workspace, 'last', () => writeFile(at('last'), `${steps.indexOf(step)}`))
    // The left side may use remembered answers; the right runs outside `whileShowing`.
    expect(await whileShowing(look)).toEqual(await look())
  }
})

test('only pages go by what was told, and only where all is told', async () => {
  // Goes up with each real look, so a number that comes twice was remembered.
  let looked = 0
  const looks = createLooks(() => ({
    idle: async () => undefined,
    lookThrough: async () => undefined,
    tellsOf: async (path) => path !== 'link.md',
    isFolder: () => false,
    isAway: () => false,
    wentAway: () => undefined,
    close: () => undefined,
  }))
  const look = (path: string) => looks.at(path, 'look', async () => ++looked)
  await whileShowing(async () => {
    expect([await look('a.md'), await look('a.md')]).toEqual([1, 1])
    expect([await look('link.md'), await look('link.md')]).toEqual([2, 3])
    // Still within the page, and 1 is remembered for `a.md`, but work under `serially` has to look
    // afresh.
    expect(await serially({}, () => look('a.md'))).toBe(4)
    looks.forget('a.md')
    expect(await look('a.md')).toBe(5)
  })
  // No page asks here, so the remembered 5 isn't used.
  expect(await look('a.md')).toBe(6)
})
