import type { ChildProcessWithoutNullStreams } from 'node:child_process'
import { AnalysisError } from '../../../records/model/errors'
import { startBusyProgram, stopBusyProgram } from '../../../system/busy-program'
import { ALONE, rEnvironment } from '../rscript'
import type { RunFolder } from '../run-folder'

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
  /** Since the last marker, in the pieces it came in: a loop may print a million lines. */
  private output: string[] = []
  private size = 0
  /** As much of its end as a marker may begin in. */
  private tail = ''
  private reply: ((text: string | null) => void) | null = null
  private isReady = () => {}
  // A marker line begins with a line break of its own: what R printed before may lack one.
  private readonly readyMark: RegExp
  private readonly doneMark: string

  /** `marker` begins the lines between what R prints. It is this process's secret: an answer may look like any other. */
  constructor(
    rscript: string,
    { runner, env }: RunFolder,
    cwd: string,
    readonly marker: string,
  ) {
    this.readyMark = new RegExp(`\\n${marker} ready (\\S+)\\n`)
    this.doneMark = `\n${marker} done\n`
    const child = startBusyProgram(rscript, [...ALONE, runner], {
      cwd,
      env: rEnvironment({ ...process.env, ...env }),
    })
    this.child = child
    child.stdin.on('error', () => undefined) // it ended, which `ended` tells
    child.stdout.setEncoding('utf8').on('data', (text: string) => this.printed(text))
    child.stderr.setEncoding('utf8').on('data', (text: string) => {
      this.complaints += text
      if (this.complaints.length > MOST_OUTPUT) stopBusyProgram(this.child)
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
    this.restart('')
    const reply = new Promise<string | null>((resolve) => {
      this.reply = resolve
    })
    this.child.stdin.write(request)
    const text = await Promise.race([reply, this.ended.then(() => null)])
    this.reply = null
    return text
  }

  async stop(): Promise<void> {
    this.child.stdin.end()
    stopBusyProgram(this.child)
    await this.ended
  }

  private printed(text: string): void {
    const end = this.tail + text
    this.keep(text)
    if (this.version === null) {
      const output = this.output.join('')
      const ready = this.readyMark.exec(output)
      if (!ready) return
      this.version = ready[1]!
      this.restart(output.slice(ready.index + ready[0].length))
      this.isReady()
    } else if (this.reply && end.includes(this.doneMark)) {
      const output = this.output.join('')
      const at = output.indexOf(this.doneMark, output.length - end.length)
      this.reply(output.slice(0, at + 1))
      this.restart(output.slice(at + this.doneMark.length))
    } else if (this.size > MOST_OUTPUT) stopBusyProgram(this.child)
  }

  private keep(text: string): void {
    this.output.push(text)
    this.size += text.length
    this.tail = (this.tail + text).slice(-this.doneMark.length)
  }

  private restart(text: string): void {
    this.output = []
    this.size = 0
    this.tail = ''
    this.keep(text)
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
