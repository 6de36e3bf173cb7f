import type { Session } from './connection'

/** What the page finds in its global scope; `ui/bridge/link.ts` is the other end. */
const lanes = ['bridge', 'desktop'] as const
export type Lane = (typeof lanes)[number]

/** Longer texts travel in pieces: the developer protocol is more than twice as fast with these. */
const PIECE = 65_536

function* piecesOf(text: string): Generator<string> {
  let start = 0
  while (start < text.length) {
    let end = start + PIECE
    // Half of a surrogate pair wouldn't arrive.
    if ((text.codePointAt(end - 1) ?? 0) > 0xffff) end++
    yield text.slice(start, end)
    start = end
  }
}

/** Runs before the page's own scripts, in every frame. */
const prepare = (page: string) => `
  globalThis.quillmoorInbox = { ${lanes.map((lane) => `${lane}: []`).join(', ')} }
  globalThis.quillmoorPieces = []
  globalThis.quillmoorLastInput = Date.now()
  for (const type of ['keydown', 'pointerdown', 'pointermove', 'wheel'])
    addEventListener(type, () => { quillmoorLastInput = Date.now() }, { capture: true, passive: true })
  window.open = () => null
  // Requests can be refused, but a page made of data or a blob needs none.
  if (window === top) navigation.addEventListener('navigate', (event) => {
    if (event.destination.url.split('#')[0] !== ${JSON.stringify(page)}) event.preventDefault()
  })`

interface Context {
  id: number
  origin: string
  auxData: { frameId: string; isDefault: boolean }
}

/**
 * Carries texts between the main process and the app's own page. A binding is visible in every
 * embedded frame too, so only the window's main frame is heard, and only while it shows our page.
 */
export class PageLink {
  private context: number | null = null
  private page = ''
  private readonly listeners = new Map<Lane, (text: string) => void>()

  constructor(
    private readonly session: Session,
    private readonly frameId: string,
    private readonly address: string,
  ) {}

  async open(): Promise<void> {
    const { session } = this
    session.on('Page.frameNavigated', ({ frame }: { frame: { id: string; url: string } }) => {
      if (frame.id === this.frameId) this.page = frame.url
    })
    session.on('Runtime.executionContextCreated', ({ context }: { context: Context }) => {
      if (context.auxData.frameId === this.frameId && context.auxData.isDefault)
        this.context = context.id
    })
    session.on('Runtime.executionContextsCleared', () => {
      this.context = null
    })
    session.on('Runtime.executionContextDestroyed', (gone: { executionContextId: number }) => {
      if (gone.executionContextId === this.context) this.context = null
    })
    session.on(
      'Runtime.bindingCalled',
      (call: { name: string; payload: string; executionContextId: number }) => {
        if (call.executionContextId !== this.context || !this.showsOurPage()) return
        this.listeners.get(call.name.slice('quillmoorSend_'.length) as Lane)?.(call.payload)
      },
    )
    await Promise.all([
      session.send('Page.enable'),
      session.send('Page.addScriptToEvaluateOnNewDocument', {
        source: prepare(this.address),
      }),
      ...lanes.map((lane) => session.send('Runtime.addBinding', { name: `quillmoorSend_${lane}` })),
      session.send('Runtime.enable'),
    ])
  }

  onMessage(lane: Lane, listener: (text: string) => void): void {
    this.listeners.set(lane, listener)
  }

  /** Dropped while there is no page to hear it. */
  send(lane: Lane, text: string): void {
    if (this.context === null || !this.showsOurPage()) return
    const pieces = [...piecesOf(text)]
    const last = pieces.pop() ?? ''
    for (const piece of pieces) this.call('function (piece) { quillmoorPieces.push(piece) }', piece)
    this.call(
      `function (last) { quillmoorInbox.${lane}.push(quillmoorPieces.splice(0).join('') + last) }`,
      last,
    )
  }

  private call(functionDeclaration: string, text: string): void {
    this.session
      .send('Runtime.callFunctionOn', {
        functionDeclaration,
        executionContextId: this.context,
        arguments: [{ value: text }],
      })
      .catch(() => undefined)
  }

  private showsOurPage(): boolean {
    return this.page.split('#')[0] === this.address
  }
}
