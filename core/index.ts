import type { Module } from './kernel/model/module'
import type { Workspace } from './kernel/model/workspace'
import type { Neighbours } from './kernel/neighbours'
import { createWorkspaceWith, type OpenOptions, openWorkspaceWith } from './kernel/open-workspace'
import { researchModule } from './research/research-module'
import { sharing } from './sharing/neighbour'
import { setUp } from './skills/neighbour'

export type { OpenOptions } from './kernel/open-workspace'

/** What the kernel asks of areas that build on it. */
const neighbours: Neighbours = { sharing, setUp }

export const builtInModules: readonly Module[] = [researchModule]

export const openWorkspace = (root: string, options?: OpenOptions): Promise<Workspace> =>
  openWorkspaceWith(neighbours, root, options)

export const createWorkspace = (root: string, options?: OpenOptions): Promise<Workspace> =>
  createWorkspaceWith(neighbours, root, options)
