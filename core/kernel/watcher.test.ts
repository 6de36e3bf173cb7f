/*
 * Changes files on disk under a watched Workspace and compares what its listeners are told.
 * `watched` writes each batch as one line of signs and paths. Its `told` adds a marker file, waits
 * until that is reported and returns everything else, while `toldSoFar` takes just what has come
 * by now, for cases where a marker would disturb or can't arrive. Both empty the same list, so
 * each change is seen by one look only.
 */
import { cp, mkdir, mkdtemp, rename, rm, rmdir, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { temporaryWorkspace } from '../../test/temporary-workspace'
import { writeFileAtomic } from '../system/atomic-file'

/** What the listeners were told since the last look, one batch a line: `+a/ +a/x.md`, `-a/ +b/<a`. */
async function watched(files: Record<string, string> = {}) {
  // Told by the look, however busy the machine: not by the clock.
  const place = await temporaryWorkspace({ files, watch: true, batchMs: 60_000 })
  let batches: string[] = []
  const sign = { added: '+', changed: '~', removed: '-' }
  place.workspace.onChange((batch) => {
    const told = batch.map(
      ({ kind, path, nodeKind, from }) =>
        sign[kind] + path + (nodeKind === 'dir' ? '/' : '') + (from ? `<${from}` : ''),
    )
    // Spaces part the changes and `told` splits at them again, so paths in these tests can't
    // contain any.
    batches.push(told.join(' '))
  })
  const toldSoFar = async () => {
    await place.workspace.indexIdle()
    // Taken and emptied without waiting in between, so no batch gets lost.
    const all = batches
    batches = []
    return all
  }
  // A fresh name for each look: a marker written again would be told as `~`, which the filter
  // below leaves in.
  let looks = 0
  const told = async () => {
    // Notices come in order: once this file is told, all before it was.
    const last = `last-${++looks}`
    await place.write(last, '')
    const all: string[] = []
    // `push` gives the new length, and `all` keeps what earlier polls took, as the marker may come
    // some batches later.
    const isAll = async () => all.push(...(await toldSoFar())) > 0 && all.join(' ').includes(last)
    await expect.poll(isAll, { interval: 5 }).toBe(true)
    // The marker may share a batch: `~a/x.md +last-1` becomes `~a/x.md`. A batch of the marker
    // alone becomes empty and is dropped.
    const others = (batch: string) => batch.split(' ').filter((each) => each !== `+${last}`)
    return all.map((batch) => others(batch).join(' ')).filter(Boolean)
  }
  return { ...place, told, toldSoFar, at: (path: string) => join(place.root, path) }
}

test('every kind of change is told once', async () => {
  const { told, at, write } = await watched({ 'a/x.md': 'x', 'a/y.md': 'y', 'b.md': 'b' })
  await write('a/x.md', 'x2')
  expect(await told()).toEqual(['~a/x.md'])
  await writeFileAtomic(at('b.md'), 'b2')
  expect(await told()).toEqual(['~b.md'])
  // A watch that hung on the replaced file would miss this second replacement.
  await writeFileAtomic(at('b.md'), 'b3')
  expect(await told()).toEqual(['~b.md'])
  // Made and gone within one batch, it leaves nothing to tell.
  await write('short.md', 's')
  await rm(at('short.md'))
  expect(await told()).toEqual([])
  await rm(at('b.md'))
  await mkdir(at('b.md'))
  // A folder in a file's place is no change of the file: one goes, the other comes.
  expect(await told()).toEqual(['-b.md +b.md/'])
  await rm(at('a'), { recursive: true })
  // What lay in the folder isn't listed.
  expect(await told()).toEqual(['-a/'])
})

test('folders are followed wherever they go', async () => {
  const { told, at, write } = await watched({ 'a/deep/x.md': 'x', 'b/y.md': 'y' })
  await rename(at('a'), at('c'))
  // Only the folder that moved names its origin; what is in it is told as added.
  expect(await told()).toEqual(['-a/ +c/<a +c/deep/ +c/deep/x.md'])
  await write('c/deep/x.md', 'x2')
  expect(await told()).toEqual(['~c/deep/x.md'])
  // Another folder takes the name, as when git changes branches.
  await rename(at('b'), at('old'))
  await rename(at('c'), at('b'))
  // Joined, since the two moves may be told in more than one batch.
  expect((await told()).join(' ')).toBe('-b/ +b/<c +b/deep/ +b/deep/x.md -c/ +old/<b +old/y.md')
  // The name `b` had a watch on the other folder, which must not stay in place of the new one.
  await write('b/deep/x.md', 'x3')
  expect(await told()).toEqual(['~b/deep/x.md'])
})

test('a save on its way goes along with the folder', async () => {
  const { workspace, told, at, read } = await watched({ 'a/deep/x.md': 'x' })
  await rename(at('a'), at('b'))
  await told()
  await rename(at('b/deep'), at('b/down'))
  // The path is two moves old, and nothing has waited for the second: `a/deep` became `b/deep`,
  // then `b/down`.
  await workspace.editFile('a/deep/x.md', 'x, typed', null, 'x')
  expect(await read('b/down/x.md')).toBe('x, typed')
  expect(await workspace.exists('a')).toBe(false)
  // What was deleted is made anew.
  await rm(at('b'), { recursive: true })
  await workspace.editFile('b/down/x.md', 'again', null, 'x, typed')
  expect(await read('b/down/x.md')).toBe('again')
})

test('a drive that went and came back is followed again, and nothing was removed by that', async () => {
  const { root, toldSoFar, write } = await watched({ 'a/x.md': 'x', 'b.md': 'b' })
  // A copy has none of the watches, as after a drive was connected anew.
  await cp(root, `${root}-again`, { recursive: true })
  await rename(root, `${root}-away`)
  // An empty folder where the root was must not look as if everything had been deleted.
  await mkdir(root)
  await wait(30)
  expect(await toldSoFar()).toEqual([])
  await rm(`${root}-away`, { recursive: true })
  // Fails if anything lies in the folder, so nothing may have been written there meanwhile.
  await rmdir(root)
  await rename(`${root}-again`, root)
  const since = async () => (await toldSoFar()).join(' ')
  // Waiting for this first matters: a file written earlier might be found by the look at the
  // returned root and prove nothing about the new watches.
  await expect.poll(since).toContain('~a/x.md')
  await write('a/new.md', 'new')
  await expect.poll(since).toContain('+a/new.md')
})

test('thousands of new files in new folders are all told', async () => {
  const { told, at } = await watched()
  // Folders keep their slash here, so they count as entries of their own.
  const seen = new Set<string>()
  const collect = async () => {
    for (const batch of await told()) {
      for (const each of batch.split(' ')) if (each[0] === '+') seen.add(each.slice(1))
    }
  }
  for (let folder = 0; folder < 40; folder++) {
    await mkdir(at(`new/${folder}/deep`), { recursive: true })
    await Promise.all(
      Array.from({ length: 50 }, (_, n) => writeFile(at(`new/${folder}/deep/${n}.md`), 'x')),
    )
    // Looks after folders 9, 19, 29 and 39, so more folders appear after a look has been made.
    if (folder % 10 === 9) await collect()
  }
  await collect()
  // `new/` itself, two folders for each of the 40, and 50 files in each: 1 + 80 + 2000 = 2081.
  expect(seen.size).toBe(1 + 40 * 2 + 40 * 50)
})

test('nothing is told of links, of the app’s own files and after closing', async () => {
  const { told, toldSoFar, at, write, workspace } = await watched({
    '.quillmoor/presence/a.json': '{}',
  })
  // Following this link would lead through the whole disk.
  await symlink('/', at('everything'))
  await write('.quillmoor/presence/a.json', '{ }')
  await write('.git/HEAD', 'x')
  await write('.DS_Store', 'x')
  await write('.~a.md.0123456789ab.tmp', 'x')
  expect(await told()).toEqual([])
  // Closing straight after this write must drop it, not tell it late.
  await write('a.md', 'x')
  await workspace.close()
  expect(await toldSoFar()).toEqual([])
  await mkdtemp(at('late-'))
  // No marker would be told after closing, so only some time can show the silence.
  await wait(30)
  expect(await toldSoFar()).toEqual([])
})
