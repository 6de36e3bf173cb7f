/*
 * Turns the typed arguments into one command and its exit code. Help and the history hook are
 * answered right here; the rest goes to `runLater`, which loads its code on demand. Both outputs
 * are wrapped on the way in, so a command's text passes through `printable` whoever writes it.
 */
import { UsageError } from '../core/base/command-line'
import { RESEARCH_COMMANDS } from '../core/research/cli/command-texts'
import { answering } from './answering'
import type { Environment } from './environment'
import { help, helpFor, KERNEL_COMMANDS } from './help'
import { historyHook } from './hooks/history-hook'
import { runLater } from './run-later'

const asksForHelp = (arg: string): boolean => arg === '--help' || arg === '-h'

/** Line breaks and tabs are the tool's own layout. */
const CONTROL = /[\0-\x08\x0b-\x1f\x7f-\x9f]/g

/** A name in a file could otherwise give the reader's terminal orders. */
export const printable = (text: string): string => text.replace(CONTROL, '')

/** Runs one command and gives its exit code. */
export const main = (typed: readonly string[], { out, err, ...shell }: Environment) =>
  run(typed, {
    ...shell,
    out: (text) => out(printable(text)),
    err: (text) => err(printable(text)),
  })

const run = (typed: readonly string[], environment: Environment): Promise<number> =>
  answering(environment, async () => {
    // Comes first, since the option may precede the command: `--workspace w validate a` leaves
    // `validate a`, and `validate` becomes the name.
    const { folder, rest } = takeWorkspace(typed)
    const [name = 'help', ...args] = rest
    if (name === 'help' || asksForHelp(name)) {
      environment.out(help(RESEARCH_COMMANDS, environment.columns?.()))
      return 0
    }
    // Names are checked here because `runCommand` hands a name it doesn't list to the modules.
    const command = [...KERNEL_COMMANDS, ...RESEARCH_COMMANDS].find((each) => each.name === name)
    if (!command)
      throw new UsageError(`Unknown command: ${name}. Run \`quillmoor help\` for the list.`)
    if (args.some(asksForHelp)) {
      environment.out(helpFor(command, environment.columns?.()))
      return 0
    }
    // The word after `--hook` is the kind, undefined when nothing follows.
    const hook = args.indexOf('--hook')
    if (name === 'history' && hook >= 0)
      return historyHook(args[hook + 1], await environment.stdin(), environment)
    return runLater({ ...environment, name, args, folder })
  })

/** `--workspace <folder>` may stand anywhere. */
function takeWorkspace(args: readonly string[]): { folder?: string; rest: readonly string[] } {
  const at = args.indexOf('--workspace')
  return at < 0 ? { rest: args } : { folder: args[at + 1], rest: args.toSpliced(at, 2) }
}
