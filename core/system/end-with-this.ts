import { type ChildProcess, spawn } from 'node:child_process'

/**
 * Ends a program that this process started once this process has gone, even when it was killed.
 * A busy program never looks whether anybody still reads what it writes. So a shell waits beside it
 * for something that never comes: the system closes its input with this process.
 */
export function endWithThis(program: ChildProcess): void {
  // Windows ends what a process started with it.
  if (!program.pid || process.platform === 'win32') return
  const watch = spawn('/bin/sh', ['-c', 'read -r _ || kill -9 "$0"', `${program.pid}`], {
    stdio: ['pipe', 'ignore', 'ignore'],
    detached: true, // what ends a whole terminal mustn't end it first
  })
  watch.on('error', () => undefined) // then nobody watches, and the program works all the same
  program.once('exit', () => watch.kill())
}
