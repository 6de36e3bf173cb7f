import { ReadableError } from '../../core/base/errors'
import type { SyncResult } from '../../core/sharing/model/git-sync'
import type { App } from '../app'
import { createGitHost } from '../git-host'
import type { Handlers } from './handler'

const NOT_YET = 'Sync isn’t part of this version yet: pull and push with git in the terminal.'

const isGit = async (app: App): Promise<boolean> =>
  (await createGitHost(app).gitWorkspace()) !== null

export async function sync({ app }: { app: App }): Promise<SyncResult> {
  const message = (await isGit(app))
    ? NOT_YET
    : 'Sync is for a Workspace shared via git; a drive syncs this one by itself, and a Workspace on this Mac only has nothing to sync.'
  return { ok: false, large: [], kind: 'failed', message }
}

async function refuse({ app }: { app: App }): Promise<never> {
  throw new ReadableError((await isGit(app)) ? NOT_YET : 'This Workspace isn’t shared via git.')
}

export const gitHandlers: Handlers<'git'> = {
  'git:syncView': () => ({
    step: null,
    status: null,
    last: null,
    fetchProblem: null,
    merge: null,
    incoming: [],
  }),
  'git:address': () => null,
  'git:sync': sync,
  'git:syncAnyway': () => undefined,
  'git:keepOut': refuse,
  'git:lfs': () => null,
  'git:turnOnLfs': refuse,
  'git:finishMerge': refuse,
  'git:undoPull': refuse,
}
