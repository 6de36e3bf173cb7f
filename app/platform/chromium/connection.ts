/*
 * Carries many sessions over one pair of streams. `send` numbers each request and parks its
 * promise in `waiting`; `read` cuts the incoming bytes into messages, and `receive` settles the
 * promise with that number or, without a number, calls the event's listeners. Once either stream
 * fails or closes, `end` rejects what waits and later sends fail at once.
 */
import type { Readable, Writable } from 'node:stream'

type Values = Record<string, unknown>
interface Answer {
  id?: number
  method?: string
  params?: Values
  result?: Values
  error?: { message: string }
  sessionId?: string
}

/** One page, or the browser itself, as the developer protocol addresses it. */
export interface Session {
  send<T = Values>(method: string, params?: Values): Promise<T>
  on(method: string, listener: (params: never) => void): void
}

class BrowserGoneError extends Error {}

/** Speaks the browser's developer protocol over a private pipe: messages are JSON, each ended by a zero byte. */
export class Connection {
  private nextId = 0
  private readonly waiting = new Map<
    number,
    { resolve(result: unknown): void; reject(problem: Error): void }
  >()
  private readonly listeners = new Map<string, ((params: never) => void)[]>()
  /**
   * The start of a message whose zero byte hasn't arrived yet.
   */
  private pieces: Buffer[] = []
  private gone = false

  constructor(
    private readonly toBrowser: Writable,
    fromBrowser: Readable,
  ) {
    fromBrowser.on('data', (piece: Buffer) => this.read(piece))
    fromBrowser.on('close', () => this.end())
    toBrowser.on('error', () => this.end())
  }

  session(sessionId?: string): Session {
    return {
      send: <T>(method: string, params: Values = {}) =>
        this.send(method, params, sessionId) as Promise<T>,
      on: (method, listener) => {
        // The session is part of the key, so pages don't hear each other's events; the browser's
        // own have nothing before the space.
        const key = `${sessionId ?? ''} ${method}`
        const known = this.listeners.get(key)
        if (known) known.push(listener)
        else this.listeners.set(key, [listener])
      },
    }
  }

  private send(method: string, params: Values, sessionId?: string): Promise<unknown> {
    if (this.gone) return Promise.reject(new BrowserGoneError('The window is gone'))
    const id = ++this.nextId
    const answer = new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }))
    this.toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    return answer
  }

  /**
   * A piece may hold part of a message or several: `{"id"` and then `:1}` with a zero byte give
   * one message. Bytes are joined before decoding, so a character split between pieces stays
   * whole.
   */
  private read(piece: Buffer): void {
    let start = 0
    for (;;) {
      const end = piece.indexOf(0, start)
      if (end < 0) break
      this.pieces.push(piece.subarray(start, end))
      const text = Buffer.concat(this.pieces).toString()
      this.pieces = []
      start = end + 1
      this.receive(JSON.parse(text))
    }
    if (start < piece.length) this.pieces.push(piece.subarray(start))
  }

  private receive({ id, method, params, result, error, sessionId }: Answer): void {
    if (id !== undefined) {
      const caller = this.waiting.get(id)
      this.waiting.delete(id)
      if (error) caller?.reject(new Error(error.message))
      else caller?.resolve(result)
    } else
      for (const listener of this.listeners.get(`${sessionId ?? ''} ${method}`) ?? []) {
        try {
          listener(params as never)
        } catch (problem) {
          // What came with this message is yet to be read.
          console.error(problem)
        }
      }
  }

  private end(): void {
    // Goes up first, so that a send from now on is refused instead of waiting forever.
    this.gone = true
    for (const { reject } of this.waiting.values())
      reject(new BrowserGoneError('The window is gone'))
    this.waiting.clear()
  }
}
