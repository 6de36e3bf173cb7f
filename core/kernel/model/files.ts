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

/** A research file that doesn't parse now. */
export interface UnreadableFile {
  path: string
  /** Where and why, as a sentence. */
  problem: string
  /** What it held before was read in its place. */
  isKept: boolean
}

export const unreadableText = ({ path, problem, isKept }: UnreadableFile): string =>
  `${path} can't be read${isKept ? ', and shows as it was' : ''}. ${problem}`

/** Something new at the Workspace's top level, offered for sorting into a Study. */
export interface Arrival {
  path: string
  name: string
  folder: boolean
  /** Files it holds; 1 for a file. */
  files: number
}
