/*
 * Runs a built script by name from one folder, either as a command line to be launched elsewhere
 * or as a forked child reached over IPC. A child's stdout is dropped, its stderr is kept as a
 * bounded tail, and ended hands that tail over with the exit code; it resolves on failure too and
 * never rejects.
 */
import { fork } from 'node:child_process'
import { join } from 'node:path'
import type { ScriptMode } from '../platform'

const ERROR_TAIL = 64 * 1024

/** The app's built scripts run on the same Node as the app. */
export const scriptMode = (folder: string): ScriptMode => ({
  command: (script) => ({
    program: process.execPath,
    args: [join(folder, `${script}.js`)],
    env: {},
  }),
  start(script, { env, onMessage }) {
    const child = fork(join(folder, `${script}.js`), {
      env: { ...process.env, ...env },
      execArgv: [],
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
    })
    let errors = ''
    child.stderr?.on('data', (piece: Buffer) => {
      // Keeps the last 65,536 characters, so a noisy child can't grow this without bound.
      errors = (errors + piece).slice(-ERROR_TAIL)
    })
    if (onMessage) child.on('message', onMessage)
    const ended = new Promise<{ code: number | null; errors: string }>((resolve) => {
      // A child that couldn't be spawned may give no close, so this settles the promise too;
      // whichever comes first counts.
      child.on('error', (problem) => resolve({ code: null, errors: problem.message }))
      child.on('close', (code) => resolve({ code, errors }))
    })
    return {
      send: (message) => void child.send(message as never, () => undefined),
      ended,
      stop: () => void child.kill('SIGKILL'),
    }
  },
})
