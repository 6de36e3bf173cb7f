/*
 * Plays the desktop in memory, so that the app can run without a real window. Answers are taken
 * from the front of the queues in `script`, and requests that would show or do something outside
 * are noted in `calls`, which the platform and its window share. Between app and page, messages
 * travel as JSON text: `request` and `tell` hand them to the listener set by `onMessage`, and
 * `send` brings answers and events back. The app therefore has to create the window and set that
 * listener before a test asks anything.
 */
import { join } from 'node:path'
import type { Channel, EventName } from '../bridge/channels'
import { type MainMessage, packValues, unpackValues } from '../bridge/channels/envelope'
import type {
  AppLife,
  AppWindow,
  MediaHandler,
  MenuItem,
  MenuSpec,
  Platform,
  Updater,
  WindowOptions,
} from './platform'

/** What a test lets the researcher answer; whatever isn't scripted is cancelled. */
export interface Script {
  /** The label pressed, for each message box in turn. */
  ask: string[]
  pickFiles: string[][]
  pickFolder: (string | null)[]
  pickSavePath: (string | null)[]
  /** The label chosen in each context menu. */
  showMenu: string[]
}

/** A desktop that does as a test says and keeps what the app asked of it. */
export interface ScriptedPlatform extends Platform {
  readonly script: Script
  /** Everything that would have shown or happened outside, in order: name, then arguments. */
  readonly calls: [name: string, ...args: unknown[]][]
  readonly window: ScriptedWindow | null
  readonly windowOptions: WindowOptions | null
  readonly media: MediaHandler | null
  readonly menuBar: MenuSpec[]
  /** Chooses an item of the menu bar by its labels. */
  choose(...labels: string[]): Promise<void>
  activate(): void
  closeWindow(): void
  /** Runs what the app does before it ends. */
  end(): Promise<void>
}

export interface ScriptedWindow extends AppWindow {
  /** Asks as the page would. `workspace` is the number it was last told, unless given. */
  request(channel: Channel, args?: unknown[], workspace?: number): Promise<unknown>
  tell(channel: Channel, args: unknown[]): void
  /** What the page still saves before another Workspace opens. */
  onSave(save: () => unknown): void
  /** The arguments of every event of that name. */
  events(name: EventName): unknown[][]
  reload(): Promise<void>
  crash(): Promise<void>
}

export function scriptedPlatform(
  home: string,
  facts: Partial<Pick<AppLife, 'packaged' | 'staysWithoutWindow' | 'executable'>> = {},
  updater: Updater | null = null,
): ScriptedPlatform {
  // The same object is handed out as `script`, so a test may add answers at any time before they
  // are needed.
  const script: Script = {
    ask: [],
    pickFiles: [],
    pickFolder: [],
    pickSavePath: [],
    showMenu: [],
  }
  const calls: ScriptedPlatform['calls'] = []
  const activated: (() => void)[] = []
  const allClosed: (() => void)[] = []
  const quitting: (() => void | Promise<void>)[] = []
  const exiting: (() => void)[] = []
  let window: (ScriptedWindow & { closed(): void }) | null = null
  let windowOptions: WindowOptions | null = null
  let media: MediaHandler | null = null
  let menuBar: MenuSpec[] = []

  // `result` runs anew on every call, so a queue gives up one answer each time. Arguments are
  // noted before that, and by reference: an object changed later looks changed in `calls` too.
  const call =
    <Args extends unknown[], Result>(name: string, result: () => Result) =>
    (...args: Args): Result => {
      calls.push([name, ...args])
      return result()
    }
  const done = async () => undefined

  return {
    script,
    calls,
    // Getters, because these variables are assigned after the platform was returned; plain
    // properties would stay at their first values.
    get window() {
      return window
    },
    get windowOptions() {
      return windowOptions
    },
    get media() {
      return media
    },
    get menuBar() {
      return menuBar
    },
    async choose(...labels) {
      // `press` never compares the label of the item it starts from, so a nameless root turns the
      // menu bar into one tree.
      await press({ label: '', submenu: menuBar.map(asSubmenu) }, labels)
    },
    activate: () => {
      for (const listener of activated) listener()
    },
    // The window is forgotten first, so listeners already find `window` null. Its own `onClosed`
    // listeners run before those for all windows.
    closeWindow() {
      const closing = window
      window = null
      closing?.closed()
      for (const listener of allClosed) listener()
    },
    // Quit listeners finish one by one before the first exit listener starts. One that fails
    // rejects `end` and keeps the rest from running.
    async end() {
      for (const listener of [...quitting, ...exiting]) await listener()
    },

    life: {
      version: '1.0.0',
      packaged: false,
      executable: process.execPath,
      resources: join(home, 'resources'),
      staysWithoutWindow: false,
      ...facts,
      whenReady: done,
      onActivated: (listener) => void activated.push(listener),
      onAllWindowsClosed: (listener) => void allClosed.push(listener),
      onQuit: (listener) => void quitting.push(listener),
      onExit: (listener) => void exiting.push(listener),
      quit: call('quit', () => undefined),
    },
    folders: {
      home,
      documents: join(home, 'Documents'),
      desktop: join(home, 'Desktop'),
      downloads: join(home, 'Downloads'),
      appDataParent: join(home, 'Library', 'Application Support'),
      temporary: join(home, 'temporary'),
    },
    async createWindow(options) {
      calls.push(['createWindow'])
      windowOptions = options
      window = scriptedWindow(call)
      return window
    },
    serveMedia(handler) {
      media = handler
    },
    setMenuBar(menus) {
      menuBar = menus
    },
    // Without a scripted label the menu closes with nothing chosen. A label is looked up among the
    // top items only, as the path has a single step.
    async showMenu(items) {
      calls.push(['showMenu', items])
      const label = script.showMenu.shift()
      if (label !== undefined) await press({ label: '', submenu: items }, [label])
    },
    // Unscripted boxes give the cancel button, else the default one, else 0. With the buttons
    // Delete and Cancel, a scripted "Cancel" gives 1.
    async ask(box, options) {
      calls.push(['ask', box, options])
      const { buttons = ['OK'], cancelButton = box.defaultButton ?? 0 } = box
      const label = script.ask.shift()
      return label === undefined ? cancelButton : buttons.indexOf(label)
    },
    pickFiles: call('pickFiles', async () => script.pickFiles.shift() ?? []),
    pickFolder: call('pickFolder', async () => script.pickFolder.shift() ?? null),
    pickSavePath: call('pickSavePath', async () => script.pickSavePath.shift() ?? null),
    trash: call('trash', done),
    showInFolder: call('showInFolder', done),
    openFile: call('openFile', async () => ''),
    openLink: call('openLink', () => undefined),
    copy: call('copy', done),
    setAboutPanel: call('setAboutPanel', () => undefined),
    usesDarkColours: async () => false,
    idleSeconds: async () => 0,
    withHiddenPage: () => Promise.reject(new Error('There are no hidden pages in a script')),
    drawImage: () => Promise.reject(new Error('There are no hidden pages in a script')),
    updater,
  }
}

