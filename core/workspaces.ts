import type { Workspace } from './kernel/model/workspace'
import type { Neighbours } from './kernel/neighbours'
import { createWorkspaceWith, type OpenOptions, openWorkspaceWith } from './kernel/open-workspace'
import { createTeam } from './sharing/team'
import { setUp } from './skills/neighbour'

/** What the kernel asks of areas that build on it. */
const neighbours: Neighbours = { team: createTeam, setUp }

/** Without modules here: what only records changes starts in half the time. */
export const openWorkspace = (root: string, options?: OpenOptions): Promise<Workspace> =>
  openWorkspaceWith(neighbours, root, options)

export const createWorkspace = (root: string, options?: OpenOptions): Promise<Workspace> =>
  createWorkspaceWith(neighbours, root, options)
