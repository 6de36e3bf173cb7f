import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect } from 'vitest'
import { ensureBlock, GITATTRIBUTES_LINES, MERGE_HEADER } from '../core/sharing/git/git-blocks'
import type { Repository } from '../core/sharing/git/repository'
import { syncWorkspace } from '../core/sharing/git/sync-workspace'
import type { SyncResult } from '../core/sharing/model/git-sync'
import { git, repository } from './git'
import { temporaryFolder } from './temporary-workspace'

export interface Teammate {
  root: string
  repo: Repository
  run(...args: string[]): Promise<string>
  read(path: string): Promise<string>
  write(path: string, content: string | Uint8Array): Promise<void>
  sync(privateValues?: string[], program?: string): Promise<SyncResult>
}

/** An empty repository that a team syncs with. */
export async function emptyRemote(): Promise<string> {
  const remote = await temporaryFolder('remote')
  await git(remote, 'init', '-q', '--bare', '-b', 'main')
  return `file://${remote}`
}

/** Somebody's clone; `below` puts their Workspace into a folder of it. */
export async function teammate(name: string, remote: string, below = '.'): Promise<Teammate> {
  const clone = await temporaryFolder(name)
  const root = join(clone, below)
  const run = async (...args: string[]) => {
    const result = await git(root, ...args)
    expect(result, args.join(' ')).toMatchObject({ code: 0 })
    return result.out
  }
  await git(clone, '-c', 'init.defaultBranch=main', 'init', '-q')
  await mkdir(root, { recursive: true })
  await run('remote', 'add', 'origin', remote)
  await run('config', 'user.name', name)
  await run('config', 'user.email', `${name}@example.com`)
  await ensureBlock(join(root, '.gitattributes'), MERGE_HEADER, GITATTRIBUTES_LINES)
  const author = { name, email: `${name}@example.com` }
  return {
    root,
    repo: repository(root),
    run,
    read: (path) => readFile(join(root, path), 'utf8'),
    async write(path, content) {
      await mkdir(dirname(join(root, path)), { recursive: true })
      await writeFile(join(root, path), content)
    },
    sync: (privateValues = [], program = 'git') =>
      syncWorkspace({ repo: repository(root, program), author, privateValues }),
  }
}
