import { existsSync } from 'node:fs'
import { userInfo } from 'node:os'
import { shellQuote } from '../../core/system/shell-quote'

/** The researcher's own shell. */
export const defaultShell = (env: NodeJS.ProcessEnv = process.env): string =>
  env.SHELL || userInfo().shell || '/bin/zsh'

/**
 * The profile of a login shell may set `PATH` anew, as Debian's does: then neither the researcher
 * nor an agent's hooks would find the app's own command. macOS keeps what was there.
 */
const PROFILE_KEEPS_PATH = process.platform === 'darwin'

const LOCALE = ['LC_ALL', 'LC_CTYPE', 'LANG'] as const

/**
 * What the terminal's programs are told of letters. An app that the Finder starts has no locale, and
 * ä, é and ß would come out as other signs.
 */
export const lettersOf = (env: NodeJS.ProcessEnv, system = process.platform): NodeJS.ProcessEnv =>
  system === 'darwin' && !LOCALE.some((name) => env[name]) ? { LC_CTYPE: 'UTF-8' } : {}

/** In words that every shell understands, fish too. */
const findCommandsIn = (folder: string | null): string =>
  folder && !PROFILE_KEEPS_PATH ? `export PATH=${shellQuote(folder)}:"$PATH"; ` : ''

/** Puts the prompt of a shell whose profile has been read in place of the running one. */
export const goOnAsShell = (shell: string): string =>
  `exec ${shellQuote(shell)} ${PROFILE_KEEPS_PATH ? '-l' : '-i'}`

/** Debian's `sh` can't close what has a number of two digits. */
const CLOSER = '/bin/bash'
const CLOSE_OTHERS =
  'for open in $(cd /proc/$$/fd && echo *); do [ "$open" -gt 2 ] && eval "exec $open>&-"; done; exec "$0" "$@"'

/**
 * The program and its arguments for a shell that sees its own terminal only: on Linux it would be
 * handed the app's side of every other, and could read and type there.
 */
export const onItsOwn = (shell: string, args: string[]): [program: string, args: string[]] =>
  process.platform === 'linux' && existsSync(CLOSER)
    ? [CLOSER, ['-p', '-c', CLOSE_OTHERS, shell, ...args]]
    : [shell, args]

/** How the shell is started, to run a command or to wait for one; it finds the folder's commands. */
export function shellArguments(
  shell: string,
  commandFolder: string | null,
  command?: string,
): string[] {
  const prepare = findCommandsIn(commandFolder)
  if (command !== undefined) return ['-l', '-i', '-c', prepare + command]
  return prepare ? ['-l', '-c', prepare + goOnAsShell(shell)] : ['-l']
}
