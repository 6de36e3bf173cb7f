import type { MediaAnswer, MediaRequest } from '../../core/sessions/media/media-scheme'
import type {
  AboutPanel,
  FileFilter,
  MessageBoxSpec,
  StandardItem,
} from '../bridge/channels/desktop'

export type { AboutPanel, FileFilter, MessageBoxSpec, StandardItem }

/** Stops whatever the call began. */
export type Stop = () => void

/**
 * Everything the app asks of the desktop. Nothing outside `app/platform/` knows what draws the
 * window; `chromium/` makes it for people, `scripted.ts` for tests.
 */
export interface Platform {
  readonly life: AppLife
  readonly folders: Folders
  createWindow(options: WindowOptions): Promise<AppWindow>
  /** Answers `quillmoor-media:` addresses for every page. */
  serveMedia(handler: MediaHandler): void

  setMenuBar(menus: MenuSpec[]): void
  /** Opens at the pointer, and resolves once the menu has closed and the chosen item has acted. */
  showMenu(items: MenuItem[]): Promise<void>
  /** The index of the button pressed. `window` is false for a box that belongs to no window. */
  ask(box: MessageBoxSpec, options?: { window?: boolean }): Promise<number>
  /** Absolute paths; empty when cancelled. */
  pickFiles(options: FilePickerSpec): Promise<string[]>
  pickFolder(options: FolderPicker): Promise<string | null>
  /** Asks before an existing file is replaced. */
  pickSavePath(options: SavePicker): Promise<string | null>

  /** Moves one absolute path to the system's Trash, or fails with the reason. */
  trash(path: string): Promise<void>
  showInFolder(path: string): Promise<void>
  /** Opens with the system's default app. What went wrong, or an empty text. */
  openFile(path: string): Promise<string>
  /** Opens in the researcher's browser; anything but `https:` is ignored. */
  openLink(url: string): void
  copy(content: { text: string; html?: string }): Promise<void>
  setAboutPanel(panel: AboutPanel): void
  usesDarkColours(): Promise<boolean>
  /** Since the last key or pointer movement, as far as the system tells. */
  idleSeconds(): Promise<number>

  /** A page that nobody sees, gone when `work` ends, also when it fails. */
  withHiddenPage<T>(options: HiddenPageOptions, work: (page: HiddenPage) => Promise<T>): Promise<T>
  /** A picture (SVG, WebP …) drawn at the given size, as PNG. */
  drawImage(image: { data: Uint8Array; type: string }, size: Size): Promise<Uint8Array>

  /** Null where the app can't replace itself. */
  readonly updater: Updater | null
}

export interface AppLife {
  readonly version: string
  /** False when it runs from its sources. */
  readonly packaged: boolean
  /** Runs the app's own built programs too: see `ownProgram`. */
  readonly executable: string
  /** The folder with the app's own pictures, recordings and notices. */
  readonly resources: string
  /** An app with an icon in macOS's Dock goes on when its last window has closed. */
  readonly staysWithoutWindow: boolean
  whenReady(): Promise<void>
  /** Somebody started the app again, or pressed its icon. */
  onActivated(listener: () => void): void
  onAllWindowsClosed(listener: () => void): void
  /** Runs before the process ends, and may hold the end up; it should be quick. */
  onQuit(listener: () => void | Promise<void>): void
  /** Runs at the very end, however the process ends; nothing can be awaited any more. */
  onExit(listener: () => void): void
  quit(): void
}

export interface Folders {
  home: string
  documents: string
  desktop: string
  downloads: string
  /** The parent of the apps' data folders. */
  appDataParent: string
  temporary: string
}

export interface Size {
  width: number
  height: number
}

export interface WindowOptions extends Size {
  minimum: Size
  title: string
  /** The ground shown until the page has painted. */
  background: { light: string; dark: string }
  /** The page's address: the app's own page, or a development server. */
  page: string | null
  /** Whether the page may load or go to an address other than its own. */
  allows(url: string): boolean
}

export interface AppWindow {
  /** Resolves once the page has loaded. */
  load(): Promise<void>
  /** A page begins, also after a reload or a crash; it hasn't sent anything yet. */
  onNewPage(listener: () => void): void
  /** The page crashed, or was ended because it hung. It loads again once the listeners are done. */
  onCrashed(listener: () => void | Promise<void>): void
  /** Each time the page has loaded, also after a reload. */
  onLoaded(listener: () => void): void
  onClosed(listener: () => void): void
  /** What the page sends, in the order sent; only the app's own page is heard. */
  onMessage(listener: (text: string) => void): void
  send(text: string): void

  setTitle(title: string): void
  state(): Promise<{ visible: boolean; minimised: boolean }>
  /** Restores it when minimised, and brings it to the front. */
  show(): Promise<void>
  /** Gives the state before. */
  setFullScreen(on: boolean): Promise<boolean>
  close(): Promise<void>

  undoTyping(): Promise<void>
  reload(): Promise<void>
  openDeveloperTools(): Promise<void>
  /** The page as a PNG picture. */
  picture(): Promise<Uint8Array>
  /** Clicks the first element that matches and holds the text. */
  click(selector: string, text: string): Promise<boolean>
}

export type MenuItem =
  | { separator: true }
  | { standard: StandardItem; label?: string }
  | { label: string; submenu: MenuItem[] }
  | {
      label: string
      /** As in `Cmd+Shift+N`; `Ctrl` means the Control key on macOS too. */
      key?: string
      disabled?: boolean
      detail?: string
      tooltip?: string
      click?(): void | Promise<void>
    }

export interface MenuSpec {
  label: string
  items: MenuItem[]
}

export interface FilePickerSpec {
  title: string
  button?: string
  filters?: FileFilter[]
  many?: boolean
  start?: string
}

export interface FolderPicker {
  title: string
  message?: string
  button?: string
  start?: string
  newFolder?: boolean
}

export interface SavePicker {
  title: string
  message?: string
  button?: string
  nameLabel?: string
  /** The whole path proposed. */
  path: string
  filter?: FileFilter
}

export type MediaHandler = (request: MediaRequest) => Promise<MediaAnswer>

export interface HiddenPageOptions extends Partial<Size> {
  /** Whether the page's own scripts run. */
  scripts: boolean
}

export interface PrintOptions {
  /** The page's own `@page` size; A4 otherwise. */
  ownSize?: boolean
  backgrounds?: boolean
  /** Inches on all four sides. */
  margin?: number
}

export interface HiddenPage {
  /** A file's absolute path, or a `data:` address. */
  load(address: string): Promise<void>
  /** Runs a function inside the page; arguments and result are plain data. */
  run<Args extends unknown[], Result>(
    work: (...args: Args) => Result | Promise<Result>,
    ...args: Args
  ): Promise<Result>
  /** The same for a function of the page's `document`. */
  runOnDocument<Result>(work: (document: never) => Result | Promise<Result>): Promise<Result>
  pdf(options: PrintOptions): Promise<Uint8Array>
  picture(): Promise<Uint8Array>
}

export type UpdaterEvent =
  | { type: 'checking' | 'not-available' }
  | { type: 'available' | 'downloaded'; version: string }
  | { type: 'progress'; percent: number }
  | { type: 'error'; error: unknown }

/** Downloads a found update by itself, and installs it when the app quits. */
export interface Updater {
  setFeed(url: string): void
  /** The host that is asked; null when none is named. */
  server(): string | null
  onEvent(listener: (event: UpdaterEvent) => void): void
  check(): Promise<void>
  /** The page is there and asks: this version can be started again. */
  cameUp(): void
  installNow(): void
  inApplications(): boolean
  moveToApplications(): Promise<void>
}
