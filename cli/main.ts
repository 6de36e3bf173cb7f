import { resolve } from 'node:path'
import { FAILED, USAGE, UsageError } from '../core/base/command-line'
import { messageOf } from '../core/base/errors'
import { findRoot } from '../core/kernel/find-root'
import type { Workspace } from '../core/kernel/model/workspace'
import { researchCli } from '../core/research/cli/commands'
import type { Call, Environment } from './environment'
import { help, helpFor, KERNEL_COMMANDS } from './help'

// The code of a command is loaded when it runs: agents wait for three of these at every edit.

type InFolder = (call: Call) => Promise<number>
type InWorkspace = (workspace: Workspace, call: Call) => Promise<number>

const inFolder: Record<string, InFolder> = {
  focus: async (call) => (await import('./commands/focus')).focusCommand(call),
  sync: async (call) => (await import('./commands/sync')).syncCommand(call),
}

const inWorkspace: Record<string, InWorkspace> = {
  validate: async (...call) => (await import('./commands/validate')).validateCommand(...call),
  open: async (...call) => (await import('./commands/navigate')).navigateCommand(...call),
  seek: async (...call) => (await import('./commands/navigate')).navigateCommand(...call),
  history: async (...call) => (await import('./commands/history')).historyCommand(...call),
  undo: async (...call) => (await import('./commands/undo')).undoCommand(...call),
}

const moduleCommand: InWorkspace = async (...call) =>
  (await import('./commands/module-command')).moduleCommand(...call)

/** Runs one command and gives its exit code. */
export async function main(args: readonly string[], environment: Environment): Promise<number> {
  try {
    return await dispatch(args, environment)
  } catch (problem) {
    environment.err(messageOf(problem))
    return problem instanceof UsageError ? USAGE : FAILED
  }
}

const asksForHelp = (arg: string): boolean => arg === '--help' || arg === '-h'

async function dispatch(typed: readonly string[], environment: Environment): Promise<number> {
  const { folder, rest } = takeWorkspace(typed)
  const [name = 'help', ...args] = rest
  if (name === 'help' || asksForHelp(name)) {
    environment.out(help(researchCli))
    return 0
  }
  const command = [...KERNEL_COMMANDS, ...researchCli].find((each) => each.name === name)
  if (!command)
    throw new UsageError(`Unknown command: ${name}. Run \`quillmoor help\` for the list.`)
  if (args.some(asksForHelp)) {
    environment.out(helpFor(command))
    return 0
  }
  if (name === 'merge-driver') {
    const { mergeDriverCommand } = await import('./commands/merge-driver')
    return mergeDriverCommand(args, environment)
  }
  const hook = args.indexOf('--hook')
  if (name === 'history' && hook >= 0) {
    const { historyHook } = await import('./hooks/history-hook')
    return historyHook(args[hook + 1], await environment.stdin(), environment)
  }
  if (name === 'validate' && hook >= 0) {
    const { validateHook } = await import('./hooks/validate-hook')
    return validateHook(folder, await environment.stdin(), environment)
  }

  const start = folder ?? environment.cwd
  const root = await findRoot(resolve(environment.cwd, start))
  if (!root)
    throw new UsageError(
      `Not inside a Quillmoor Workspace: ${start}\nRun quillmoor from the Workspace folder, or pass --workspace <folder>.`,
    )
  const call: Call = { ...environment, name, args, root }
  if (inFolder[name]) return inFolder[name](call)
  const work = inWorkspace[name] ?? moduleCommand
  const { openHere } = await import('./open-here')
  return openHere(root, environment, (workspace) => work(workspace, call))
}

/** `--workspace <folder>` may stand anywhere. */
function takeWorkspace(args: readonly string[]): { folder?: string; rest: readonly string[] } {
  const at = args.indexOf('--workspace')
  return at < 0 ? { rest: args } : { folder: args[at + 1], rest: args.toSpliced(at, 2) }
}
