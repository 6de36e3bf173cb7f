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

/** In words that every shell understands, fish too. */
const findCommandsIn = (folder: string | null): string =>
  folder && !PROFILE_KEEPS_PATH ? `export PATH=${shellQuote(folder)}:"$PATH"; ` : ''

/** Puts the prompt of a shell whose profile has been read in place of the running one. */
export const goOnAsShell = (shell: string): string =>
  `exec ${shellQuote(shell)} ${PROFILE_KEEPS_PATH ? '-l' : '-i'}`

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
