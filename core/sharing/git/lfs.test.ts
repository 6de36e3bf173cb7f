import { mkdir, readdir, readFile, rename, rm, stat, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { repository } from '../../../test/git'
import { bothSync, emptyRemote, teamAfter, teammate } from '../../../test/git-team'
import { temporaryFolder } from '../../../test/temporary-workspace'
import { ensureBlock } from './git-blocks'
import { MEDIA_IGNORE_HEADER, MEDIA_PATTERNS } from './keep-out'
import { isLfsPointer, lfsView, recordingOwners, turnOnLfs } from './lfs'
import { downloadLfsFile } from './lfs-download'
import { lfsOn } from './lfs-lines'
import { undoPull } from './pull/undo-pull'
import { WITHOUT_RECORDINGS } from './repository'
import { syncStatus } from './sync-status'

const WANTED = ['a/', 'b/']

test.each([
  ['an empty file', '', '# App\na/\nb/\n'],
  ['a file of other lines', 'mine\n\n\n', 'mine\n\n# App\na/\nb/\n'],
  ['a file from Windows', 'mine\r\n', 'mine\r\n\r\n# App\r\na/\r\nb/\r\n'],
  ['lines the researcher put elsewhere', ' b/ \n', ' b/ \n\n# App\na/\n'],
  ['a block with more lines', '# App\na/\nmine\n\nlast', '# App\na/\nmine\nb/\n\nlast\n'],
  ['a block right above a comment', '# App\n# Next\n', '# App\na/\nb/\n# Next\n'],
  ['all of them, without the header', 'b/\na/', null],
])('a block goes into %s', async (_, before, after) => {
  const file = join(await temporaryFolder(), '.gitignore')
  await writeFile(file, before)
  expect(await ensureBlock(file, '# App', WANTED)).toBe(after !== null)
  expect(await readFile(file, 'utf8')).toBe(after ?? before)
  expect(await ensureBlock(file, '# App', WANTED)).toBe(false)
})

test('a line in another encoding survives the block', async () => {
  const file = join(await temporaryFolder(), '.gitignore')
  await writeFile(file, Buffer.from('caf\xe9/\n', 'latin1'))
  await ensureBlock(file, MEDIA_IGNORE_HEADER, WANTED)
  const bytes = await readFile(file)
  expect(bytes.subarray(0, 6).toString('latin1')).toBe('caf\xe9/\n')
  expect(bytes.toString()).toContain(MEDIA_IGNORE_HEADER)
})

test('a link in the place of a block’s file leads no write out of the Workspace', async () => {
  const [outside, file] = [await temporaryFolder(), join(await temporaryFolder(), '.gitignore')]
  await writeFile(join(outside, 'profile'), 'mine\n')
  await symlink(join(outside, 'profile'), file)
  await ensureBlock(file, '# App', WANTED)
  expect(await readFile(file, 'utf8')).toBe('# App\na/\nb/\n')
  expect(await readFile(join(outside, 'profile'), 'utf8')).toBe('mine\n')
})

test('recordings go through git LFS and come back one by one', async () => {
  const [ana, ben, remote] = await Promise.all([1, 2, 3].map(() => temporaryFolder('team')))
  const run = async (root: string, ...args: string[]) => {
    const identity = ['-c', `user.name=${root === ana ? 'Ana' : 'Ben'}`, '-c', 'user.email=a@b.c']
    // Whoever clones gets pointers, whatever this machine's own git settings say.
    const result = await repository(root).git([...identity, ...args], {
      env: WITHOUT_RECORDINGS,
    })
    expect(result, args.join(' ')).toMatchObject({ code: 0 })
  }
  await run(remote!, 'init', '-q', '--bare', '-b', 'main')
  await run(ana!, 'init', '-q', '-b', 'main')
  await run(ana!, 'remote', 'add', 'origin', `file://${remote}`)

  // A Workspace inside a larger repository.
  const workspace = join(ana!, 'research')
  const recording = 'studies/café, [1]/talk.mp4'
  await mkdir(join(workspace, 'studies/café, [1]'), { recursive: true })
  await writeFile(join(workspace, recording), Buffer.alloc(5000, 'sound'))
  await writeFile(join(workspace, 'other.mp4'), Buffer.alloc(5000, 'other'))
  await ensureBlock(join(workspace, '.gitignore'), MEDIA_IGNORE_HEADER, MEDIA_PATTERNS)
  await ensureBlock(join(workspace, '.gitignore'), '# Mine', ['drafts/'])
  expect(await lfsView(repository(workspace))).toEqual({ on: false, installed: true, host: null })
  await turnOnLfs(repository(workspace))
  expect(await lfsOn(workspace)).toBe(true)
  expect(await readFile(join(workspace, '.gitignore'), 'utf8')).toBe('\n# Mine\ndrafts/\n')
  await run(ana!, 'add', '-A')
  await run(ana!, 'commit', '-qm', 'Recordings')
  await run(ana!, 'push', '-q', '-u', 'origin', 'main')
  expect((await recordingOwners(repository(workspace))).has(recording)).toBe(false)

  await run(ben!, 'clone', '-q', `file://${remote}`, '.')
  const copy = join(ben!, 'research')
  const pointer = async (path: string) =>
    isLfsPointer(join(copy, path), (await stat(join(copy, path))).size)
  expect([await pointer(recording), await pointer('other.mp4')]).toEqual([true, true])
  expect((await recordingOwners(repository(copy))).get(recording)).toBe('Ana')
  await downloadLfsFile(repository(copy), recording)
  expect(await readFile(join(copy, recording))).toEqual(Buffer.alloc(5000, 'sound'))
  expect(await pointer('other.mp4')).toBe(true)
  expect(await syncStatus(repository(copy))).toMatchObject({ toSend: 0 })

  await rm(join(remote!, 'lfs'), { recursive: true })
  await expect(downloadLfsFile(repository(copy), 'other.mp4')).rejects.toThrow(
    "The host doesn't have this recording yet",
  )
  await run(ben!, 'remote', 'set-url', 'origin', 'https://ben:secret@localhost:1/team.git')
  await expect(downloadLfsFile(repository(copy), 'other.mp4')).rejects.toThrow(
    /^Git LFS couldn't download it: .+ Check the network/,
  )
})

test('a pull brings no recordings, and leaves those that are here', async () => {
  const [ana, ben] = await teamAfter(bothSync)
  const sound = Buffer.alloc(5000, 'sound')
  await ana.write('studies/a/sessions/s1/talk.mp4', sound)
  await turnOnLfs(ana.repo)
  await ana.sync()
  expect(await ben.sync()).toMatchObject({ ok: true })
  const size = async (who: typeof ana, path: string) => (await stat(join(who.root, path))).size
  expect(await size(ben, 'studies/a/sessions/s1/talk.mp4')).toBeLessThan(200)
  await ben.run('mv', 'studies/a/sessions/s1', 'studies/a/sessions/kickoff')
  await ben.sync()
  expect(await ana.sync()).toMatchObject({ ok: true })
  expect(await size(ana, 'studies/a/sessions/kickoff/talk.mp4')).toBe(sound.length)
})

test('while a pull waits for picks, own recordings play and those of the team download', async () => {
  const [ana, ben] = await teamAfter(bothSync)
  const [own, theirs] = [Buffer.alloc(5000, 'own'), Buffer.alloc(6000, 'theirs')]
  await turnOnLfs(ana.repo)
  await ana.write('studies/a/study.yaml', 'id: study-a000000000\nname: A\n')
  await ana.write('studies/a/plan/plan.md', 'What we ask\n')
  await ana.write('studies/a/sessions/s1/talk.mp4', own)
  await ana.sync()
  await ben.sync()
  await ben.run('mv', 'studies/a', 'studies/b')
  await ben.write('studies/b/plan/plan.md', 'What Ben asks\n')
  await ben.write('studies/b/sessions/s2/talk.mp4', theirs)
  await ben.sync()
  await ana.write('studies/a/plan/plan.md', 'What Ana asks\n')
  expect(await ana.sync()).toMatchObject({ kind: 'merge' })

  const content = (path: string) => readFile(join(ana.root, path))
  expect(await content('studies/b/sessions/s1/talk.mp4')).toEqual(own)
  await downloadLfsFile(ana.repo, 'studies/b/sessions/s2/talk.mp4')
  expect(await content('studies/b/sessions/s2/talk.mp4')).toEqual(theirs)
  expect(await ana.run('diff', '--name-only')).not.toContain('mp4')
  await undoPull(ana.repo)
  expect(await content('studies/a/sessions/s1/talk.mp4')).toEqual(own)
})

test('a recording downloads whatever its Study was renamed to since the last Sync', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  const sound = Buffer.alloc(5000, 'sound')
  await turnOnLfs(ana.repo)
  await ana.write('studies/a/talk.mp4', sound)
  await ana.sync()
  await ben.sync()
  await rename(join(ben.root, 'studies/a'), join(ben.root, 'studies/b'))
  await downloadLfsFile(ben.repo, 'studies/b/talk.mp4')
  expect(await readFile(join(ben.root, 'studies/b/talk.mp4'))).toEqual(sound)
})

