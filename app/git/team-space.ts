import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { ReadableError } from '../../core/base/errors'
import type { Workspace } from '../../core/kernel/model/workspace'
import { isThere } from '../../core/kernel/workspace-path'
import { runResearch } from '../../core/records/run-research'
import { cloneTarget, cloneWorkspace } from '../../core/sharing/git/clone-workspace'
import { shownAddress } from '../../core/sharing/git/git'
import { guardIn } from '../../core/sharing/git/guard/git-guard'
import { partTwins } from '../../core/sharing/git/pull/part-twins'
import { Repository } from '../../core/sharing/git/repository'
import { signInCommand } from '../../core/sharing/git/sign-in'
import { initRepo, requireEmptyRemote, teamRemote } from '../../core/sharing/git/team-repository'
import type { SyncResult } from '../../core/sharing/model/git-sync'
import { real, sharingOf } from '../../core/sharing/sharing'
import type { App } from '../app'
import type { WorkspaceInfo } from '../bridge/channels'
import { OtherWorkspaceError } from '../bridge/handler'
import { newWorkspaceFolder } from '../new-workspace'
import { openAsWorkspace, workspaceInfo } from '../open-workspace'

interface Shared {
  workspace: WorkspaceInfo
  sync: SyncResult
}

/** Git in the app's own folder, where no repository's settings hold. */
async function requireGit(app: App): Promise<Repository> {
  const git = await app.findGit()
  if (!git)
    throw new ReadableError('Git isn’t on this Mac yet: install Apple’s Command Line Tools first.')
  await mkdir(app.dataFolder, { recursive: true })
  return new Repository(git, app.dataFolder, guardIn(app.dataFolder))
}

/** What to type in a terminal for git to ask who the researcher is at an address. */
export const signInAt = async (app: App, address: string): Promise<string> =>
  signInCommand(await requireGit(app), address, app.dataFolder)

/** Makes a team's Workspace in Documents and sends it to the team's new repository. */
export async function startWithGit(
  app: App,
  name: string,
  pasted: string,
  study: string | null,
): Promise<Shared> {
  const outside = await requireGit(app)
  const remote = teamRemote(pasted)
  const folder = await newWorkspaceFolder(app.platform.folders.documents, name)
  await requireEmptyRemote(outside, remote, app.dataFolder)
  const before = await isThere(folder)
  const info = await orRemove(app, folder, before ? join(folder, '.git') : folder, async () => {
    await mkdir(folder, { recursive: true })
    await initRepo(outside.at(folder), remote, guardIn(app.dataFolder))
    return openAsWorkspace(app, folder, true)
  })
  const workspace = stillOpen(app, info.root)
  if (study?.trim()) await runResearch(workspace, 'createStudy', study.trim())
  stillOpen(app, info.root)
  // An agent at work elsewhere has nothing to do with this Workspace.
  return { workspace: info, sync: await app.git.sync({ byAgent: true }) }
}

/** Brings a team's Workspace to Documents, and opens it. */
export async function joinWithGit(app: App, pasted: string): Promise<WorkspaceInfo> {
  const outside = await requireGit(app)
  const remote = teamRemote(pasted)
  const target = await cloneTarget(app.platform.folders.documents, remote.address)
  await cloneWorkspace(outside, remote, target, guardIn(app.dataFolder), (now) =>
    app.push('git:cloneProgress', now),
  )
  return orRemove(app, target, target, async () => {
    await partTwins(outside.at(target), await app.git.host.author(target))
    return openAsWorkspace(app, target)
  })
}

/** Makes the open Workspace a repository of its own and sends it to the team's. */
export async function shareWithGit(
  app: App,
  workspace: Workspace,
  pasted: string,
): Promise<Shared> {
  const { root } = workspace
  if (await sharingOf(root, { home: app.platform.folders.home, git: app.findGit }))
    throw new ReadableError('This Workspace is shared already.')
  const outside = await requireGit(app)
  const remote = teamRemote(pasted)
  await requireEmptyRemote(outside, remote, app.dataFolder)
  await initRepo(outside.at(root), remote, guardIn(app.dataFolder))
  try {
    await workspace.scaffold() // what agents are told, and which files git leaves out
  } catch (problem) {
    await rm(join(root, '.git'), { recursive: true, force: true })
    throw problem
  }
  stillOpen(app, root)
  void app.git.opened()
  const info = await workspaceInfo(app, workspace)
  app.push('workspace:updated', info)
  stillOpen(app, root)
  return { workspace: info, sync: await app.git.sync() }
}

function stillOpen({ workspace }: App, root: string): Workspace {
  if (workspace?.root !== root) throw new OtherWorkspaceError()
  return workspace
}

/** What a failed step made goes again, unless its Workspace is open all the same. */
async function orRemove<T>(
  app: App,
  folder: string,
  made: string,
  step: () => Promise<T>,
): Promise<T> {
  try {
    return await step()
  } catch (problem) {
    if (app.workspace?.root !== (await real(folder)))
      await rm(made, { recursive: true, force: true })
    throw problem
  }
}

/** The open Workspace's repository, as it may be shown. */
export async function gitAddress(app: App): Promise<string | null> {
  const repo = await app.git.host.repository()
  if (repo && app.git.shown.isOff()) return null
  const address =
    repo &&
    ((await repo.ask('remote', 'get-url', 'origin')) ?? (await repo.ask('ls-remote', '--get-url')))
  return address && shownAddress(address)
}
