import type { CliIo } from '../core/kernel/model/module'

/** What a command of the tool knows of the shell it was typed in. */
export interface Environment extends CliIo {
  env: Record<string, string | undefined>
  /** How wide the terminal is that the output goes to; undefined when it goes elsewhere. */
  columns?(): number | undefined
  /** All of standard input; empty when that is a terminal. */
  stdin(): Promise<string>
}

export interface Typed extends Environment {
  name: string
  args: string[]
  /** The folder given with `--workspace`. */
  folder?: string
}

/** A command that was typed in a Workspace. */
export interface TypedInWorkspace extends Typed {
  /** The Workspace's folder, as the shell names it. */
  root: string
}
