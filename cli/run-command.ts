/*
 * Finds the code for a command and loads it only then. The checks go from least to most needed:
 * `merge-driver` runs without a Workspace, the validate hook finds its own, some commands need
 * just the root, and the others get an opened Workspace.
 */
import { resolve } from 'node:path'
import { UsageError } from '../core/base/command-line'
import { findRoot } from '../core/kernel/find-root'
import type { Workspace } from '../core/kernel/model/workspace'
import { answering } from './answering'
import type { Typed, TypedInWorkspace } from './environment'

// The code of a command is loaded when it runs.

type InFolder = (call: TypedInWorkspace) => Promise<number>
/**
 * The Workspace is closed once the promise settles, so nothing may use it afterwards.
 */
type InWorkspace = (workspace: Workspace, call: TypedInWorkspace) => Promise<number>

const inFolder: Record<string, InFolder> = {
  focus: async (call) => (await import('./commands/focus')).focusCommand(call),
  sync: async (call) => (await import('./commands/sync')).syncCommand(call),
}

/**
 * `open` and `seek` share their code; the `name` in the call tells them apart.
 */
const inWorkspace: Record<string, InWorkspace> = {
  validate: async (...call) => (await import('./commands/validate')).validateCommand(...call),
  open: async (...call) => (await import('./commands/navigate')).navigateCommand(...call),
  seek: async (...call) => (await import('./commands/navigate')).navigateCommand(...call),
  history: async (...call) => (await import('./commands/history')).historyCommand(...call),
  undo: async (...call) => (await import('./commands/undo')).undoCommand(...call),
}

/**
 * Takes the names in neither table, such as `studies`.
 */
const moduleCommand: InWorkspace = async (...call) =>
  (await import('./commands/module-command')).moduleCommand(...call)

/** Runs a command that exists, and gives its exit code. */
export const runCommand = (typed: Typed): Promise<number> =>
  answering(typed, async () => {
    const { name, args, folder, cwd } = typed
    if (name === 'merge-driver') {
      const { answerMergeDriver } = await import('./commands/merge-driver')
      return answerMergeDriver(typed)
    }
    // Must precede the search below: the hook answers 0 where there is no Workspace, while a typed
    // command fails.
    if (name === 'validate' && args.includes('--hook')) {
      const { validateHook } = await import('./hooks/validate-hook')
      return validateHook(typed)
    }
    const start = folder ?? cwd
    // A relative `--workspace` counts from the shell's folder: `../b` typed in `/w/a` gives
    // `/w/b`.
    const root = await findRoot(resolve(cwd, start))
    if (!root)
      throw new UsageError(
        `Not inside a Quillmoor Workspace: ${start}\nRun quillmoor from the Workspace folder, or pass --workspace <folder>.`,
      )
    const call: TypedInWorkspace = { ...typed, root }
    if (inFolder[name]) return inFolder[name](call)
    const { openHere } = await import('./open-here')
    const work = inWorkspace[name] ?? moduleCommand
    return openHere(root, typed, (workspace) => work(workspace, call))
  })
