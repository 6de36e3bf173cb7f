import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { git, repository } from '../../test/git'
import { temporaryFolder } from '../../test/temporary-workspace'
import { driveOf, googleDrive, teamDrive, teamFolder } from './drive/drives'
import { branchesOf, remoteHost } from './git/git'
import { keepsPresence, sharingOf } from './sharing'

test.each([
  ['/Library/Mobile Documents/com~apple~CloudDocs/Research', 'iCloud Drive', 'iCloud Drive'],
  ['/Library/Mobile Documents/iCloud~md~notes/Research', null, 'iCloud Drive'],
  ['/Library/CloudStorage/OneDrive-Contoso/R', 'OneDrive', 'OneDrive'],
  ['/Library/CloudStorage/GoogleDrive-ana@example.com/My Drive', 'Google Drive', 'Google Drive'],
  ['/Library/CloudStorage/Dropbox', 'Dropbox', 'Dropbox'],
  ['/Library/CloudStorage/Box-Box/R', 'Box', null],
  ['/Library/CloudStorage/DropboxArchive-1/R', 'DropboxArchive', 'Dropbox'],
  ['/Dropbox (Contoso)/R', null, 'Dropbox'],
  ['/OneDrive - Contoso/R', null, 'OneDrive'],
  ['/Documents/Dropbox notes', null, null],
])('%s is in %s, with names for copies as in %s', (path, drive, naming) => {
  expect(teamDrive(`/Users/ana${path}`)).toBe(drive)
  expect(driveOf(`/Users/ana${path}`)).toBe(naming)
})

test('a team Workspace goes into the first Google Drive account, if there is one', async () => {
  const home = await temporaryFolder()
  expect(await teamFolder(home)).toBe(home)
  const storage = join(home, 'Library/CloudStorage')
  await mkdir(join(storage, 'GoogleDrive-b'), { recursive: true })
  expect(await googleDrive(home)).toEqual({
    folder: join(storage, 'GoogleDrive-b'),
    sharedDrives: false,
  })
  await mkdir(join(storage, 'GoogleDrive-a/My Drive'), { recursive: true })
  await mkdir(join(storage, 'GoogleDrive-a/Shared drives'))
  expect(await googleDrive(home)).toEqual({
    folder: join(storage, 'GoogleDrive-a/My Drive'),
    sharedDrives: true,
  })
  expect(await teamFolder(home)).toBe(join(storage, 'GoogleDrive-a/My Drive'))
})

test.each([
  [['Dropbox', 'OneDrive-Zebra', 'OneDrive-SharedLibraries-Zebra', 'Box-Box'], 'OneDrive-Zebra'],
  [['Box-Box', 'Dropbox'], 'Dropbox'],
  [['Box-Box', '.Trash'], 'Box-Box'],
  [[], null],
])('of the drives %j, a team Workspace goes into %s', async (drives, drive) => {
  const home = await temporaryFolder()
  const storage = join(home, 'Library/CloudStorage')
  await mkdir(storage, { recursive: true })
  await writeFile(join(storage, '.DS_Store'), '')
  for (const name of drives) await mkdir(join(storage, name))
  expect(await teamFolder(home)).toBe(drive ? join(storage, drive) : home)
})

test('a folder is shared through its drive, else through its repository', async () => {
  const home = await temporaryFolder()
  const repo = join(home, 'team')
  const workspace = join(repo, 'research')
  const inDrive = join(home, 'Library/CloudStorage/Dropbox/research')
  for (const folder of [workspace, inDrive]) await mkdir(folder, { recursive: true })
  await git(home, 'init', '-q') // a home folder kept in git shares nothing
  expect(await sharingOf(workspace, { home })).toBeNull()

  await git(repo, 'init', '-q')
  await git(repo, 'remote', 'add', 'origin', 'git@git.example.com:team/research.git')
  const shared = await sharingOf(workspace, { home })
  expect(shared).toEqual({ via: 'git', repo, host: 'git.example.com', git: true, warnings: [] })
  expect(await sharingOf(workspace, { home, git: async () => null })).toMatchObject({
    host: null,
    git: false,
  })
  await writeFile(join(inDrive, '.git'), 'gitdir: elsewhere')
  const drive = await sharingOf(inDrive, { home })
  expect(drive).toMatchObject({ via: 'drive', drive: 'Dropbox', warnings: [{ id: 'git' }] })
  expect([shared, drive, null].map(keepsPresence)).toEqual([false, true, false])
})

test.each([
  ['https://ana:secret@git.example.com:8443/team/r.git', 'git.example.com'],
  [' ssh://git@git.example.com/r.git\n', 'git.example.com'],
  ['git@git.example.com:team/r.git', 'git.example.com'],
  ['/Volumes/team/r.git', null],
  ['../r.git', null],
])('the host of %j is %s', (address, host) => {
  expect(remoteHost(address)).toBe(host)
})

test('a branch without settings is synced with its namesake on origin', async () => {
  const root = await temporaryFolder()
  const ask = async (...args: string[]) => {
    expect(await git(root, ...args)).toMatchObject({ code: 0 })
    return branchesOf(repository(root))
  }
  expect(await ask('init', '-q', '-b', 'main')).toEqual({
    branch: 'main',
    head: null,
    upstream: null,
  })
  await ask('remote', 'add', 'backup', '../a')
  const other = { remote: 'backup', branch: 'main', commit: null }
  expect(await ask('remote')).toEqual({ branch: 'main', head: null, upstream: other })
  expect((await ask('remote', 'add', 'origin', '../b')).upstream?.remote).toBe('origin')
  await ask('config', 'branch.main.remote', 'backup')
  const settled = await ask('config', 'branch.main.merge', 'refs/heads/team')
  expect(settled.upstream).toEqual({ remote: 'backup', branch: 'team', commit: null })
  await ask('-c', 'user.name=a', '-c', 'user.email=a@b.c', 'commit', '--allow-empty', '-qm', 'a')
  await ask('update-ref', 'refs/remotes/backup/team', 'HEAD')
  const { head, upstream } = await ask('remote')
  expect(head).toMatch(/^[0-9a-f]{40}$/)
  expect(upstream?.commit).toBe(head)
  const alone = { branch: null, head: null, upstream: null }
  expect(await ask('checkout', '-q', '--detach')).toEqual(alone)
})

test('git that can’t run or fails is a result, not an error', async () => {
  const root = await temporaryFolder()
  expect(await repository(root, '/no/such/git').git(['--version'])).toMatchObject({
    code: 1,
    out: '',
  })
  expect((await git(root, 'rev-parse', 'HEAD')).err).toMatch(/^fatal: not a git/)
})
