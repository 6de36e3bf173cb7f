import { ReadableError } from './errors'

/** Exit codes of the `quillmoor` tool. */
export const FAILED = 1
export const USAGE = 2
export const NO_APP = 3

/** The command can't run as it was typed. */
export class UsageError extends ReadableError {}

export const positional = (args: readonly string[]): string[] =>
  args.filter((arg) => !arg.startsWith('--'))

/** Takes `--name value` out of the arguments for each of the names; the last one counts. */
export function options<Name extends string>(
  args: readonly string[],
  names: readonly Name[],
): { values: Partial<Record<Name, string>>; rest: string[] } {
  const values: Partial<Record<Name, string>> = {}
  const rest: string[] = []
  for (let at = 0; at < args.length; at++) {
    const arg = args[at]!
    const name = names.find((each) => arg === `--${each}`)
    if (!name) {
      rest.push(arg)
      continue
    }
    const value = args[++at]
    if (value === undefined || value.startsWith('--'))
      throw new UsageError(`--${name} needs a value.`)
    values[name] = value
  }
  return { values, rest }
}
