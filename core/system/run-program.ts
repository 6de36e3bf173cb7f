import { spawn } from 'node:child_process'
import { StringDecoder } from 'node:string_decoder'
import { startBusyProgram, stopBusyProgram } from './busy-program'

export interface ProgramOptions {
  cwd?: string
  env?: NodeJS.ProcessEnv
  /** Stops the program when raised. */
  signal?: AbortSignal
  /** It may be busy for ever: see `startBusyProgram`. */
  mayBeBusy?: boolean
  timeoutMs?: number
  /** Nobody answers it: it can't ask in the terminal that the app was started from. */
  unattended?: boolean
  input?: string | Uint8Array
  /** Output beyond this ends the program; 64 MiB when absent. */
  maxBytes?: number
  onOutput?: (text: string) => void
  /** Gets the output instead of the result, however much it is. */
  onBytes?: (piece: Buffer) => void
  onError?: (text: string) => void
}

export interface ProgramResult {
  /** Null when it couldn't start or was stopped. */
  code: number | null
  out: Buffer
  /** The last part of what it wrote to standard error. */
  err: string
  /** Why there is no exit code. */
  stopped?: 'not-started' | 'timeout' | 'aborted' | 'too-much-output' | 'killed'
}

const ERROR_TAIL = 64 * 1024

/** Runs a program with its arguments as a list and never fails: the result says how it ended. */
export function runProgram(
  program: string,
  args: readonly string[],
  options: ProgramOptions = {},
): Promise<ProgramResult> {
  const { cwd, env, signal, timeoutMs, input, maxBytes = 64 * 1024 * 1024 } = options
  return new Promise((resolve) => {
    const out: Buffer[] = []
    let size = 0
    let err = ''
    let stopped: ProgramResult['stopped']
    const stop = (why: ProgramResult['stopped']) => {
      stopped ??= why
      if (options.mayBeBusy || options.unattended) stopBusyProgram(child)
      else child.kill('SIGKILL')
    }
    const start = options.mayBeBusy ? startBusyProgram : spawn
    const child = start(program, args, { cwd, env, detached: options.unattended ?? false })
    const timer = timeoutMs ? setTimeout(() => stop('timeout'), timeoutMs) : undefined
    const aborted = () => stop('aborted')
    if (signal?.aborted) aborted()
    signal?.addEventListener('abort', aborted, { once: true })
    const [said, complained] = [new StringDecoder(), new StringDecoder()]
    child.stdout.on('data', (piece: Buffer) => {
      if (options.onBytes) return options.onBytes(piece)
      size += piece.length
      if (size > maxBytes) stop('too-much-output')
      else out.push(piece)
      options.onOutput?.(said.write(piece))
    })
    child.stderr.on('data', (piece: Buffer) => {
      const text = complained.write(piece)
      err = (err + text).slice(-ERROR_TAIL)
      options.onError?.(text)
    })
    const end = (code: number | null) => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', aborted)
      resolve({
        code: stopped ? null : code,
        out: Buffer.concat(out),
        err,
        ...(stopped || code === null ? { stopped: stopped ?? 'killed' } : {}),
      })
    }
    child.on('error', (problem) => {
      err ||= problem.message
      stopped ??= 'not-started'
      end(null)
    })
    // What a stopped program started itself may hold its output open for long.
    child.on('exit', () => {
      if (stopped) for (const output of [child.stdout, child.stderr]) output.destroy()
    })
    child.on('close', end)
    // A program that ends without reading its input is no error of ours.
    child.stdin.on('error', () => undefined)
    child.stdin.end(input)
  })
}
