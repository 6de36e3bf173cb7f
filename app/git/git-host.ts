import { hostname } from 'node:os'
import { type GitGuard, guardIn } from '../../core/sharing/git/guard/git-guard'
import { mergeDriverCommand } from '../../core/sharing/git/guard/own-settings'
import type { PrivateOptions } from '../../core/sharing/git/private/private-check'
import { Repository } from '../../core/sharing/git/repository'
import { gitSetting } from '../../core/sharing/git/run-git'
import type { TableOptions } from '../../core/sharing/git/waiting-tables'
import { accountName, authorName, osUser, readMe } from '../../core/sharing/identity'
import type { SyncView } from '../../core/sharing/model/git-sync'
import type { Identity } from '../../core/sharing/model/identity'
import { isSharedByGit } from '../../core/sharing/sharing'
import type { App } from '../app'
import { OtherWorkspaceError } from '../bridge/handler'
import { privateOptions } from './private-names'
import { tableOptions } from './waiting-tables'

/** What git's side of a Workspace asks of the app. */
export interface GitHost {
  /** The open Workspace's folder. */
  root(): string | null
  /** The open Workspace's folder, shared or not; null without a git program. */
  folder(): Promise<Repository | null>
  /** The same where it is shared through git. */
  repository(): Promise<Repository | null>
  readonly guard: GitGuard
  /** Whose name commits carry. */
  author(root: string): Promise<Identity>
  /** The command line that merges text files; null without the launcher. */
  mergeDriver(): Promise<string | null>
  /** What must never be committed. Fails once another Workspace is open. */
  privateOptions(root: string): Promise<PrivateOptions & TableOptions>
  /** The agent is in the middle of a request. */
  agentBusy(): Promise<boolean>
  send(view: SyncView): void
}

/** `app` is asked only once something is wanted of git. */
export const createGitHost = (dataFolder: string, app: () => App): GitHost => ({
  root: () => app().workspace?.root ?? null,
  guard: guardIn(dataFolder),
  async folder() {
    const root = app().workspace?.root
    const git = root && (await app().findGit())
    return git ? new Repository(git, root, guardIn(dataFolder)) : null
  },
  async repository() {
    const folder = await this.folder()
    if (!folder) return null
    return (await isSharedByGit(folder.root, app().platform.folders.home)) ? folder : null
  },
  async author(root) {
    const me = await readMe(dataFolder)
    const name = await authorName(dataFolder, root)
    return {
      // Whoever hasn't said their name has one on this Mac.
      name: !me.name && name === osUser() ? await accountName() : name,
      email: me.email || (await gitEmail(app(), root)) || `${osUser()}@${hostname()}`,
    }
  },
  async mergeDriver() {
    const launcher = await app().cliLauncher
    return launcher && mergeDriverCommand(launcher)
  },
  async privateOptions(root) {
    const { workspace } = app()
    if (workspace?.root !== root) throw new OtherWorkspaceError()
    return { ...(await privateOptions(workspace)), ...(await tableOptions(workspace)) }
  },
  agentBusy: async () => (await app().workspace?.history.agentRequestOpen(Date.now())) ?? false,
  send: (view) => app().push('git:sync', view),
})

async function gitEmail(app: App, root: string): Promise<string> {
  const git = await app.findGit()
  return (git && (await gitSetting({ program: git, root }, 'user.email'))) || ''
}
