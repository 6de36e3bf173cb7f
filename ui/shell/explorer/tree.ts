import type { PlacedView } from '../../kit/view'
import type { Teammate } from '../presence/presence'

/** The name field that is open, if any. */
export type Naming =
  { kind: 'new-file' | 'new-folder'; parent: string } | { kind: 'rename'; path: string }

/** What rows do; none of it changes while the sidebar lives. */
export interface TreeActions {
  toggle(key: string): void
  openFile(path: string): void
  openView(view: PlacedView): void
  command(id: string, arg: string): void
  openMenu(path: string, kind: 'file' | 'dir'): void
  rename(path: string): void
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
