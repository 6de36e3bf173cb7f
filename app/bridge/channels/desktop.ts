/**
 * What the desktop shows, as the page draws it: menus, message boxes and file pickers look and
 * work the same on every system. These messages stay between the platform layer and
 * `ui/desktop/`; no view sees them.
 */

/** Items that every desktop has. Editing ones act on whatever has the focus. */
export type StandardItem =
  | 'about'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'pasteAndMatchStyle'
  | 'delete'
  | 'selectAll'
  | 'reload'
  | 'developerTools'
  | 'fullScreen'
  | 'minimise'
  | 'zoom'
  | 'close'

export type DrawnItem =
  | { kind: 'separator' }
  | {
      kind: 'item'
      /** What the page sends back when it is chosen. */
      id: number
      label: string
      /** As in `Cmd+Shift+N`; Cmd is Ctrl where there is no command key. */
      key?: string
      /** The desktop or the browser acts on the key by itself: it is only shown. */
      native?: true
      disabled?: true
      /** A second, smaller line. */
      detail?: string
      tooltip?: string
    }
  | { kind: 'submenu'; label: string; items: DrawnItem[] }

export interface DrawnMenu {
  label: string
  items: DrawnItem[]
}

export type MessageKind = 'none' | 'info' | 'warning' | 'error'

export interface MessageBoxSpec {
  kind: MessageKind
  message: string
  detail?: string
  /** One “OK” when absent. */
  buttons?: string[]
  /** The button that Return presses; the first when absent. */
  defaultButton?: number
  /** What dismissing the box answers; the default button when absent. */
  cancelButton?: number
}

export interface FileFilter {
  name: string
  /** Without the dot; `*` for any. */
  extensions: string[]
}

export interface Picker {
  for: 'files' | 'folder' | 'save'
  title: string
  message?: string
  button?: string
  /** The folder to begin in; for saving, the whole path proposed. */
  start?: string
  filters?: FileFilter[]
  many?: boolean
  newFolder?: boolean
  /** What the name to save under is called; “Name:” when absent. */
  nameLabel?: string
}

export interface AboutPanel {
  name: string
  version: string
  copyright: string
  credits: string
}

export type Drawn =
  | { kind: 'message'; box: MessageBoxSpec }
  | { kind: 'picker'; picker: Picker; places: PickerPlace[] }
  | { kind: 'menu'; items: DrawnItem[] }
  | { kind: 'about'; panel: AboutPanel }

/** A folder offered at the side of a picker. */
export interface PickerPlace {
  name: string
  path: string
}

export interface FolderEntry {
  name: string
  folder: boolean
  /** Milliseconds since the epoch. */
  modified: number
  size: number
}

export interface FolderListing {
  /** With links resolved and `~` written out. */
  path: string
  parent: string | null
  entries: FolderEntry[]
}

/** What the page can ask of the platform layer while it draws. */
export interface DesktopQueries {
  list(path: string): FolderListing
  makeFolder(parent: string, name: string): string
  /** What stands at a path typed by hand. */
  look(path: string): 'folder' | 'file' | null
  /** Where a file object lies that was dropped on the page, kept under `quillmoorFiles[index]`. */
  pathOf(index: number): string
}

/** To the page. */
export type ToDesktop =
  | { menuBar: DrawnMenu[]; mac: boolean }
  | { draw: Drawn; id: number }
  | { answer: number; value?: unknown; error?: string }

/** From the page. */
export type FromDesktop =
  /** The page (re)loaded and listens. */
  | { ready: true }
  /** An item of the menu bar. */
  | { chosen: number }
  /** The same as a standard item, from elsewhere. */
  | { act: StandardItem }
  /** What was drawn is closed; null when it was dismissed. */
  | { closed: number; value: unknown }
  | { ask: number; query: keyof DesktopQueries; args: unknown[] }
