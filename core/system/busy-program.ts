import {
  type ChildProcess,
  type ChildProcessWithoutNullStreams,
  type SpawnOptionsWithoutStdio,
  spawn,
} from 'node:child_process'

const TIME_TO_STOP_MS = 2000
/** Windows ends what a process started with it. */
const hasGroups = process.platform !== 'win32'

/**
 * Starts a program that may be busy for ever, as may others that it starts in turn. They end once
 * this process has gone, even when it was killed. A busy program never looks whether anybody still
 * reads what it writes. So a shell waits beside it for something that never comes: the system
 * closes its input with this process.
 */
export function startBusyProgram(
  program: string,
  args: readonly string[],
  options: SpawnOptionsWithoutStdio,
): ChildProcessWithoutNullStreams {
  const child = spawn(program, args, { ...options, detached: hasGroups })
  if (!child.pid || !hasGroups) return child
  const watch = spawn('/bin/sh', ['-c', 'read -r _ || kill -9 "-$0"', `${child.pid}`], {
    stdio: ['pipe', 'ignore', 'ignore'],
    detached: true, // what ends a whole terminal mustn't end it first
  })
  watch.on('error', () => undefined) // then nobody watches, and the program works all the same
  child.once('exit', () => watch.kill())
  return child
}

/** Asks it to stop, and ends all that it started with it, once it has or after a moment. */
export function stopBusyProgram(program: ChildProcess): void {
  if (program.killed) return
  const end = () => {
    clearTimeout(timer)
    endAll(program)
  }
  const timer = setTimeout(end, TIME_TO_STOP_MS)
  if (program.kill()) program.once('exit', end)
  else end()
}

function endAll(program: ChildProcess): void {
  if (!hasGroups) return void program.kill('SIGKILL')
  try {
    process.kill(-program.pid!, 'SIGKILL')
  } catch {
    // None is left.
  }
}
