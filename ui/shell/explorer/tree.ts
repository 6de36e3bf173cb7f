import type { PlacedView } from '../../kit/view'
import type { Teammate } from '../presence/presence'

/** What gets another name: a file or folder, or the record that a row shows. */
export interface Renamed {
  path: string
  record?: { command: string; ref: string; name: string }
}

/** The name field that is open, if any. */
export type Naming =
  { kind: 'new-file' | 'new-folder'; parent: string } | ({ kind: 'rename' } & Renamed)

/** What rows do; none of it changes while the sidebar lives. */
export interface TreeActions {
  toggle(key: string): void
  openFile(path: string): void
  openView(view: PlacedView): void
  command(id: string, arg: string): void
  openMenu(item: Renamed, kind: 'file' | 'dir'): void
  rename(item: Renamed): void
  trash(path: string): void
  /** Null: the name field was left without a name. */
  endNaming(name: string | null): void
}

/** What all rows of the sidebar share. */
export interface Tree {
  expanded: ReadonlySet<string>
  /** Paths that just changed. */
  flashing: ReadonlySet<string>
  naming: Naming | null
  /** Key of the tab in front. */
  front: string | null
  others: readonly Teammate[]
  now: number
  actions: TreeActions
}
