import type { View } from './navigation'

export interface ExplorerItem {
  /** Unique among its siblings and the same after each reload. */
  key: string
  label: string
  path?: string
  kind?: 'group' | 'file' | 'dir'
  icon?: string
  detail?: string
  view?: View
  /** The command that gives the record behind the view another name; else its file or folder gets it. */
  rename?: string
  add?: { label: string; command: string; arg: string }
  children?: ExplorerItem[]
  /** Shown open at first. */
  open?: boolean
  /** Its recording is in the cloud drive, not on this machine. */
  cloud?: boolean
  skill?: string
}

export type ExplorerPane = 'studies' | 'insights' | 'library'

export interface ExplorerSection {
  id: string
  label: string
  order: number
  pane: ExplorerPane
  empty?: string
  items: ExplorerItem[]
}