test('a recording that only this machine has survives a teammate’s of the same name', async () => {
  const remote = await emptyRemote()
  const [ana, ben] = [await teammate('Ana', remote), await teammate('Ben', remote)]
  const third = await teammate('Cem', remote)
  for (const who of [ana, ben, third]) await who.sync()
  for (const who of [ana, ben, third]) {
    await who.write('talk.mp4', `What ${who.root} recorded`)
    await who.write('shared.mp4', 'What both have')
  }
  await turnOnLfs(ana.repo)
  await ana.sync()
  expect(await ben.sync()).toMatchObject({ ok: true })
  expect(await ben.read('talk (this Mac).mp4')).toBe(`What ${ben.root} recorded`)
  expect(await ben.read('talk.mp4')).toMatch(/^version /)
  expect(await ben.read('shared.mp4')).toBe('What both have')
  expect(await ben.sync()).toMatchObject({ committed: 'talk (this Mac).mp4 (Ben)' })
  expect(await third.sync()).toMatchObject({ ok: true })
  expect(await third.read('talk (this Mac 2).mp4')).toBe(`What ${third.root} recorded`)
})

test('a Sync says where recordings went when that isn’t where everything else did', async () => {
  const [remote, other] = [await emptyRemote(), await emptyRemote()]
  const ana = await teammate('Ana', remote)
  await ana.run('config', 'lfs.url', other)
  await turnOnLfs(ana.repo)
  await ana.write('talk.mp4', 'sound')
  const [recordings, rest] = [other, remote].map((address) => address.replace('file://', ''))
  expect(await ana.sync()).toMatchObject({
    message: `Committed your changes, sent 1: recordings to ${recordings}, everything else to ${rest}.`,
  })
  expect(await readdir(join(recordings!, 'lfs/objects'))).toHaveLength(1)
  expect(await lfsView(ana.repo)).toMatchObject({ host: recordings })
})

test('what is no pointer is a recording', async () => {
  const file = join(await temporaryFolder(), 'a.mp4')
  await writeFile(file, 'version https://git-lfs')
  expect(await isLfsPointer(file, 23)).toBe(false)
  expect(await isLfsPointer(file, 1025)).toBe(false)
  expect(await isLfsPointer(`${file}.gone`, 10)).toBe(false)
})
