import { mergeDriverCommand } from '../../core/sharing/git/merge-driver'
import { Repository } from '../../core/sharing/git/repository'
import { authorName, type Me, readMe } from '../../core/sharing/identity'
import type { SyncView } from '../../core/sharing/model/git-sync'
import { sharingOf } from '../../core/sharing/sharing'
import type { App } from '../app'
import { OtherWorkspaceError } from '../bridge/handler'

/** An interrupted agent never says that it has ended: after this long its request counts as over. */
const AGENT_REQUEST_MS = 2 * 60 * 60_000

/** What git's side of a Workspace asks of the app. */
export interface GitHost {
  /** The open Workspace's folder. */
  root(): string | null
  /** Null unless the open Workspace is shared through git and there is a git program. */
  repository(): Promise<Repository | null>
  /** Whose name commits carry. */
  author(root: string): Promise<Me>
  /** The command line that merges text files; null without the launcher. */
  mergeDriver(): Promise<string | null>
  /** What must never be committed. Fails once another Workspace is open. */
  privateDocuments(root: string): Promise<unknown[]>
  /** The agent is in the middle of a request. */
  agentBusy(): Promise<boolean>
  /** Brings a file of the Workspace to the front. */
  show(path: string): Promise<void>
  send(view: SyncView): void
}

export const createGitHost = (app: App): GitHost => ({
  root: () => app.workspace?.root ?? null,
  async repository() {
    const { workspace, findGit } = app
    if (!workspace) return null
    const { root } = workspace
    const shared = await sharingOf(root, { home: app.platform.folders.home, git: findGit })
    const git = shared?.via === 'git' && shared.git ? await findGit() : null
    return git ? new Repository(git, root) : null
  },
  async author(root) {
    const name = await authorName(app.dataFolder, root)
    const { email } = await readMe(app.dataFolder)
    return { name, email: email || (await gitEmail(app, root)) }
  },
  async mergeDriver() {
    const launcher = await app.cliLauncher
    return launcher && mergeDriverCommand(launcher)
  },
  async privateDocuments(root) {
    if (app.workspace?.root !== root) throw new OtherWorkspaceError()
    return (await app.workspace.privateStore()).documents()
  },
  agentBusy: async () =>
    (await app.workspace?.history.agentRequestOpen(Date.now(), AGENT_REQUEST_MS)) ?? false,
  async show(path) {
    const target = await app.workspace?.locate(path).catch(() => null)
    if (target) app.push('app:navigate', target)
  },
  send: (view) => app.push('git:sync', view),
})

async function gitEmail(app: App, root: string): Promise<string> {
  const git = await app.findGit()
  return (git && (await new Repository(git, root).ask('config', 'user.email'))) || ''
}