const asSubmenu = ({ label, items }: MenuSpec): MenuItem => ({ label, submenu: items })

/**
 * Goes down one level per label and clicks once none is left: for "File", "Open" it finds File in
 * the root, Open in File's submenu, then runs Open's `click` and waits for it. Separators and
 * items without a label can't be found; among equal labels the first one wins.
 */
async function press(item: MenuItem, [label, ...inside]: string[]): Promise<void> {
  if (label === undefined) {
    if ('click' in item) await item.click?.()
    return
  }
  const items = 'submenu' in item ? item.submenu : []
  const next = items.find((one) => 'label' in one && one.label === label)
  if (!next) throw new Error(`There is no menu item “${label}”`)
  await press(next, inside)
}

function scriptedWindow(
  call: <Args extends unknown[], Result>(
    name: string,
    result: () => Result,
  ) => (...args: Args) => Result,
): ScriptedWindow & { closed(): void } {
  // Requests under way by their id; `send` finds here whom an answer is for.
  const waiting = new Map<number, (message: MainMessage) => void>()
  const events: { name: string; args: unknown[] }[] = []
  const begun: (() => void)[] = []
  const loaded: (() => void)[] = []
  const crashed: (() => void | Promise<void>)[] = []
  const closing: (() => void)[] = []
  // Holds one listener: a later `onMessage` replaces it, and what is sent before the first is
  // dropped.
  let receive: (text: string) => void = () => undefined
  let save: () => unknown = () => undefined
  let nextId = 0
  let workspace = 0
  // Listeners for a new page run before those for a loaded one, as the page has to begin first.
  // `crash` gets here only after its own listeners are done.
  const load = async () => {
    for (const listener of [...begun, ...loaded]) listener()
  }
  return {
    load,
    reload: load,
    async crash() {
      for (const listener of crashed) await listener()
      await load()
    },
    onNewPage: (listener) => void begun.push(listener),
    onCrashed: (listener) => void crashed.push(listener),
    onLoaded: (listener) => void loaded.push(listener),
    onClosed: (listener) => void closing.push(listener),
    closed: () => {
      for (const listener of closing) listener()
    },
    onMessage(listener) {
      receive = listener
    },
    send(text) {
      const message: MainMessage = JSON.parse(text)
      // The page's part in a save: what the test gave to `onSave` runs first, then the app hears
      // that it is saved.
      if ('save' in message) {
        save()
        receive(JSON.stringify({ saved: true }))
        return
      }
      // The number only rises: after 3, a message with 2 or with none leaves it at 3.
      if ('workspace' in message) workspace = Math.max(workspace, message.workspace ?? 0)
      if ('event' in message) events.push({ name: message.event, args: unpackValues(message.args) })
      else waiting.get(message.id)?.(message)
    },
    // `workspace` is read at the moment of the call; a test passes an older number to act as a
    // page that is behind.
    request(channel, args = [], meantFor = workspace) {
      const id = ++nextId
      // The entry is made at once, before `receive` runs below, so even an answer sent during that
      // call finds it. The promise stays open until an answer with this id comes.
      const answer = new Promise((resolve, reject) =>
        waiting.set(id, (message) => {
          if ('error' in message) {
            // `kind` is carried over onto the error, so a test can check it as well as the text.
            const { error, kind } = message
            reject(Object.assign(new Error(error), { kind }))
          } else if ('result' in message) resolve(unpackValues(message.result)[0])
        }),
      )
      receive(JSON.stringify({ id, channel, args: packValues(args), workspace: meantFor }))
      return answer
    },
    // Carries no id, so no answer can be matched to it and nothing is waited for.
    tell: (channel, args) =>
      receive(JSON.stringify({ channel, args: packValues(args), workspace })),
    onSave(wanted) {
      save = wanted
    },
    events: (name) => events.filter((event) => event.name === name).map(({ args }) => args),

    setTitle: call('setTitle', () => undefined),
    state: async () => ({ visible: true, minimised: false }),
    show: call('show', async () => undefined),
    setFullScreen: call('setFullScreen', async () => false),
    close: call('close', async () => undefined),
    undoTyping: call('undoTyping', async () => undefined),
    openDeveloperTools: call('openDeveloperTools', async () => undefined),
    picture: async () => new Uint8Array(),
    click: call('click', async () => true),
  }
}
