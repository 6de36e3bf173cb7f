import { setTimeout as wait } from 'node:timers/promises'
import { errorKind, messageOf } from '../../core/base/errors'
import { whileShowing } from '../../core/kernel/looks'
import { watchFiles } from '../../core/kernel/unreadable-files'
import type { App } from '../app'
import { plainProblem } from '../plain-problem'
import type { AppWindow } from '../platform/platform'
import { type Channel, channels, type EventArgs, type EventName } from './channels'
import {
  type MainMessage,
  type PageMessage,
  type PageRequest,
  packValues,
  unpackValues,
} from './channels/envelope'
import {
  type Handler,
  type HandlerCall,
  NoWorkspaceError,
  OtherWorkspaceError,
  PageGoneError,
} from './handler'

export type AllHandlers = { [C in Channel]: Handler<C> }
type AnyHandler = (call: HandlerCall, ...args: unknown[]) => unknown

/** One frame: more pushes would only be drawn together. */
const FRAME_MS = 16
/** A page that doesn't answer mustn't keep the next Workspace from opening. */
const SAVE_MS = 10_000

/** The main process's end of the bridge. */
export class Bridge {
  private readonly running = new Set<Promise<void>>()
  /** Counts the pages shown: what one asked for is nothing to the next. */
  private page = 0
  private readonly terminalText = new Map<number, string>()
  private frame: NodeJS.Timeout | undefined
  private saved: () => void = () => undefined

  constructor(
    private readonly app: App,
    private readonly handlers: AllHandlers,
  ) {}

  serve(window: AppWindow): void {
    window.onNewPage(() => {
      this.page++
    })
    window.onMessage((text) => {
      this.app.platform.updater?.cameUp()
      this.receive(JSON.parse(text))
    })
  }

  /** Dropped while there is no window. Terminal text is joined for one frame. */
  push<E extends EventName>(event: E, ...args: EventArgs<E>): void {
    if (event === 'terminal:data') {
      const [id, text] = args as unknown as EventArgs<'terminal:data'>
      this.terminalText.set(id, (this.terminalText.get(id) ?? '') + text)
      this.frame ??= setTimeout(() => this.sendTerminalText(), FRAME_MS)
      return
    }
    // What is told about a terminal comes after its text.
    this.sendTerminalText()
    this.sendEvent(event, args)
  }

  /** Resolves once no request is being answered. */
  async idle(): Promise<void> {
    while (this.running.size) await Promise.all(this.running)
  }

  /** Has the page save what is being written, and waits until that is done. */
  async lastSaves(): Promise<void> {
    if (!this.app.window) return
    const earlier = new Set(this.running)
    const asked = new Promise<void>((resolve) => {
      this.saved = resolve
    })
    this.send({ save: true })
    const saved = asked.then(() =>
      Promise.all([...this.running].filter((request) => !earlier.has(request))),
    )
    await Promise.race([saved, wait(SAVE_MS, undefined, { ref: false })])
  }

  private sendTerminalText(): void {
    clearTimeout(this.frame)
    this.frame = undefined
    for (const [id, text] of this.terminalText) this.sendEvent('terminal:data', [id, text])
    this.terminalText.clear()
  }

  private sendEvent(event: string, args: unknown[]): void {
    const told = event === 'workspace:opened' && { workspace: this.app.workspaceNumber }
    this.send({ event, args: packValues(args), ...told })
  }

  private receive(message: PageMessage): void {
    if ('saved' in message) this.saved()
    else this.serveRequest(message)
  }

  private serveRequest({ id, channel, args, workspace, shows }: PageRequest): void {
    const call = this.callFor(workspace)
    const { page } = this
    const reply = (message: MainMessage) => {
      if (page === this.page) this.send(message)
    }
    // One-way sends act in the order they came: their handlers run before the next message is read.
    const answer = () => this.answer(call, channel, unpackValues(args))
    const work = watchFiles(() => (shows ? whileShowing(answer) : answer())).then(
      ({ result, unreadable }) => {
        if (id === undefined) return
        const missing = unreadable.length > 0 && { unreadable }
        reply({ id, result: packValues([result]), workspace: call.answersFor, ...missing })
      },
      (problem) => {
        if (id !== undefined) reply({ id, error: plainProblem(problem), kind: errorKind(problem) })
        else console.error(`${channel} failed: ${messageOf(problem)}`)
      },
    )
    this.running.add(work)
    void work.finally(() => this.running.delete(work))
  }

  private async answer(call: HandlerCall, channel: string, args: unknown[]): Promise<unknown> {
    if (!Object.hasOwn(channels, channel)) throw new Error(`Unknown request: ${channel}`)
    const handler = this.handlers[channel as Channel] as AnyHandler
    return handler(call, ...args)
  }

  private callFor(meant: number): HandlerCall {
    const { app, page } = this
    const isCurrent = () => meant === app.workspaceNumber
    const workspace = () => {
      if (!app.workspace) throw new NoWorkspaceError()
      if (!isCurrent()) throw new OtherWorkspaceError()
      return app.workspace
    }
    return {
      app,
      workspace,
      workspaceIfOpen: () => (isCurrent() ? app.workspace : null),
      terminalFolder: () => {
        if (page !== this.page) throw new PageGoneError()
        return workspace().root
      },
    }
  }

  private send(message: MainMessage): void {
    this.app.window?.send(JSON.stringify(message))
  }
}
