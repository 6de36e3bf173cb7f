/*
 * Gathers what callers need to open or create a Workspace, and its modules.
 */
import type { Module } from './kernel/model/module'
import { researchModule } from './research-module'

export type { OpenOptions } from './kernel/open-workspace'
export { createWorkspace, openWorkspace } from './workspaces'

export const builtInModules: readonly Module[] = [researchModule]
