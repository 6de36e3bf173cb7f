import { basename } from 'node:path'
import { runProgram } from '../../core/system/run-program'

const LOOK_MS = 2000

/** A program's plain name; a login shell calls itself `-zsh`. */
export const processName = (text: string): string => basename(text.trim()).replace(/^-/, '')

/**
 * What runs in a shell, by the system's list of processes (id, parent, command): its last child,
 * else the shell itself. Null when the shell isn't listed.
 */
export function foregroundCommand(list: string, shell: number): string | null {
  let own: string | null = null
  let child: string | null = null
  for (const line of list.split('\n')) {
    const [, id, parent, command] = /^\s*(\d+)\s+(\d+)\s+(.*\S)\s*$/.exec(line) ?? []
    if (!command) continue
    if (Number(parent) === shell) child = basename(command)
    else if (Number(id) === shell) own = basename(command)
  }
  return child ?? own
}

/** The executable's name, which a program's own name for itself need not be. */
export async function lookForeground(shell: number): Promise<string | null> {
  const { code, out } = await runProgram('ps', ['-A', '-o', 'pid=,ppid=,comm='], {
    timeoutMs: LOOK_MS,
  })
  return code === 0 ? foregroundCommand(out.toString(), shell) : null
}
