import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process'
import { AnalysisError } from '../../../records/model/errors'
import { ALONE, rEnvironment } from '../rscript'
import type { RunFolder } from '../run-folder'

// A marker line begins with a line break of its own: what R printed before may lack one.
const READY = /\n\x1eQM ready (\S+)\n/
const DONE = '\n\x1eQM done\n'

const TIME_TO_STOP_MS = 2000
/** How long a process that ended may go on printing, through programs it started. */
const LAST_OUTPUT_MS = 200
/** An endless loop that prints would fill the app's memory. */
const MOST_OUTPUT = 64 * 1024 * 1024

/** A live R that reads requests and answers each up to a marker. */
export class RProcess {
  /** R's own; null until it is ready. */
  version: string | null = null
  /** What it wrote to standard error since this was last emptied. */
  complaints = ''
  /** Fails when R can't start or ends first. */
  readonly ready: Promise<void>
  /** Resolves when it is gone, for whatever reason. */
  readonly ended: Promise<void>
  private readonly child: ChildProcessWithoutNullStreams
  private output = ''
  private reply: ((text: string | null) => void) | null = null
  private isReady = () => {}

  constructor(rscript: string, { runner, env }: RunFolder, cwd: string) {
    const child = spawn(rscript, [...ALONE, runner], {
      cwd,
      env: rEnvironment({ ...process.env, ...env }),
    })
    this.child = child
    child.stdin.on('error', () => undefined) // it ended, which `ended` tells
    child.stdout.setEncoding('utf8').on('data', (text: string) => this.printed(text))
    child.stderr.setEncoding('utf8').on('data', (text: string) => {
      this.complaints += text
    })
    child.on('exit', () => {
      setTimeout(() => {
        for (const output of [child.stdout, child.stderr]) output.destroy()
      }, LAST_OUTPUT_MS)
    })
    this.ended = new Promise((resolve) => child.on('close', () => resolve()))
    this.ready = new Promise((resolve, reject) => {
      this.isReady = resolve
      child.on('error', ({ message }) =>
        reject(new AnalysisError(`Can't start R (${rscript}): ${message}`)),
      )
      child.on('close', (code) => reject(this.endedEarly(code ?? 1)))
    })
    this.ready.catch(() => undefined) // told to whoever asks
    void this.ended.then(() => this.reply?.(null))
  }

  /** What R answers, markers included; null when it ended instead. */
  async ask(request: string): Promise<string | null> {
    this.complaints = ''
    const reply = new Promise<string | null>((resolve) => {
      this.reply = resolve
    })
    this.child.stdin.write(request)
    const text = await Promise.race([reply, this.ended.then(() => null)])
    this.reply = null
    return text
  }

  async stop(): Promise<void> {
    const { child } = this
    child.stdin.end()
    child.kill('SIGTERM')
    const timer = setTimeout(() => child.kill('SIGKILL'), TIME_TO_STOP_MS)
    await this.ended
    clearTimeout(timer)
  }

  private printed(text: string): void {
    // The marker may come in two pieces.
    const from = Math.max(0, this.output.length - DONE.length)
    this.output += text
    if (this.version === null) {
      const ready = READY.exec(this.output)
      if (!ready) return
      this.version = ready[1]!
      this.output = this.output.slice(ready.index + ready[0].length)
      this.isReady()
      return
    }
    const end = this.output.indexOf(DONE, from)
    if (end >= 0 && this.reply) {
      this.reply(this.output.slice(0, end + 1))
      this.output = this.output.slice(end + DONE.length)
    } else if (this.output.length > MOST_OUTPUT) this.child.kill('SIGKILL')
  }

  private endedEarly(code: number): AnalysisError {
    const lines = this.complaints.split('\n').filter((line) => line.trim())
    return new AnalysisError(
      lines.length > 0
        ? `R stopped before it was ready: ${lines.slice(-3).join(' ')}.`
        : `R stopped before it was ready (exit code ${code}).`,
    )
  }
}
