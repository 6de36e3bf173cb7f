/** A file or folder as the Explorer's Files pane shows it. */
export interface TreeNode {
  name: string
  /** Relative to the Workspace, with `/`; empty for the Workspace itself. */
  path: string
  kind: 'dir' | 'file'
  /** Only on folders of a whole tree, never in the listing of one folder. */
  children?: TreeNode[]
}

export interface ChangeEvent {
  kind: 'added' | 'changed' | 'removed'
  path: string
  /** For a removal, what the path was. */
  nodeKind: 'file' | 'dir'
  /** Where an added folder lay before, when it was only moved. */
  from?: string
}

/** Something new at the Workspace's top level, offered for sorting into a Study. */
export interface Arrival {
  path: string
  name: string
  folder: boolean
  /** Files it holds; 1 for a file. */
  files: number
}
